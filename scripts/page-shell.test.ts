/*
 * Checks which origins the page's security policy lets it call, by picking the connect-src
 * directive out of the policy text.
 */
import { expect, test } from 'vitest';

import { pagePolicy } from './page-shell';

test('the page may call a session service and a sign-in platform of their own', () => {
  const settings = {
    CRM_SESSION_URL: '/crm-session',
    GLOB_API_URL: '/crm-api',
    NATIVE_GATEWAY_ORIGIN: '',
    SIGN_IN_AUTHORIZE_URL: '/auth/oauth2/authorize',
  };
  const called = (more = {}) =>
    pagePolicy({ ...settings, ...more }, false)
      .split('; ')
      .find((directive) => directive.startsWith('connect-src'));
  // Bare paths are no full addresses, so they add no origin beyond the page's own.
  expect(called()).toBe("connect-src 'self'");
  expect(called({ SIGN_IN_AUTHORIZE_URL: 'https://id.example/auth/oauth2/authorize' })).toBe(
    "connect-src 'self' https://id.example",
  );
});
