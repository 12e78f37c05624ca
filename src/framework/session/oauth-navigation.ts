const DEFAULT_PATH = '/overview';
const CALLBACK_PATH = '/oauth/callback';
const PLACEHOLDER_ORIGIN = 'https://page.invalid';

/** The page to open after sign-in: a path of this application that is no sign-in page itself. */
export function safeRedirectPath(value: unknown, fallback = DEFAULT_PATH): string {
  if (typeof value !== 'string' || value === '') return fallback;
  const path = value.startsWith('%') ? decodeOnce(value) : value;
  if (!path.startsWith('/') || path.startsWith('//') || path.includes('\\')) return fallback;
  const kept = path.includes(`#${CALLBACK_PATH}`) ? path.slice(0, path.indexOf('#')) : path;
  if (kept === '' || /^\/(?:auth\/login|oauth\/callback)(?:[?#/]|$)/.test(kept)) return fallback;
  return kept;
}

/** A return path of the platform's own management site, which is left for by a full page load. */
export function foundationRedirectPath(value: unknown): null | string {
  const path = safeRedirectPath(value);
  try {
    const url = new URL(path, PLACEHOLDER_ORIGIN);
    const inside = url.origin === PLACEHOLDER_ORIGIN && url.pathname.startsWith('/foundation/');
    return inside ? path : null;
  } catch {
    return null;
  }
}

export function withBasePath(path: string, basePath: string = import.meta.env.BASE_URL): string {
  const base = basePath.replace(/\/+$/, '');
  if (base === '' || /^(?:[a-z][\w+.-]*:|\/\/)/i.test(path)) return path;
  if (path === base || path.startsWith(`${base}/`)) return path;
  return `${base}/${path.replace(/^\/+/, '')}`;
}

/** The hash address of a sign-in callback that arrived as a path, or none for any other address. */
export function oauthCallbackHashPath(path: string, query: string, mode: string): null | string {
  return mode === 'hash' && path.endsWith(CALLBACK_PATH) ? `/#${CALLBACK_PATH}${query}` : null;
}

function decodeOnce(value: string): string {
  try {
    return decodeURIComponent(value);
  } catch {
    return '';
  }
}
