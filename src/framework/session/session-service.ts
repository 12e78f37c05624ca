/*
 * Posts JSON to the session service and turns its failures into errors with a readable text. A
 * refusal gets its own class, so that callers can tell an ended session from a service that is
 * merely failing.
 */
import { signInConfig } from '@/framework/runtime-config';

import { isSessionRefusal } from './session-revocation';
import type { TokenAnswer } from './session-storage';

const AUTH_FAILED = '统一认证请求失败';

/** A refresh failed because the session is over. */
export class SessionRefused extends Error {}

/** Without a `patience` the caller gives up by itself, as the page of a sign-in does. */
export async function askSessionService(
  path: string,
  body: object,
  patience?: number,
): Promise<TokenAnswer> {
  const abort = new AbortController();
  // `fetch` rejects with the reason given to `abort`, so a timeout carries the same text as other
  // failures.
  const giveUp = () => abort.abort(new Error(AUTH_FAILED));
  const timer = patience === undefined ? undefined : setTimeout(giveUp, patience);
  try {
    const response = await fetch(signInConfig.bffBaseUrl + path, {
      body: JSON.stringify(body),
      headers: { 'Content-Type': 'application/json' },
      method: 'POST',
      signal: abort.signal,
    });
    if (!response.ok) {
      const text = await authErrorText(response);
      throw isSessionRefusal(response.status) ? new SessionRefused(text) : new Error(text);
    }
    // Awaited inside the `try`, so the time limit also covers reading the body. A JSON `null`
    // becomes an empty object.
    return ((await response.json()) ?? {}) as TokenAnswer;
  } finally {
    clearTimeout(timer);
  }
}

async function authErrorText(response: Response): Promise<string> {
  // An error page that isn't JSON ends up as the default text.
  const body = (await response.json().catch(() => null)) as null | Record<string, unknown>;
  const texts = [body?.detail, body?.title];
  return (
    texts.find((text): text is string => typeof text === 'string' && text !== '') ?? AUTH_FAILED
  );
}
