import type { RouteMeta } from 'vue-router';

import type { CrmRoute } from '@/framework/types';

/** A page that the user may open. */
export interface AuthorizedPage {
  /** Title of the menu group above it, empty without one. */
  group: string;
  hidden: boolean;
  /** Path of the menu entry that granted the page. */
  menuPath?: string;
  meta: RouteMeta;
  name: string;
  path: string;
  title: string;
}

/** The pages of the accessible route tree, in its order; of two with one name the first counts. */
export function authorizedPages(routes: readonly CrmRoute[]): AuthorizedPage[] {
  const pages = new Map<string, AuthorizedPage>();

  function walk(level: readonly CrmRoute[], group: string, isTopLevel: boolean) {
    for (const route of level) {
      const meta = route.meta ?? {};
      const name = typeof route.name === 'string' ? route.name : '';
      const title = titleOf(meta, name);
      if (route.component && name && !pages.has(name) && route.path.startsWith('/')) {
        pages.set(name, {
          group,
          hidden: meta.hideInMenu === true,
          menuPath: typeof meta.paliskMenuPath === 'string' ? meta.paliskMenuPath : undefined,
          meta,
          name,
          path: route.path,
          title,
        });
      }
      if (route.children) {
        walk(route.children, isTopLevel && !route.component ? title : group, false);
      }
    }
  }

  walk(routes, '', true);
  return [...pages.values()];
}

function titleOf(meta: RouteMeta, name: string): string {
  const title = typeof meta.title === 'string' ? meta.title.trim() : '';
  return title || name;
}

/** The page is better done on a computer. */
export function isDesktopSuggested(page: AuthorizedPage | undefined): boolean {
  return page?.meta.mobileDesktopSuggested === true;
}
