const SESSION_KEY = 'corvane-crm.palisk-session';
const PENDING_KEY = 'corvane-crm.oauth-state';

/** What the session service answers to a sign-in or a refresh. */
export interface TokenAnswer {
  [field: string]: unknown;
  access_token?: string;
  /** Seconds. */
  expires_in?: number;
  refresh_token?: string;
  scope?: string;
}

/** The sign-in session of this tab. */
export interface SessionRecord extends TokenAnswer {
  access_token: string;
  /** Epoch milliseconds, somewhat before the server's own expiry. */
  expiresAt: number;
  refresh_token: string;
  tenantId?: string;
}

/** Kept while the user is away at the sign-in platform. */
export interface OAuthPendingState {
  codeVerifier: string;
  redirectPath: string;
  redirectUri?: string;
  state: string;
}

export const readSession = () => readStored<SessionRecord>(SESSION_KEY);
export const writeSession = (record: SessionRecord) => writeStored(SESSION_KEY, record);
export const readPendingLogin = () => readStored<OAuthPendingState>(PENDING_KEY);
export const writePendingLogin = (state: OAuthPendingState) => writeStored(PENDING_KEY, state);
export const forgetPendingLogin = () => sessionStorage.removeItem(PENDING_KEY);

export function forgetSession(): void {
  sessionStorage.removeItem(SESSION_KEY);
  forgetPendingLogin();
}

function writeStored(key: string, value: unknown): void {
  sessionStorage.setItem(key, JSON.stringify(value));
}

function readStored<T>(key: string): Partial<T> | undefined {
  const text = sessionStorage.getItem(key);
  if (text === null) return undefined;
  try {
    const value: unknown = JSON.parse(text);
    if (typeof value === 'object' && value !== null) return value as Partial<T>;
  } catch {
    // Falls through: what cannot be read is of no use.
  }
  sessionStorage.removeItem(key);
  return undefined;
}
