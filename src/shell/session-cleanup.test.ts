/*
 * Runs the container's sign-out against a storage in memory, a stubbed business application and a
 * fetch that records its requests. The set-up before each test lets every step succeed; the
 * failing cases then break single dependencies before they call. What is left in the storage, the
 * recorded requests and the notice show which way the sign-out took.
 */
import { beforeEach, expect, it, vi } from 'vitest';

import { consumeLogoutNoticeFrom } from '@/framework/session/logout-notice';
import { memoryStorage } from '@/framework/session/session-fixture';

import type { BusinessSession, ContainerLogoutDeps } from './session-cleanup';
import { logoutFromContainer } from './session-cleanup';

let storage: Storage;
let business: BusinessSession;
let requests: string[];
let deps: ContainerLogoutDeps;

beforeEach(() => {
  storage = memoryStorage();
  // Stands for data outside the session: it survives a clearing that works and goes when the whole
  // storage is emptied.
  storage.setItem('corvane-crm.draft', '1');
  requests = [];
  business = {
    clearSession: vi.fn(),
    // The token still has nine seconds to run, and the first test sees it revoked without a
    // renewal request.
    logoutTokens: () => ({ accessToken: 'A', expiresAt: Date.now() + 9000, refreshToken: 'R' }),
    refreshUrl: () => '/crm-session/oauth/refresh',
    resetBusinessState: vi.fn(),
    stopAuthenticatedRequests: vi.fn(),
  };
  deps = {
    clearWebSession: vi.fn(async () => true),
    fetch: async (url, init) => {
      requests.push(`${init?.method} ${String(url)}`);
      return Response.json({ code: 0 });
    },
    gatewayOrigin: () => 'https://gateway.example',
    loadBusiness: async () => business,
    sessionStorage: () => storage,
  };
});

it('clears everything, revokes at the gateway and leaves one notice', async () => {
  // The second call starts while the first is under way, so both get the same result object from
  // one run.
  const runs = await Promise.all([logoutFromContainer(deps), logoutFromContainer(deps)]);
  expect(runs[0]).toEqual({ local: 'cleared', remote: 'confirmed' });
  expect(runs[1]).toBe(runs[0]);
  expect(requests).toEqual(['DELETE https://gateway.example/auth/token/logout']);
  expect(business.resetBusinessState).toHaveBeenCalledTimes(1);
  expect(deps.clearWebSession).toHaveBeenCalledTimes(1);
  expect(storage.getItem('corvane-crm.draft')).toBe('1');
  expect(consumeLogoutNoticeFrom(storage)?.tone).toBe('success');
  // Reading the notice uses it up.
  expect(consumeLogoutNoticeFrom(storage)).toBeNull();
});

it('ends the session of the other tabs too', async () => {
  // A channel does not hear its own messages, so a second one plays the other tab. It has to
  // listen before the sign-out, as messages are not kept for late listeners.
  const other = new BroadcastChannel('corvane-crm.peer-session');
  const heard = new Promise((resolve) => {
    other.onmessage = ({ data }) => resolve(data);
  });
  await logoutFromContainer(deps);
  expect(await heard).toEqual({ type: 'signed-out' });
  other.close();
});

it.each<[string, () => void]>([
  [
    'the application never started',
    () => {
      deps.loadBusiness = () => Promise.reject(new Error('no chunk'));
    },
  ],
  [
    'a step of the clearing fails',
    () => {
      // Without tokens there is nothing to revoke, so no request is expected in this case either.
      business.logoutTokens = () => null;
      business.clearSession = () => {
        throw new Error('no storage');
      };
    },
  ],
])('empties the whole storage when %s', async (_, breakIt) => {
  breakIt();
  deps.clearWebSession = () => Promise.reject(new Error('no bridge'));
  expect(await logoutFromContainer(deps)).toEqual({ local: 'cleared', remote: 'unconfirmed' });
  expect([requests, storage.getItem('corvane-crm.draft')]).toEqual([[], null]);
  // The notice is there although the storage was emptied, because it is stored after the clearing.
  expect(consumeLogoutNoticeFrom(storage)?.tone).toBe('warning');
});
