import { oauthCallbackHashPath } from './session/oauth-navigation';

/** Published forms: what follows their `#` is a token and no route. */
const publicForms = ['/inbound/submit', '/marketing/submit'];

/**
 * The router runs on the hash, yet sign-in callbacks, published forms and links sent to a computer
 * arrive as paths. Tells the hash address of such a one, or null when the address stays.
 */
export function hashAddressOf(
  address: Pick<Location, 'hash' | 'pathname' | 'search'>,
): null | string {
  const { hash, pathname, search } = address;
  if (publicForms.includes(pathname)) return `/#${pathname}${search}${hash}`;
  const callback = oauthCallbackHashPath(pathname, search, 'hash');
  if (callback) return callback;
  const isFile = pathname.slice(pathname.lastIndexOf('/')).includes('.');
  const stays = pathname === '/' || isFile || /^\/(?:auth|foundation)(?:\/|$)/.test(pathname);
  return stays || hash.startsWith('#/') ? null : `/#${pathname}${search}${hash}`;
}
