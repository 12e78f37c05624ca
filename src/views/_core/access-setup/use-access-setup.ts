/*
 * Tells a signed-in user who stands outside the workspace why that is, under which account, and
 * which ways lead on. The reason is worked out from the roles in the user store, the tenant of the
 * session and the shared navigation failure. From there the user can go to the management site,
 * have the access data read again, or sign out.
 */
import { computed } from 'vue';
import { useRouter } from 'vue-router';

import { sessionNavigation } from '@/framework/auth/session-navigation';
import { signOutEverywhere } from '@/framework/auth/sign-out-everywhere';
import { describeUserIdentity } from '@/framework/auth/user-identity';
import { isPlatformSystemAdmin } from '@/framework/auth/user-info';
import { navigationFailure, navigationSnapshot } from '@/framework/access/navigation-grant';
import { preferences } from '@/framework/preferences';
import { foundationRedirectPath } from '@/framework/session/oauth-navigation';
import { getSessionTenant } from '@/framework/session/palisk-session';
import { useAccessStore, useUserStore } from '@/framework/stores';
import { getNativeShellController } from '@/shell/native-controller';

export const ADMINISTRATOR_TEXT =
  '当前账号是平台系统管理员。请直接访问独立的基础管理站点；CRM 业务工作区需使用已获授权的企业账号。';

/** Why a signed-in user stands outside the workspace, and the ways on. */
export function useAccessSetup() {
  const router = useRouter();
  const access = useAccessStore();
  const users = useUserStore();

  // The administrator is tested first and so wins even when a navigation failure is set as well.
  // 'no-menu' is what remains when neither applies.
  const reason = computed<'administrator' | 'failure' | 'no-menu'>(() => {
    const roles = users.userInfo?.roles ?? [];
    if (isPlatformSystemAdmin(roles, getSessionTenant())) return 'administrator';
    return navigationFailure.value ? 'failure' : 'no-menu';
  });
  const account = computed(() => {
    const identity = describeUserIdentity(users.userInfo);
    return `当前账号：${identity.account} · ${identity.tenant}`;
  });
  const applicationName = computed(() => navigationSnapshot.value?.applicationName);

  /** The platform's management site is a site beside this one; the container has none beside it. */
  const foundationPath = getNativeShellController() ? null : foundationRedirectPath('/foundation/');

  // In the native container the path is null, and the call then does nothing.
  function openFoundation() {
    if (foundationPath) window.location.assign(foundationPath);
  }

  async function readAgain() {
    // All of this comes before the navigation below, which would otherwise start with the old
    // codes, menus and routes still in the store.
    sessionNavigation().resetRoutes();
    access.accessCodes = [];
    access.accessMenus = [];
    access.accessRoutes = [];
    access.isAccessChecked = false;
    await router.replace(preferences.app.defaultHomePath);
  }

  return {
    account,
    applicationName,
    failure: navigationFailure,
    foundationPath,
    openFoundation,
    readAgain,
    reason,
    signOut: signOutEverywhere,
  };
}
