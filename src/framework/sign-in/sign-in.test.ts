/*
 * Checks how callback queries map to error kinds, when the probe lets a user leave for the
 * platform, which account addresses are built and which roles count as tenant administrator. The
 * probe runs on fake timers with a `fetch` and an origin handed in, so it needs neither a network
 * nor a real wait.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';

import { accountCenterUrl, isTenantAdminRole } from './auth-center';
import { callbackParamsError, probeSignInPlatform } from './login-errors';

// The second row has a code and a state as well, yet the error decides; in the third a blank state
// counts as absent.
test.each([
  [{ error: 'access_denied' }, 'denied'],
  [{ error: 'server_error', code: 'c', state: 's' }, 'unreachable'],
  [{ code: 'c', state: ' ' }, 'missing-params'],
  [{ code: 'c', state: 's' }, undefined],
])('a callback with %j shows %s', (query, kind) => {
  expect(callbackParamsError(query)?.kind).toBe(kind);
});

describe('the probe of the sign-in platform', () => {
  beforeEach(() => vi.useFakeTimers());
  afterEach(() => vi.useRealTimers());

  const probe = (answer: typeof fetch) =>
    probeSignInPlatform('/auth/oauth2/authorize?a=1', {
      fetch: answer,
      origin: 'https://crm.test',
    });

  test.each([
    [200, true],
    [404, true],
    [503, false],
  ])('an answer %i lets the user go: %s', async (status, reachable) => {
    const answer = vi.fn(async () => new Response(null, { status }));
    expect(await probe(answer)).toBe(reachable);
    // The query `?a=1` is gone: the probe asks for the bare path.
    expect(answer).toHaveBeenCalledWith(
      'https://crm.test/auth/oauth2/authorize',
      expect.anything(),
    );
  });

  test('only a failure keeps the user here, no slow answer does', async () => {
    expect(await probe(() => Promise.reject(new TypeError('Failed to fetch')))).toBe(false);
    const slow = probe(
      (_url, init) =>
        new Promise((_resolve, reject) => {
          // A plain `Error` is enough here, because the probe looks at its own signal and not at
          // what was thrown.
          init?.signal?.addEventListener('abort', () => reject(new Error('aborted')));
        }),
    );
    // 8000 is the probe's default timeout. The clock must move before `slow` is awaited, or the
    // promise would never settle.
    await vi.advanceTimersByTimeAsync(8000);
    expect(await slow).toBe(true);
  });
});

test('account pages stay on the platform and return only to this page', () => {
  const platform = {
    authorizeUrl: 'https://id.test/auth/oauth2/authorize',
    origin: 'https://crm.test',
  };
  const password = 'https://id.test/auth/token/account/password';
  expect(accountCenterUrl('password', platform)).toBe(password);
  const returnTo = 'https://crm.test/#/profile';
  expect(accountCenterUrl('password', { ...platform, returnTo })).toBe(
    `${password}?redirect=${encodeURIComponent(returnTo)}`,
  );
  // A return address on another origin is dropped, while the page address itself remains.
  expect(accountCenterUrl('password', { ...platform, returnTo: 'https://evil.test/' })).toBe(
    password,
  );
  // A path that begins with two slashes would resolve to another host, so no address is expected.
  expect(accountCenterUrl('deletion', { ...platform, path: '//evil.test/x' })).toBe('');
});

test('the platform names its tenant administrators in its own ways', () => {
  expect(isTenantAdminRole([7, 'ROLE_TENANT_ADMIN'])).toBe(true);
  expect(isTenantAdminRole(['admin', 'role_admin'])).toBe(false);
});
