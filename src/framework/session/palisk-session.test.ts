/*
 * Drives the session module from sign-in through refresh and sign-out to other tabs and avatars,
 * with the page and the network replaced. The stubbed `fetch` collects what is sent in `requests`,
 * while `answer` supplies the reply, so a test sets `answer` before the call that needs it.
 * Sessions are either earned through `completePaliskLogin` or put in place with `holdSession`, and
 * the outcome is read from `heldSession` and the access store.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';

import { useAccessStore } from '@/framework/stores';

import { avatarUrlHolder, normalizeAvatarBlob, safeAvatarPath } from './avatar';
import {
  clearPaliskSession,
  completePaliskLogin,
  consumePeerSignedOut,
  isCurrentSessionRotatedToken,
  isSamePaliskSessionToken,
  logoutTokens,
  paliskLogoutUrl,
  refreshPaliskToken,
  restorePaliskSession,
  setSessionTenant,
  startPaliskLogin,
} from './palisk-session';
import { announceSignOut } from './peer-session';
import { heldSession, holdSession, memoryStorage, openSessionPage } from './session-fixture';
import { beginLogout } from './session-revocation';

type Answer = Record<string, unknown>;

let page: ReturnType<typeof openSessionPage>;
let requests: { body: Answer; method?: string; token?: string; url: string }[];
let answer: () => Promise<Response> | Response;

// The module keeps its shared refresh and the rotated tokens between calls, so they are cleared
// here lest one test see those of another.
beforeEach(() => {
  page = openSessionPage();
  clearPaliskSession();
  requests = [];
  vi.stubGlobal('fetch', async (url: string, { body, headers, method }: RequestInit) => {
    const token = new Headers(headers).get('Authorization') ?? undefined;
    requests.push({ body: JSON.parse(String(body ?? '{}')) as Answer, method, token, url });
    // Revocations are answered at once and apart from `answer`, so a test that holds back or
    // replaces the refresh reply does not affect them.
    return url.endsWith('/logout') ? Response.json({ code: 0 }) : answer();
  });
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** Holds the session service's answer back until it is let go. */
function holdAnswer(body: Answer): () => void {
  // The promise's executor runs synchronously, so `letGo` is the real resolver by the time it is
  // returned.
  let letGo: () => void = () => undefined;
  const gate = new Promise<void>((resolve) => {
    letGo = resolve;
  });
  answer = async () => {
    await gate;
    return Response.json(body);
  };
  return letGo;
}

describe('signing in', () => {
  // Read afresh at each call, since the entry is gone once a callback has used it.
  const pending = () =>
    JSON.parse(sessionStorage.getItem('corvane-crm.oauth-state') ?? 'null') as Answer;

  it('leaves with a challenge and comes back with a session', async () => {
    await startPaliskLogin('/sales/leads', 'acme/bobby');
    const [address = ''] = page.assign.mock.calls[0] as string[];
    const url = new URL(address, page.location.origin);
    expect(url.pathname).toBe('/auth/oauth2/authorize');
    // The challenge is a SHA-256 digest: 32 bytes make 44 base64 characters, and 43 remain without
    // the padding.
    expect(Object.fromEntries(url.searchParams)).toMatchObject({
      client_id: 'CORVANE_CRM',
      code_challenge: expect.stringMatching(/^[\w-]{43}$/) as string,
      code_challenge_method: 'S256',
      login_hint: 'acme/bobby',
      redirect_uri: 'https://crm.example/oauth/callback',
      state: pending().state,
    });
    const { codeVerifier, state } = pending() as Record<string, string>;
    // 48 random bytes give 64 characters without padding, and the 32 bytes of the state give 43.
    expect([codeVerifier?.length, state?.length]).toEqual([64, 43]);

    // Just the clock is frozen; real timers go on working. From time 0, a lifetime of 3600 s less
    // the 30 s margin expires at 3,570,000 ms.
    vi.useFakeTimers({ now: 0, toFake: ['Date'] });
    answer = () => Response.json({ access_token: 'A', expires_in: 3600, refresh_token: 'R' });
    expect(await completePaliskLogin('code', state ?? '')).toBe('/sales/leads');
    expect(requests[0]).toMatchObject({ body: { code: 'code', codeVerifier } });
    expect(heldSession()).toMatchObject({ expiresAt: 3_570_000, refresh_token: 'R' });
    expect(useAccessStore().accessToken).toBe('A');
  });

  // The name after the slash needs 4 to 32 characters and must start with a letter: bob is too
  // short, 1bob starts with a digit, and bobby has no part before a slash.
  it.each(['acme/bob', 'acme/1bob', 'bobby'])('sends no hint for %s', async (hint) => {
    await startPaliskLogin('/', hint);
    expect(String(page.assign.mock.calls[0])).not.toContain('login_hint');
  });

  it('refuses a callback that is not its own, and half a session', async () => {
    await startPaliskLogin();
    await expect(completePaliskLogin('code', 'foreign')).rejects.toThrow('登录状态校验失败');
    // The pending sign-in is forgotten before the states are compared, so a foreign state uses it
    // up too, and the code is not sent.
    expect([pending(), requests.length]).toEqual([null, 0]);

    await startPaliskLogin();
    // Without a refresh token the answer is rejected before anything is written.
    answer = () => Response.json({ access_token: 'A', expires_in: 60 });
    await expect(completePaliskLogin('code', String(pending().state))).rejects.toThrow(
      '统一认证未返回完整令牌',
    );
    expect(heldSession()).toBeNull();
  });
});

