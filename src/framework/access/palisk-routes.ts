import type { RouteMeta } from 'vue-router';

import type { CrmRoute } from '../types';
import { CRM_APPLICATION_CODE, MENU_ALIAS_PATHS } from './navigation-grant';
import type { NavigationMenu, NavigationSnapshot } from './navigation-grant';

const iconName = /^[a-z][a-z0-9-]*:[a-z0-9-]+$/i;

/** Lays the granted menu tree over the pages that exist; what nothing grants is left out. */
export function paliskRoutes(
  grant: NavigationSnapshot,
  staticRoutes: readonly CrmRoute[],
): CrmRoute[] {
  if (grant.applicationCode !== CRM_APPLICATION_CODE) return [];
  const pages = new Map(pagesOf(staticRoutes).map((page) => [page.path, page]));
  const used = new Set<string>();
  const granted = menuRoutes(grant.menus, pages, used);
  const own = [...pages.values()].filter((page) => page.meta?.selfService && !used.has(page.path));
  return [...granted, ...own.map((page) => ({ ...page, meta: metaWithoutRoles(page) }))];
}

/** Whether a page of the tree has exactly this path. */
export function allowedDestination(path: string, routes: readonly CrmRoute[]): boolean {
  return pagesOf(routes).some((page) => page.path === path);
}

/** The location when the tree has its page, else nothing. */
export function accessibleLocation<T extends { path: string }>(
  location: null | T | undefined,
  routes: readonly CrmRoute[],
): null | T {
  return location && allowedDestination(location.path, routes) ? location : null;
}

/** Whether an open tab may stay open. */
export const allowedWorkspaceTab = allowedDestination;

/** The first page of the tree, or the empty text. */
export function firstDestination(routes: readonly CrmRoute[]): string {
  return pagesOf(routes)[0]?.path ?? '';
}

/** Every route with a view, depth first. */
export function pagesOf(routes: readonly CrmRoute[]): CrmRoute[] {
  return routes.flatMap((route) => [
    ...(route.component ? [route] : []),
    ...pagesOf(route.children ?? []),
  ]);
}

function menuRoutes(
  menus: readonly NavigationMenu[],
  pages: ReadonlyMap<string, CrmRoute>,
  used: Set<string>,
): CrmRoute[] {
  const ordered = [...menus].sort((left, right) => left.sort - right.sort);
  return ordered.flatMap((menu) => {
    const page = pages.get(menu.path);
    const children = menuRoutes(menu.children ?? [], pages, used);
    if (page ? used.has(page.path) : children.length === 0) return [];
    if (page) used.add(page.path);
    return [menuRoute(menu, page, children), ...aliasRoutes(menu, pages, used)];
  });
}

function menuRoute(
  menu: NavigationMenu,
  page: CrmRoute | undefined,
  children: CrmRoute[],
): CrmRoute {
  const meta: RouteMeta = {
    ...metaWithoutRoles(page),
    order: menu.sort,
    paliskMenuId: menu.id,
    paliskMenuPath: menu.path,
    title: menu.name,
  };
  if (menu.icon && iconName.test(menu.icon)) meta.icon = menu.icon;
  const own = page && ({ ...page, children: undefined, meta } as CrmRoute);
  if (own && children.length === 0) return own;
  return {
    children: own ? [own, ...children] : children,
    meta,
    name: `CrmMenu_${menu.id}`,
    path: `/crm-menu/${encodeURIComponent(menu.id)}`,
  };
}

/** Hidden companion pages come with the menu that grants them. */
function aliasRoutes(
  menu: NavigationMenu,
  pages: ReadonlyMap<string, CrmRoute>,
  used: Set<string>,
): CrmRoute[] {
  if (!pages.has(menu.path)) return [];
  return [...MENU_ALIAS_PATHS].flatMap(([path, grantedBy]) => {
    const page = pages.get(path);
    if (grantedBy !== menu.path || !page || used.has(path)) return [];
    used.add(path);
    const meta = metaWithoutRoles(page);
    meta.title ??= menu.name;
    return [{ ...page, meta: { ...meta, hideInMenu: true, paliskMenuPath: menu.path } }];
  });
}

/** Access comes from the grant alone, so the roles of the route table go. */
function metaWithoutRoles(page: CrmRoute | undefined): RouteMeta {
  const meta: RouteMeta = { ...page?.meta };
  delete meta.authority;
  return meta;
}
