/*
 * Turns the untyped event that ends a sign-in into a callback, a cancellation or a failure. A
 * callback's address is checked and rebuilt from a few parameters before it is returned; what
 * fails a check becomes 'failed'. The other direction sends an outcome to the page as a DOM event.
 */
import { NATIVE_AUTH_HANDOFF_EVENT } from '@/shell/auth-handoff';
import type { AuthHandoffOutcome } from '@/shell/auth-handoff';
import { parseUrl } from '@/shared/parse-url';

const CALLBACK_PATH = '/oauth/callback';
/**
 * Also the order in the rebuilt query, whatever order they came in.
 */
const PASSED_ON = ['code', 'state', 'error'];

type AuthHandoff =
  { location: string; outcome: 'callback'; url: string } | { outcome: AuthHandoffOutcome };

/** Reads how the sign-in in the system browser ended. */
export function parseAuthHandoff(event: unknown, pageOrigin: string): AuthHandoff {
  // Null and undefined become an empty object, since destructuring them would throw.
  const { outcome, url } = (event ?? {}) as { outcome?: unknown; url?: unknown };
  if (outcome === 'cancelled') return { outcome };
  const location =
    outcome === 'callback' && typeof url === 'string'
      ? filterOAuthCallbackUrl(url, pageOrigin)
      : null;
  return location
    ? { location, outcome: 'callback', url: pageOrigin + location }
    : { outcome: 'failed' };
}

/** The callback's location with nothing but what the sign-in needs; null for any other address. */
function filterOAuthCallbackUrl(address: string, pageOrigin: string): null | string {
  if (address.length > 8192) return null;
  const url = parseUrl(address);
  if (!url || url.origin !== pageOrigin || url.pathname !== CALLBACK_PATH) return null;
  // The origin does not contain these, so the comparison above lets them through.
  if (url.username || url.password) return null;

  const given = PASSED_ON.map((name) => [name, url.searchParams.getAll(name)] as const);
  // One repeated name empties the whole query: code=c&code=d&state=s gives only the path, with no
  // state.
  const ambiguous = given.some(([, values]) => values.length > 1);
  const kept = new URLSearchParams();
  for (const [name, [value]] of given) {
    if (value !== undefined && !ambiguous) kept.set(name, value);
  }
  const query = kept.toString();
  return query ? `${CALLBACK_PATH}?${query}` : CALLBACK_PATH;
}

/** Tells the sign-in page that nobody comes back from the browser. */
export function dispatchAuthHandoff(target: EventTarget, outcome: AuthHandoffOutcome): void {
  target.dispatchEvent(new CustomEvent(NATIVE_AUTH_HANDOFF_EVENT, { detail: { outcome } }));
}
