/*
 * Runs the auth store against a mocked platform and checks what reading the user, signing in and
 * signing out leave in the session and the stores. Answers come from getUser, getFile and a
 * stubbed fetch, while a fake navigation records route resets and redirects. The setup before each
 * test opens a fresh session page and registers that navigation, without which the store's
 * sign-out and change of user would throw.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';

import { heldSession, holdSession, openSessionPage } from '@/framework/session/session-fixture';
import { isLogoutInProgress } from '@/framework/session/session-revocation';
import { useAccessStore, useUserStore } from '@/framework/stores';

import { useAuthStore } from './auth-store';
import { registerSessionNavigation } from './session-navigation';
import type { PlatformUserInfo } from './user-info';

/**
 * The mock factories are hoisted above the imports, so the functions they use must be created up
 * there too.
 */
const { getFile, getUser, success } = vi.hoisted(() => ({
  getFile: vi.fn(),
  getUser: vi.fn(),
  success: vi.fn(),
}));
vi.mock('@/components/controls', () => ({ notification: { success } }));
vi.mock('@/api/request', () => ({
  LOGIN_ROUTE_PATH: '/auth/login',
  platformFileClient: { get: getFile },
  platformRequestClient: { get: getUser },
}));

const navigation = {
  // The query string is there to show that the whole location, not just its path, reaches the
  // redirect.
  currentPath: () => '/sales/leads?a=1',
  renewGrant: () => Promise.resolve(false),
  replace: vi.fn(() => Promise.resolve()),
  resetRoutes: vi.fn(),
};
const revocations: string[] = [];

beforeEach(() => {
  // This forgets the recorded calls but not the answers set by a test, so the default user is set
  // again below.
  vi.clearAllMocks();
  openSessionPage();
  registerSessionNavigation(navigation);
  getUser.mockResolvedValue({ tenantId: 7, userId: 1, username: 'lin' });
  revocations.length = 0;
  // Each call is kept as its address and Authorization header in one string, which shows both how
  // often and with which token the platform was told.
  vi.stubGlobal('fetch', async (url: string, { headers }: RequestInit) => {
    revocations.push(`${url} ${new Headers(headers).get('Authorization')}`);
    return Response.json({ code: 0 });
  });
});

/** A read of the user that is answered when the test says so. */
function slowRead() {
  let finish: (answer: PlatformUserInfo) => void = () => undefined;
  // Only one call gets this pending answer; further reads get the default user, so a later read
  // can finish first.
  getUser.mockReturnValueOnce(
    new Promise<PlatformUserInfo>((resolve) => {
      finish = resolve;
    }),
  );
  return { read: useAuthStore().fetchUserInfo(), finish };
}

describe('reading the user', () => {
  it('keeps the tenant with the session, and shows a picture of the platform', async () => {
    holdSession('A');
    getUser.mockResolvedValue({ avatar: '/admin/sys-file/b/f.png', tenantId: 7, userId: 1 });
    getFile.mockResolvedValue(new Blob(['x'], { type: 'image/png' }));
    const shown = () => useUserStore().userInfo?.avatar;
    await useAuthStore().fetchUserInfo();
    // The read does not wait for the picture: the avatar is empty at first and is filled in once
    // the file has arrived.
    expect([heldSession(), shown()]).toMatchObject([{ tenantId: '7' }, '']);
    await vi.waitFor(() => expect(shown()).toMatch(/^blob:/));
    getFile.mockRejectedValue(new Error('too slow'));
    await useAuthStore().fetchUserInfo();
    // A second read of the same user keeps the picture on show until the new one is settled; the
    // failed download then brings the default picture.
    expect(shown()).toMatch(/^blob:/);
    await vi.waitFor(() => expect(shown()).toBe('/corvane-crm-user.svg'));
  });

  it('drops the menus and pages of another user', async () => {
    holdSession('A');
    await useAuthStore().fetchUserInfo();
    useAccessStore().isAccessChecked = true;
    await useAuthStore().fetchUserInfo();
    expect(useAccessStore().isAccessChecked).toBe(true);
    getUser.mockResolvedValue({ userId: 2 });
    await useAuthStore().fetchUserInfo();
    // Reading user 1 twice keeps the access; only user 2 drops it, hence a single reset of the
    // routes.
    expect([useAccessStore().isAccessChecked, navigation.resetRoutes.mock.calls.length]).toEqual([
      false,
      1,
    ]);
  });

  it.each<[string, () => unknown]>([
    ['a sign-out', () => useAuthStore().logout(false)],
    ['a later read', () => useAuthStore().fetchUserInfo()],
    ['another sign-in', () => holdSession('B')],
  ])('stores nothing that %s overtook', async (_, overtake) => {
    holdSession('A');
    const { finish, read } = slowRead();
    await overtake();
    finish({ tenantId: 9, userId: 9 });
    await expect(read).rejects.toThrow('当前账号已切换');
    // After the sign-out there is no user at all, hence the optional read.
    expect(useUserStore().userInfo?.userId).not.toBe('9');
  });
});

it('welcomes a user and has the pages built anew', async () => {
  holdSession('A');
  useAccessStore().isAccessChecked = true;
  const store = useAuthStore();
  // Not awaited yet, because the loading flag is up only while this runs.
  const established = store.establishSession();
  expect(store.loginLoading).toBe(true);
  await established;
  expect([store.loginLoading, useAccessStore().isAccessChecked]).toEqual([false, false]);
  // The platform's answer has no real name, so the welcome shows the username.
  expect(success).toHaveBeenCalledWith({
    description: '欢迎回来:lin',
    duration: 3,
    message: '登录成功',
  });
});

describe('signing out', () => {
  it('clears the page, revokes the token once for all callers and leads to the login page', async () => {
    holdSession('A');
    await useAuthStore().fetchUserInfo();
    // The second call comes while the first is still running and gets the same promise, so only
    // one revocation goes out.
    const outcomes = [useAuthStore().logout(), useAuthStore().logout()];
    // The token is gone from the page at once, before the platform has answered.
    expect([heldSession(), useAccessStore().accessToken]).toEqual([null, null]);
    expect(await Promise.all(outcomes)).toEqual(['confirmed', 'confirmed']);
    expect(revocations).toEqual(['/palisk-auth/token/logout Bearer A']);
    expect(useUserStore().userInfo).toBeNull();
    expect(navigation.replace.mock.calls).toEqual([
      [{ path: '/auth/login', query: { redirect: '%2Fsales%2Fleads%3Fa%3D1' } }],
    ]);
  });

  it('ends in any case, also when the login page cannot be shown', async () => {
    navigation.replace.mockRejectedValueOnce(new Error('no route'));
    // No session is held here, so there is no token to revoke and nothing to confirm.
    expect(await useAuthStore().logout(false)).toBe('unconfirmed');
    // The mark of a running sign-out must be lifted even after a failed redirect.
    expect([isLogoutInProgress(), revocations]).toEqual([false, []]);
  });
});
