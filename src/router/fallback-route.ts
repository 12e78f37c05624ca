import type { LocationQueryRaw, RouteLocation, RouteLocationRaw, RouteParams } from 'vue-router';

import { firstDestination, pagesOf } from '@/framework/access/palisk-routes';
import { preferences } from '@/framework/preferences';
import type { CrmRoute } from '@/framework/types';

import { featureRoutes } from './modules';

type FallbackRouteName =
  'FallbackForbidden' | 'FallbackNotFound' | 'FallbackOffline' | 'FallbackUnfetched';
type FallbackTarget = Pick<RouteLocation, 'hash' | 'path' | 'query'>;

export const ACCESS_SETUP_PATH = '/access/setup';

/** Pages that exist: without a grant they are forbidden, any other address is unknown. */
const knownPagePaths = new Set(pagesOf(featureRoutes).map((page) => page.path));

/**
 * Where a denied address leads: home and unknown addresses after a sign-in to the first granted
 * page, the others to an explanation at the same address. `true` lets the navigation pass.
 */
export function resolveFallbackRoute(
  target: FallbackTarget,
  accessibleRoutes: readonly CrmRoute[],
  options: {
    homePath: string | undefined;
    loginLanding: boolean;
    /** What the running navigation opens, as it was before any redirect. */
    own: Pick<RouteLocation, 'name' | 'path'>;
    replace: boolean;
  },
): RouteLocationRaw | true {
  const firstPage = firstDestination(accessibleRoutes);
  const known = knownPagePaths.has(target.path);
  const home = [preferences.app.defaultHomePath, options.homePath].includes(target.path);
  if (!firstPage || home || (options.loginLanding && !known)) {
    return { path: firstPage || ACCESS_SETUP_PATH, replace: true };
  }
  const fallback = known ? 'FallbackForbidden' : 'FallbackNotFound';
  if (options.own.name === fallback && options.own.path === target.path) return true;
  return { ...fallbackLocationAt(fallback, target), replace: options.replace };
}

/** A fallback page that leaves the wanted address in the address bar. */
export function fallbackLocationAt(
  name: FallbackRouteName,
  location: FallbackTarget,
): { hash: string; name: FallbackRouteName; params: RouteParams; query: LocationQueryRaw } {
  const path = location.path.replace(/^\//, '').split('/').map(decodeSegment);
  return { name, params: { path }, query: location.query, hash: location.hash };
}

function decodeSegment(segment: string): string {
  try {
    return decodeURIComponent(segment);
  } catch {
    return segment;
  }
}
