/** What the end of a session needs of the router, which lies above and registers itself here. */
interface SessionNavigation {
  currentPath(): string;
  /** Reads the grant again while the user works; tells whether it changed. */
  renewGrant(): Promise<boolean>;
  replace(location: { path: string; query?: Record<string, string> }): Promise<unknown>;
  /** Leaves only the routes that need no grant. */
  resetRoutes(): void;
}

let registered: SessionNavigation | undefined;

export function registerSessionNavigation(navigation: SessionNavigation): void {
  registered = navigation;
}

export function sessionNavigation(): SessionNavigation {
  if (!registered) throw new Error('The router is not connected to the session yet.');
  return registered;
}
