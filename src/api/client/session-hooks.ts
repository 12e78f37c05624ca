/** What the clients need of the floors above them, which register themselves at start. */
export interface SessionHooks {
  /** Signs out and shows the login page, which leads back to the present page. */
  logout(): Promise<unknown>;
  /** The screens of this face show each failure themselves, save a lost sign-in. */
  screensTell?: boolean;
  showError(text: string): void;
}

let hooks: SessionHooks | undefined;

export function registerSessionHooks(registered: SessionHooks): void {
  hooks = registered;
}

export function sessionHooks(): SessionHooks | undefined {
  return hooks;
}
