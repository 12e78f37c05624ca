import { createUuid } from '@/shared/random';

const SESSION_KEY = 'corvane-crm.palisk-session';
const PENDING_KEY = 'corvane-crm.oauth-state';
const SIGN_OUT_KEY = 'corvane-crm.last-sign-out';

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
  /** The last sign-out in this browser by the time when the session was stored. */
  lastSignOut?: string;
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
export const writeSession = (record: SessionRecord) =>
  writeStored(SESSION_KEY, { ...record, lastSignOut: lastSignOut() });
export const readPendingLogin = () => readStored<OAuthPendingState>(PENDING_KEY);
export const writePendingLogin = (state: OAuthPendingState) => writeStored(PENDING_KEY, state);
export const forgetPendingLogin = () => sessionStorage.removeItem(PENDING_KEY);

export function forgetSession(): void {
  sessionStorage.removeItem(SESSION_KEY);
  forgetPendingLogin();
}

/** For tabs that were closed or asleep: the browser brings them back with the session they had. */
export function noteSignOut(): void {
  try {
    localStorage.setItem(SIGN_OUT_KEY, createUuid());
  } catch {
    // Only the tabs that are open hear of it.
  }
}

export function signedOutSince(session: Partial<SessionRecord>): boolean {
  const last = lastSignOut();
  return last !== '' && 'lastSignOut' in session && session.lastSignOut !== last;
}

function lastSignOut(): string {
  try {
    return localStorage.getItem(SIGN_OUT_KEY) ?? '';
  } catch {
    return '';
  }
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
