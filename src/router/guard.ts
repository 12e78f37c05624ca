import type { RouteLocation, RouteLocationNormalized, RouteLocationRaw, Router } from 'vue-router';

import { LOGIN_ROUTE_PATH } from '@/api/request';
import { requestGrant } from '@/framework/access/accessible-routes';
import { navigationFailure } from '@/framework/access/navigation-grant';
import { allowedDestination, firstDestination } from '@/framework/access/palisk-routes';
import { useAuthStore } from '@/framework/auth/auth-store';
import { isPlatformSystemAdmin } from '@/framework/auth/user-info';
import { preferences } from '@/framework/preferences';
import { safeRedirectPath } from '@/framework/session/oauth-navigation';
import { getSessionTenant, hydratePeerPaliskSession } from '@/framework/session/palisk-session';
import { resetAllStores, useAccessStore, useTabbarStore, useUserStore } from '@/framework/stores';
import type { CrmUserInfo } from '@/framework/types';

import { coreRouteNames } from './core-routes';
import { ACCESS_SETUP_PATH, resolveFallbackRoute } from './fallback-route';
import { applyGrant } from './apply-grant';
import { preloadPage, readAhead } from './preload';
import { keepHome, usualHome } from './usual-home';

type Verdict = RouteLocationRaw | true;
type Wanted = Pick<RouteLocation, 'fullPath' | 'path' | 'redirectedFrom'>;

/** Decides for every navigation where it really goes: the page, sign-in, or an explanation. */
export function installAccessGuard(router: Router): void {
  let newest: RouteLocationNormalized;
  router.beforeEach(async (to, from): Promise<Verdict> => {
    const access = useAccessStore();
    const core = coreRouteNames.has(String(to.name));
    const login = to.path === LOGIN_ROUTE_PATH;
    if (!access.accessToken && (core ? login : !to.meta.ignoreAccess)) {
      await hydratePeerPaliskSession();
    }
    if (core) return login && access.accessToken ? signedInTarget(to) : true;
    if (!access.accessToken) {
      if (to.meta.ignoreAccess) return true;
      // Another tab may have signed out: tabs and screen lock are not for the next user.
      resetAllStores();
      return loginRedirectFor(to);
    }
    newest = to;
    if (access.isAccessChecked) return checkAccess(router, to, from);
    const { history } = router.options;
    const shown = history.location;
    const wanted = (): Wanted => {
      // Until the first page stands, the router does not hear of an address that the user types.
      const typed = router.resolve(history.location);
      const open = coreRouteNames.has(String(typed.name)) || typed.meta.ignoreAccess;
      return history.location === shown || open ? newest : typed;
    };
    return buildAccess(router, { from, to, wanted });
  });
}

function checkAccess(
  router: Router,
  to: RouteLocationNormalized,
  from: RouteLocationNormalized,
): Verdict {
  const user = useUserStore().userInfo;
  if (user && isPlatformSystemAdmin(user.roles, getSessionTenant())) return ACCESS_SETUP_PATH;
  const { accessRoutes } = useAccessStore();
  if (allowedDestination(to.path, accessRoutes)) return true;
  return resolveFallbackRoute(to, accessRoutes, {
    homePath: user?.homePath,
    loginLanding: isLoginLanding(to, from),
    own: to,
    replace: router.options.history.location === to.fullPath,
  });
}

/**
 * The first guarded navigation after a sign-in. No granted page is in the router yet, so the
 * address matches nothing; it is resolved again once the grant is read.
 */
async function buildAccess(
  router: Router,
  {
    from,
    to,
    wanted,
  }: {
    from: RouteLocationNormalized;
    to: RouteLocationNormalized;
    /** By now: a link may have been followed while the grant was read. */
    wanted: () => Wanted;
  },
): Promise<Verdict> {
  const access = useAccessStore();
  const tenant = getSessionTenant();
  const { defaultHomePath } = preferences.app;
  const isHome = to.fullPath === defaultHomePath;
  const usual = isHome ? usualHome(useUserStore().userInfo?.userId) : undefined;
  const isNew = isHome && !usual;
  // After the questions below have left: a browser asks for few things at a time.
  setTimeout(() => {
    if (tenant && !isNew) readAhead(usual ?? to.fullPath);
    preloadPage(usual ?? to.path);
  });
  // Beside the user: of those who belong to a tenant, everybody needs it.
  const early = tenant ? requestGrant() : undefined;
  let user: CrmUserInfo;
  try {
    user = useUserStore().userInfo ?? (await useAuthStore().fetchUserInfo());
  } catch (error) {
    if (!access.accessToken) return loginRedirectFor(to);
    throw error;
  }
  useTabbarStore().belongTo(user.userId);
  if (isPlatformSystemAdmin(user.roles, getSessionTenant())) return ACCESS_SETUP_PATH;

  try {
    // The user may have moved to another tenant, whose grant is a different one.
    const request = early && tenant === getSessionTenant() ? early : requestGrant();
    await applyGrant(router, { request });
  } catch {
    if (!access.accessToken) return loginRedirectFor(to);
    access.accessCodes = [];
    navigationFailure.value = '用户中心应用或菜单暂不可用，请刷新授权。';
    return ACCESS_SETUP_PATH;
  }
  navigationFailure.value = '';
  access.isAccessChecked = true;
  const { accessRoutes } = access;
  const opensHome = allowedDestination(defaultHomePath, accessRoutes);
  const home = opensHome ? defaultHomePath : firstDestination(accessRoutes);
  keepHome(user.userId, home);
  // Its scripts are still on their way.
  if (isNew) readAhead(home);

  const target = wanted();
  const landing = router.resolve(landingTarget(target, from, user.homePath));
  if (allowedDestination(landing.path, accessRoutes)) {
    return { path: landing.path, query: landing.query, hash: landing.hash, replace: true };
  }
  return resolveFallbackRoute(landing, accessRoutes, {
    homePath: user.homePath,
    loginLanding: isLoginLanding(target, from),
    own: to,
    replace: true,
  });
}

/** The page that a signed-in user gets in place of the login page. */
function signedInTarget(login: RouteLocationNormalized): string {
  const home = useUserStore().userInfo?.homePath ?? preferences.app.defaultHomePath;
  return safeRedirectPath(login.query.redirect, home);
}

function landingTarget(
  to: Wanted,
  from: RouteLocationNormalized,
  homePath: string | undefined,
): string {
  const { defaultHomePath } = preferences.app;
  if (from.query.redirect) return safeRedirectPath(from.query.redirect, defaultHomePath);
  return to.path === defaultHomePath ? homePath || defaultHomePath : to.fullPath;
}

/** Whether a navigation comes straight from the sign-in pages. */
function isLoginLanding(to: Wanted, from: RouteLocationNormalized): boolean {
  return (
    from.path === LOGIN_ROUTE_PATH ||
    from.name === 'OAuthCallback' ||
    /^\/auth(?:\/|$)/.test(to.redirectedFrom?.path ?? '')
  );
}

function loginRedirectFor(location: Pick<RouteLocationNormalized, 'fullPath'>) {
  const home = location.fullPath === preferences.app.defaultHomePath;
  const query = home ? {} : { redirect: encodeURIComponent(location.fullPath) };
  return { path: LOGIN_ROUTE_PATH, query, replace: true };
}
