export type LogoutOutcome = 'confirmed' | 'unconfirmed';

export type RenewResult =
  { accessToken: string; kind: 'renewed' } | { kind: 'rejected' } | { kind: 'unavailable' };

/** The tokens at hand when a sign-out begins. */
export interface LogoutTokens {
  accessToken: null | string;
  /** Epoch milliseconds; none when the expiry of the access token is not known. */
  expiresAt: null | number;
  refreshToken: null | string;
}

type Fetch = typeof fetch;

const LOGOUT_TIMEOUT = 5000;
const LONGEST_TOKEN = 16_384;

const REVOKE_REQUEST_OPTIONS = Object.freeze({
  cache: 'no-store',
  credentials: 'omit',
  redirect: 'error',
  referrerPolicy: 'no-referrer',
} satisfies RequestInit);

let logoutsInProgress = 0;
let generation = 0;

/** Counts a sign-out in progress; the answer ends it, once. */
export function beginLogout(): () => void {
  logoutsInProgress += 1;
  generation += 1;
  let released = false;
  return () => {
    if (released) return;
    released = true;
    logoutsInProgress -= 1;
  };
}

export function isLogoutInProgress(): boolean {
  return logoutsInProgress > 0;
}

/** Rises with every sign-out; what began in an earlier generation may not store tokens any more. */
export function sessionGeneration(): number {
  return generation;
}

export function isUsableToken(value: unknown): value is string {
  return (
    typeof value === 'string' && value !== '' && value.length <= LONGEST_TOKEN && !/\s/.test(value)
  );
}

/** Whether the session service says that the session is over; any other failure says nothing of it. */
export function isSessionRefusal(status: number): boolean {
  return status === 400 || status === 401;
}

/** Whether the sign-in platform confirmed that the token is revoked. */
export async function revokeAccessToken(options: {
  fetch: Fetch;
  signal?: AbortSignal;
  token: string;
  url: string;
}): Promise<boolean> {
  const { fetch: send, signal, token, url } = options;
  try {
    const response = await send(url, {
      ...REVOKE_REQUEST_OPTIONS,
      headers: { Authorization: `Bearer ${token}` },
      method: 'DELETE',
      signal,
    });
    if (!response.ok) return false;
    const body: unknown = await response.json();
    return typeof body === 'object' && body !== null && 'code' in body && body.code === 0;
  } catch {
    return false;
  }
}

export async function renewAccessToken(options: {
  fetch: Fetch;
  refreshToken: string;
  signal?: AbortSignal;
  url: string;
}): Promise<RenewResult> {
  const { fetch: send, refreshToken, signal, url } = options;
  try {
    const response = await send(url, {
      ...REVOKE_REQUEST_OPTIONS,
      body: JSON.stringify({ refreshToken }),
      headers: { 'Content-Type': 'application/json' },
      method: 'POST',
      signal,
    });
    if (isSessionRefusal(response.status)) return { kind: 'rejected' };
    if (!response.ok) return { kind: 'unavailable' };
    const body: unknown = await response.json();
    const token =
      typeof body === 'object' && body !== null && 'access_token' in body && body.access_token;
    return isUsableToken(token) ? { accessToken: token, kind: 'renewed' } : { kind: 'unavailable' };
  } catch {
    return { kind: 'unavailable' };
  }
}

/**
 * Ends the session at the platform with what the tokens allow. An expired access token revokes
 * nothing, so a fresh one is drawn first; a refused renewal means that the session ended already.
 */
export async function decideLogoutRevocation(
  tokens: LogoutTokens,
  steps: {
    now: number;
    renew: (refreshToken: string) => Promise<RenewResult>;
    revoke: (accessToken: string) => Promise<boolean>;
  },
): Promise<LogoutOutcome> {
  const accessToken = isUsableToken(tokens.accessToken) ? tokens.accessToken : null;
  const refreshToken = isUsableToken(tokens.refreshToken) ? tokens.refreshToken : null;
  const { expiresAt } = tokens;
  const expired =
    typeof expiresAt !== 'number' || !Number.isFinite(expiresAt) || steps.now >= expiresAt;

  if (accessToken && !expired) return outcomeOf(await steps.revoke(accessToken));
  if (!refreshToken) {
    if (accessToken) await steps.revoke(accessToken);
    return 'unconfirmed';
  }
  const renewal = await steps.renew(refreshToken);
  if (renewal.kind === 'renewed') return outcomeOf(await steps.revoke(renewal.accessToken));
  return outcomeOf(renewal.kind === 'rejected');
}

/** The task's result, or the fallback when it fails or outlasts the time; its signal is then aborted. */
export async function raceWithTimeout<T>(
  task: (signal: AbortSignal) => Promise<T> | T,
  fallback: T,
  milliseconds = LOGOUT_TIMEOUT,
): Promise<T> {
  const controller = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const timeout = new Promise<T>((resolve) => {
    timer = setTimeout(() => {
      resolve(fallback);
      controller.abort();
    }, milliseconds);
  });
  const work = Promise.resolve()
    .then(() => task(controller.signal))
    .catch(() => fallback);
  try {
    return await Promise.race([work, timeout]);
  } finally {
    clearTimeout(timer);
  }
}

function outcomeOf(confirmed: boolean): LogoutOutcome {
  return confirmed ? 'confirmed' : 'unconfirmed';
}