describe('refreshing', () => {
  it('is done once for all who ask, and keeps the tenant and the old refresh token', async () => {
    holdSession('A', { tenantId: '7' });
    answer = () => Response.json({ access_token: 'B', expires_in: 20 });
    // The second call finds the first still on its way in the same session generation and gets its
    // promise, hence one request for two callers.
    expect(await Promise.all([refreshPaliskToken(), refreshPaliskToken()])).toEqual(['B', 'B']);
    expect(requests).toMatchObject([{ body: { refreshToken: 'refresh-1' } }]);
    // The answer named neither a refresh token nor a tenant, so both are carried over from the
    // stored record.
    expect(heldSession()).toMatchObject({ refresh_token: 'refresh-1', tenantId: '7' });

    answer = () => Response.json({ access_token: 'C', expires_in: 20 });
    await refreshPaliskToken();
    // Two refreshes in a row leave A and B as replaced tokens of this session; C is the current
    // one and does not count as replaced.
    expect(['A', 'B', 'C'].map(isCurrentSessionRotatedToken)).toEqual([true, true, false]);
    expect([isSamePaliskSessionToken('A'), isSamePaliskSessionToken('X')]).toEqual([true, false]);
    // Begins a sign-out and releases it at once. That alone ends the link between A and the
    // current token, though no session was cleared.
    beginLogout()();
    expect(isCurrentSessionRotatedToken('A')).toBe(false);
  });

  it('stores nothing after a sign-out began, and revokes what it got', async () => {
    holdSession('A');
    const letGo = holdAnswer({ access_token: 'late', expires_in: 60, refresh_token: 'R2' });
    const late = refreshPaliskToken();
    const release = beginLogout();
    clearPaliskSession();
    // While the sign-out lasts, a new refresh is refused before it sends a request; the two
    // requests counted below are the first refresh and the revocation.
    await expect(refreshPaliskToken()).rejects.toThrow('正在退出登录');
    release();
    letGo();
    // The sign-out is already released here, but the generation has moved on since this refresh
    // began, so its answer is still discarded.
    await expect(late).rejects.toThrow('正在退出登录');
    expect(heldSession()).toBeNull();
    // The refresh does not wait for the revocation it starts, so the test has to poll for it.
    await vi.waitFor(() => expect(requests).toHaveLength(2));
    expect(requests[1]).toMatchObject({ method: 'DELETE', token: 'Bearer late' });
  });

  it('gives way to another sign-in of the same tab', async () => {
    holdSession('A');
    const letGo = holdAnswer({ access_token: 'late', expires_in: 60 });
    const late = refreshPaliskToken();
    // No sign-out happens here, so the generation stays the same; it is the comparison of the
    // stored tokens with those from before the request that notices the change.
    holdSession('A2', { refresh_token: 'R2' });
    letGo();
    await expect(late).rejects.toThrow('登录状态已变更');
    expect(heldSession()).toMatchObject({ access_token: 'A2' });
    await vi.waitFor(() => expect(requests[1]).toMatchObject({ token: 'Bearer late' }));
  });

  it("says why it failed in the platform's words", async () => {
    holdSession('A');
    answer = () => Response.json({ title: '会话已失效' }, { status: 400 });
    await expect(refreshPaliskToken()).rejects.toThrow('会话已失效');
    // A body that is not JSON has no title to show, so the general text takes its place.
    answer = () => new Response('<html>', { status: 502 });
    await expect(refreshPaliskToken()).rejects.toThrow('统一认证请求失败');
  });
});

it('knows which tokens to revoke and when they expire', () => {
  expect(logoutTokens()).toBeNull();
  holdSession('A', { expiresAt: 5 });
  expect(logoutTokens()).toEqual({ accessToken: 'A', expiresAt: 5, refreshToken: 'refresh-1' });
  clearPaliskSession();
  // Clearing empties the stored record but not the access store, so the tokens can still be
  // revoked. The expiry is known from the record alone and becomes null.
  expect(logoutTokens()).toEqual({ accessToken: 'A', expiresAt: null, refreshToken: 'refresh-1' });
  // With no stored session there is nothing to attach a tenant to, and no partial record may
  // appear.
  setSessionTenant('7');
  expect(heldSession()).toBeNull();
  sessionStorage.setItem('corvane-crm.palisk-session', '{broken');
  restorePaliskSession();
  // A record that cannot be parsed is removed, not just ignored.
  expect(sessionStorage.length).toBe(0);
});

