import { defineStore } from 'pinia';
import { readonly, ref } from 'vue';

import { LOGIN_ROUTE_PATH } from '@/api/request';
import { notification } from '@/components/controls';
import { clearNavigation } from '@/framework/access/navigation-grant';
import { translate } from '@/framework/messages';
import { avatarUrlHolder, isSamePaliskSessionToken } from '@/framework/session/palisk-session';
import type { LogoutOutcome } from '@/framework/session/session-revocation';
import { beginLogout } from '@/framework/session/session-revocation';
import { revokeSessionTokens } from '@/framework/session/sign-out';
import { resetAllStores, useAccessStore, useUserStore } from '@/framework/stores';
import type { CrmUserInfo } from '@/framework/types';

import { sessionNavigation } from './session-navigation';
import { fetchCrmUserInfo } from './user-info';

/** Establishes the signed-in user in the screens, reads the user again, and signs out. */
export const useAuthStore = defineStore('auth', () => {
  const loginLoading = ref(false);
  const signingOut = ref(false);
  let logoutFlight: Promise<LogoutOutcome> | undefined;

  async function fetchUserInfo(): Promise<CrmUserInfo> {
    const access = useAccessStore();
    const tokenBefore = access.accessToken;
    const users = useUserStore();
    const user = await fetchCrmUserInfo((avatar) => {
      if (users.userInfo) users.userInfo.avatar = avatar;
    });
    const sameSession = access.accessToken === tokenBefore || isSamePaliskSessionToken(tokenBefore);
    if (!sameSession) throw new Error('当前账号已切换');

    if (users.userInfo?.userId === user.userId) user.avatar = users.userInfo.avatar;
    else if (users.userInfo) dropAccess();
    users.userInfo = user;
    return user;
  }

  async function establishSession(known?: CrmUserInfo): Promise<CrmUserInfo> {
    loginLoading.value = true;
    try {
      const user = known ?? (await fetchUserInfo());
      const access = useAccessStore();
      access.accessCodes = [];
      access.isAccessChecked = false;
      access.loginExpired = false;
      notification.success({
        description: `${translate('authentication.loginSuccessDesc')}:${user.realName}`,
        duration: 3,
        message: translate('authentication.loginSuccess'),
      });
      return user;
    } finally {
      loginLoading.value = false;
    }
  }

  /** Clears the page and ends the session; `redirect` brings the next sign-in back to this page. */
  function logout(redirect = true): Promise<LogoutOutcome> {
    signingOut.value = true;
    logoutFlight ??= endSession(redirect).finally(() => {
      logoutFlight = undefined;
      signingOut.value = false;
    });
    return logoutFlight;
  }

  function $reset(): void {
    loginLoading.value = false;
  }

  return {
    $reset,
    establishSession,
    fetchUserInfo,
    loginLoading,
    logout,
    /** Nothing of the last user may be seen while the platform is told. */
    signingOut: readonly(signingOut),
  };
});

async function endSession(redirect: boolean): Promise<LogoutOutcome> {
  const release = beginLogout();
  try {
    const navigation = sessionNavigation();
    // Read first: without a token, any navigation that runs meanwhile already leads to the login page.
    const query = redirect ? { redirect: encodeURIComponent(navigation.currentPath()) } : undefined;
    avatarUrlHolder.clear();
    const outcome = await revokeSessionTokens().catch(() => 'unconfirmed' as const);
    clearNavigation();
    navigation.resetRoutes();
    resetAllStores();
    // Signed out even if that page cannot be fetched: other tabs and the platform must still hear it.
    await navigation.replace({ path: LOGIN_ROUTE_PATH, query }).catch(() => undefined);
    return outcome;
  } finally {
    release();
  }
}

/** The next navigation builds the menus and pages of the new user. */
function dropAccess(): void {
  clearNavigation();
  sessionNavigation().resetRoutes();
  const access = useAccessStore();
  access.accessCodes = [];
  access.accessMenus = [];
  access.accessRoutes = [];
  access.isAccessChecked = false;
}
