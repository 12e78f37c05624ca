/*
 * Checks the pure address helpers of the sign-in with tables of input and expected result. No page
 * is needed, as base path and routing mode are passed in.
 */
import { expect, it } from 'vitest';

import {
  foundationRedirectPath,
  oauthCallbackHashPath,
  safeRedirectPath,
  withBasePath,
} from './oauth-navigation';

// A leading % is decoded before the checks, so %2F%2F is refused like a plain double slash; the
// malformed %E0%A4%A decodes to nothing and falls back.
it.each([
  ['/sales/leads?entityId=1', '/sales/leads?entityId=1'],
  ['%2Fsales%2Fleads', '/sales/leads'],
  ['/sales/leads#/oauth/callback?x=1', '/sales/leads'],
  ['/auth/loginx', '/auth/loginx'],
  ['//evil.example', '/overview'],
  ['%2F%2Fevil.example', '/overview'],
  ['%E0%A4%A', '/overview'],
  ['/sales\\leads', '/overview'],
  ['auth/login', '/overview'],
  ['/auth/login?x=1', '/overview'],
  ['/oauth/callback', '/overview'],
  [['/sales'], '/overview'],
])('returns from %j to %s', (value, path) => {
  expect(safeRedirectPath(value)).toBe(path);
});

// The URL parser decides: it resolves /foundation/../sales to /sales and drops the tab, which
// leaves //evil.example, another origin.
it.each([
  ['/foundation/tenants?a=1', '/foundation/tenants?a=1'],
  ['/foundationx', null],
  ['/foundation/../sales', null],
  ['/\t/evil.example/foundation/', null],
  ['/sales', null],
])('sees whether %j is the management site', (value, path) => {
  expect(foundationRedirectPath(value)).toBe(path);
});

// /crm-api merely begins with the same letters as the base /crm, so it still gets the prefix.
it.each([
  ['/admin/user/info', '/', '/admin/user/info'],
  ['https://gateway.example/x', '/crm/', 'https://gateway.example/x'],
  ['//gateway.example/x', '/crm/', '//gateway.example/x'],
  ['/crm/x', '/crm/', '/crm/x'],
  ['/crm', '/crm/', '/crm'],
  ['/crm-api', '/crm/', '/crm/crm-api'],
  ['x', '/crm/', '/crm/x'],
])('puts %s under the base %s', (path, base, placed) => {
  expect(withBasePath(path, base)).toBe(placed);
});

it('moves a callback path onto the hash, and nothing else', () => {
  expect(oauthCallbackHashPath('/oauth/callback', '?code=1&state=2', 'hash')).toBe(
    '/#/oauth/callback?code=1&state=2',
  );
  expect(oauthCallbackHashPath('/oauth/callback', '', 'history')).toBeNull();
  expect(oauthCallbackHashPath('/sales/leads', '', 'hash')).toBeNull();
});