it('ends at the logout page of the platform', () => {
  expect(paliskLogoutUrl()).toBe(
    'https://crm.example/auth/oauth2/logout?redirect_url=https%3A%2F%2Fcrm.example%2Fauth%2Flogin',
  );
});

it('hears other tabs: one asks for the session, one signs out', () => {
  const posted: unknown[] = [];
  let hear: (event: { data: unknown }) => void = () => undefined;
  vi.stubGlobal(
    'BroadcastChannel',
    class {
      addEventListener(_: string, listener: typeof hear) {
        hear = listener;
      }
      postMessage(message: unknown) {
        posted.push(message);
      }
    },
  );
  holdSession('A', { tenantId: '7' });
  // Taking a token into use is what starts the listening, so `hear` must be stubbed before this.
  restorePaliskSession();
  // Neither a request without an id nor an offer nobody asked for has an effect; the one offer
  // posted below answers request q and still carries token A.
  hear({ data: { requestId: '', type: 'session-request' } });
  hear({ data: { tokens: { accessToken: 'foreign' }, type: 'session-offer' } });
  hear({ data: { requestId: 'q', type: 'session-request' } });
  expect(posted).toMatchObject([
    { requestId: 'q', tokens: { accessToken: 'A', tenantId: '7', v: 1 }, type: 'session-offer' },
  ]);
  // A session that expired a millisecond ago is no longer offered to other tabs.
  holdSession('A', { expiresAt: Date.now() - 1 });
  hear({ data: { requestId: 'q', type: 'session-request' } });
  expect(posted).toHaveLength(1);

  hear({ data: { type: 'signed-out' } });
  expect([heldSession(), useAccessStore().accessToken]).toEqual([null, null]);
  // Reading the mark also clears it, so the second call answers false.
  expect([consumePeerSignedOut(), consumePeerSignedOut()]).toEqual([true, false]);
});

it('a closed tab that the browser brings back is signed out, if another one was meanwhile', async () => {
  vi.stubGlobal('localStorage', memoryStorage());
  holdSession('A');
  answer = () => Response.json({ access_token: 'B', expires_in: 3600 });
  await refreshPaliskToken();
  // The counterpart to the check below: without a sign-out in between, the same stored session is
  // restored.
  restorePaliskSession();
  expect(heldSession()).not.toBeNull();
  announceSignOut();
  restorePaliskSession();
  expect(heldSession()).toBeNull();
});

describe('avatars', () => {
  const origin = 'https://crm.example';
  // The prefix /crm is stripped but /crm-api is not, so that path does not match. In the dotted
  // address the URL parser resolves %2e%2e and thereby drops b; one decoding leaves a percent
  // sign, which the pattern refuses.
  it.each([
    ['/crm/admin/sys-file/b/f.png', '/admin/sys-file/b/f.png'],
    ['https://gateway.example/admin/sys-file/b/f.png', '/admin/sys-file/b/f.png'],
    ['/admin/sys-file/b/f.png?x=1', null],
    ['https://other.example/admin/sys-file/b/f.png', null],
    ['/crm-api/admin/sys-file/b/f.png', null],
    ['/admin/sys-file/b/%2e%2e/%252e%252e', null],
    [' ', null],
  ])('reads the address %s', (value, path) => {
    expect(safeAvatarPath(value, origin, ['', 'https://gateway.example'])).toBe(path);
  });

  // Parameters after the semicolon are cut off. The file extension counts just for an empty or
  // generic type, so an SVG named f.png is still refused.
  it.each([
    ['image/jpg; q=1', '/f', 'image/jpeg'],
    ['application/octet-stream', '/f.PNG', 'image/png'],
    ['', '/f.exe', undefined],
    ['image/svg+xml', '/f.png', undefined],
  ])('takes a picture of type "%s" at %s as %s', (type, path, taken) => {
    expect(normalizeAvatarBlob(new Blob(['x'], { type }), path)?.type).toBe(taken);
  });

  it('keep one address alive, and none for a user who is gone', () => {
    const revoke = vi.spyOn(URL, 'revokeObjectURL');
    const generation = avatarUrlHolder.begin();
    const first = avatarUrlHolder.retain(generation, new Blob(['1']));
    avatarUrlHolder.retain(generation, new Blob(['2']));
    expect(revoke.mock.calls).toEqual([[first]]);
    avatarUrlHolder.clear();
    expect(revoke).toHaveBeenCalledTimes(2);
    // `clear` moved the generation on, so a download begun for the previous user cannot store its
    // picture.
    expect(() => avatarUrlHolder.retain(generation, new Blob(['3']))).toThrow('当前账号已切换');
  });
});
