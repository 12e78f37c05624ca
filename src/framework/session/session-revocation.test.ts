/*
 * Checks the sign-out logic with no network: senders are passed in as functions that answer with
 * prepared responses, and the decision about what to revoke gets `renew` and `revoke` steps that
 * log their calls. The counters live in the module and outlast a single test, so they are compared
 * with a starting value. Time is either a fixed number or Vitest's fake clock.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';

import type { LogoutTokens, RenewResult } from './session-revocation';
import {
  beginLogout,
  decideLogoutRevocation,
  isLogoutInProgress,
  isUsableToken,
  raceWithTimeout,
  renewAccessToken,
  revokeAccessToken,
  sessionGeneration,
} from './session-revocation';

// Runs after a failed test too, so a fake clock doesn't leak into the next one.
afterEach(() => {
  vi.useRealTimers();
});

const now = 1_000_000;
const json = (status: number, body: unknown) => new Response(JSON.stringify(body), { status });

describe('logout counters', () => {
  it('counts overlapping sign-outs and lets each release only itself', () => {
    // Earlier sign-outs in this module may have raised the generation already, so only the
    // difference of 2 is checked.
    const before = sessionGeneration();
    const first = beginLogout();
    const second = beginLogout();
    expect(sessionGeneration()).toBe(before + 2);
    first();
    // The repeated release must change nothing. If it lowered the count again, 2 would drop to 0
    // and the second sign-out would no longer count as in progress.
    first();
    expect(isLogoutInProgress()).toBe(true);
    second();
    expect(isLogoutInProgress()).toBe(false);
    expect(sessionGeneration()).toBe(before + 2);
  });
});

it('takes only tokens that fit into a header', () => {
  expect(isUsableToken('a'.repeat(16_384))).toBe(true);
  // Covers the limit from above, 16,385 characters against the 16,384 accepted before, and
  // whitespace both inside and at the end.
  for (const value of ['', 'a b', 'a\n', 'a'.repeat(16_385), null, 7]) {
    expect(isUsableToken(value)).toBe(false);
  }
});

describe('requests to the platform', () => {
  // Success takes both a 2xx status and `code: 0` in the body, which is why the 500 with code 0
  // still counts as unconfirmed. A response body can be read only once, so each row has its own.
  it.each([
    ['code 0', json(200, { code: 0 }), true],
    ['another code', json(200, { code: 1 }), false],
    ['no JSON', new Response('<html>', { status: 200 }), false],
    ['an error status', json(500, { code: 0 }), false],
  ])('reads a revocation answered with %s', async (_, answer, confirmed) => {
    const send = vi.fn().mockResolvedValue(answer);
    expect(await revokeAccessToken({ fetch: send, token: 't', url: '/x' })).toBe(confirmed);
    expect(send).toHaveBeenCalledWith(
      '/x',
      expect.objectContaining({
        credentials: 'omit',
        headers: { Authorization: 'Bearer t' },
        method: 'DELETE',
      }),
    );
  });

  // Only 400 and 401 mean that the session is over. A 200 with an empty token is merely
  // unavailable, since `rejected` would let a sign-out count as confirmed. The rows hold functions
  // so that the last one can reject as `fetch` does offline.
  it.each<[string, () => Promise<Response>, RenewResult]>([
    [
      'a new token',
      async () => json(200, { access_token: 'new' }),
      { accessToken: 'new', kind: 'renewed' },
    ],
    ['400', async () => json(400, {}), { kind: 'rejected' }],
    ['401', async () => json(401, {}), { kind: 'rejected' }],
    ['503', async () => json(503, {}), { kind: 'unavailable' }],
    ['an unusable token', async () => json(200, { access_token: '' }), { kind: 'unavailable' }],
    ['HTML', async () => new Response('<html>'), { kind: 'unavailable' }],
    ['nothing', () => Promise.reject(new TypeError('offline')), { kind: 'unavailable' }],
  ])('reads a renewal answered with %s', async (_, send, result) => {
    expect(await renewAccessToken({ fetch: send, refreshToken: 'r', url: '/x' })).toEqual(result);
  });
});

describe('decideLogoutRevocation', () => {
  const live = { accessToken: 'access', expiresAt: now + 1, refreshToken: 'refresh' };
  // The expiry itself is already too late: `now >= expiresAt` holds at 1,000,000, while the live
  // token ends one millisecond later.
  const expired = { ...live, expiresAt: now };

  // After the name and the tokens come what `renew` answers, what `revoke` answers, the expected
  // outcome and the requests in their order. Without a usable refresh token an expired access
  // token is still sent for revocation, but the outcome stays unconfirmed even when that succeeds.
  it.each<[string, LogoutTokens, RenewResult['kind'], boolean, string, string[]]>([
    ['live access token', live, 'rejected', true, 'confirmed', ['revoke access']],
    ['live token, not revoked', live, 'rejected', false, 'unconfirmed', ['revoke access']],
    ['expired, renewal refused', expired, 'rejected', false, 'confirmed', ['renew']],
    ['expired, platform away', expired, 'unavailable', true, 'unconfirmed', ['renew']],
    ['expired, renewed', expired, 'renewed', true, 'confirmed', ['renew', 'revoke new']],
    ['undated', { ...live, expiresAt: null }, 'rejected', false, 'confirmed', ['renew']],
    [
      'expired without refresh token',
      { ...expired, refreshToken: 'not usable' },
      'renewed',
      true,
      'unconfirmed',
      ['revoke access'],
    ],
    [
      'nothing usable',
      { accessToken: '', expiresAt: null, refreshToken: null },
      'renewed',
      true,
      'unconfirmed',
      [],
    ],
  ])('%s', async (_, tokens, renewal, revoked, outcome, requests) => {
    const sent: string[] = [];
    const result = await decideLogoutRevocation(tokens, {
      now,
      renew: async () => {
        sent.push('renew');
        return renewal === 'renewed' ? { accessToken: 'new', kind: renewal } : { kind: renewal };
      },
      revoke: async (token) => {
        sent.push(`revoke ${token}`);
        return revoked;
      },
    });
    expect([result, sent]).toEqual([outcome, requests]);
  });
});

describe('raceWithTimeout', () => {
  it('gives up after 5 s and aborts the request', async () => {
    vi.useFakeTimers();
    let signal: AbortSignal | undefined;
    const race = raceWithTimeout((given) => {
      signal = given;
      // This task ignores its signal and would finish at 6000 ms, so only the deadline can end the
      // race.
      return new Promise<string>((resolve) => setTimeout(resolve, 6000, 'late'));
    }, 'fallback');
    // The task starts in a promise callback, so the async advance is needed for `signal` to be
    // set. Then 4999 + 1 reaches exactly 5000 ms.
    await vi.advanceTimersByTimeAsync(4999);
    expect(signal?.aborted).toBe(false);
    await vi.advanceTimersByTimeAsync(1);
    expect(await race).toBe('fallback');
    expect(signal?.aborted).toBe(true);
  });

  it('answers the task in time, a failed task with the fallback, and leaves no timer', async () => {
    vi.useFakeTimers();
    expect(await raceWithTimeout(() => 'done', 'fallback')).toBe('done');
    // Throws before any promise exists; it still becomes the fallback because the task is called
    // inside `then`.
    const failing = () => {
      throw new Error('no');
    };
    expect(await raceWithTimeout(failing, 'fallback')).toBe('fallback');
    expect(vi.getTimerCount()).toBe(0);
  });
});
