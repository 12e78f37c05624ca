import type { Router } from 'vue-router';

import { sessionGeneration } from '../session/session-revocation';
import { useAccessStore } from '../stores';
import type { AccessMenu, CrmRoute } from '../types';
import { getNavigationApi, navigationSnapshot } from './navigation-grant';
import type { NavigationSnapshot } from './navigation-grant';
import { paliskRoutes } from './palisk-routes';

const LAST = 999;

interface GrantRequest {
  answer: Promise<NavigationSnapshot>;
  generation: number;
}

/** Asks for the grant, which may be built on later. */
export function requestGrant(): GrantRequest {
  const answer = getNavigationApi();
  answer.catch(() => undefined);
  return { answer, generation: sessionGeneration() };
}

/** Adds the pages of the grant to the router and tells the menu and the tree they make. */
export async function buildAccessibleRoutes(options: {
  request: GrantRequest;
  router: Router;
  routes: readonly CrmRoute[];
}): Promise<{ accessibleMenus: AccessMenu[]; accessibleRoutes: CrmRoute[] }> {
  const { answer, generation } = options.request;
  const grant = await answer;
  if (generation !== sessionGeneration()) throw new Error('当前账号已切换');
  navigationSnapshot.value = grant;
  useAccessStore().accessCodes = grant.buttons;
  const accessibleRoutes = paliskRoutes(grant, options.routes).map(openingFirstPage);
  for (const route of accessibleRoutes) options.router.addRoute('Root', route);
  return { accessibleMenus: menusOf(accessibleRoutes), accessibleRoutes };
}

/** A group's own address opens its first page. */
function openingFirstPage(route: CrmRoute): CrmRoute {
  const first = route.children?.[0];
  if (!first) return route;
  const children = route.children?.map(openingFirstPage);
  return { ...route, children, redirect: first.path } as CrmRoute;
}

function menusOf(routes: readonly CrmRoute[]): AccessMenu[] {
  return routes
    .filter((route) => !route.meta?.hideInMenu)
    .map((route): AccessMenu => {
      const children = menusOf(route.children ?? []);
      return {
        ...(children.length > 0 && { children }),
        icon: route.meta?.icon,
        name: route.meta?.title ?? String(route.name),
        order: route.meta?.order,
        path: route.path,
      };
    })
    .sort((left, right) => (left.order ?? LAST) - (right.order ?? LAST));
}
