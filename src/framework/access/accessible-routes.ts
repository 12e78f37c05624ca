import type { Router } from 'vue-router';

import type { CrmRequestConfig } from '@/api/request';

import { sessionGeneration } from '../session/session-revocation';
import { useAccessStore } from '../stores';
import type { AccessMenu, CrmRoute } from '../types';
import { getNavigationApi, navigationSnapshot } from './navigation-grant';
import type { NavigationSnapshot } from './navigation-grant';
import { pagesOf, paliskRoutes } from './palisk-routes';

const LAST = 999;

interface GrantRequest {
  answer: Promise<NavigationSnapshot>;
  generation: number;
}

/** Asks for the grant, which may be built on later. */
export function requestGrant(config?: CrmRequestConfig): GrantRequest {
  const answer = getNavigationApi(config);
  answer.catch(() => undefined);
  return { answer, generation: sessionGeneration() };
}

/** Adds the pages of the grant to the router and tells the menu and the tree they make. */
export async function buildAccessibleRoutes(options: {
  /** What was granted so far stays beside what is granted now: something typed may need it. */
  keepsRights?: () => boolean;
  request: GrantRequest;
  router: Router;
  routes: readonly CrmRoute[];
}): Promise<{ accessibleMenus: AccessMenu[]; accessibleRoutes: CrmRoute[] }> {
  const { answer, generation } = options.request;
  const grant = await answer;
  if (generation !== sessionGeneration()) throw new Error('当前账号已切换');
  const access = useAccessStore();
  const tree = paliskRoutes(grant, options.routes).map(openingFirstPage);
  const keeps = options.keepsRights?.() ?? false;
  const accessibleRoutes = keeps ? [...tree, ...hiddenBeside(tree, access.accessRoutes)] : tree;
  navigationSnapshot.value = keeps ? withRightsOf(navigationSnapshot.value, grant) : grant;
  access.accessCodes = navigationSnapshot.value.buttons;
  addRoutes(options.router, tree);
  return { accessibleMenus: menusOf(tree), accessibleRoutes };
}

/** Side by side: a page that is open keeps its own record, and with it what asks before it is left. */
function addRoutes(router: Router, routes: readonly CrmRoute[]): void {
  for (const { children = [], ...route } of routes) {
    const stands = route.component && route.name && router.hasRoute(route.name);
    if (!stands) router.addRoute('Root', route as CrmRoute);
    addRoutes(router, children);
  }
}

/** Pages that were granted before, outside of the menu. */
function hiddenBeside(tree: readonly CrmRoute[], before: readonly CrmRoute[]): CrmRoute[] {
  const granted = new Set(pagesOf(tree).map(({ path }) => path));
  return pagesOf(before)
    .filter(({ path }) => !granted.has(path))
    .map((page) => ({ ...page, meta: { ...page.meta, hideInMenu: true } }) as CrmRoute);
}

function withRightsOf(
  before: NavigationSnapshot | null,
  grant: NavigationSnapshot,
): NavigationSnapshot {
  if (!before) return grant;
  const both = (left: readonly string[] = [], right: readonly string[] = []) => [
    ...new Set([...left, ...right]),
  ];
  const paths = both(before.paths, grant.paths);
  return {
    ...grant,
    buttons: both(before.buttons, grant.buttons),
    buttonsByPath: Object.fromEntries(
      paths.map((path) => [path, both(before.buttonsByPath[path], grant.buttonsByPath[path])]),
    ),
    paths,
  };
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
