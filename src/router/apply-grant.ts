/*
 * Builds the menus and routes a user may reach, puts them in the access store, then closes open
 * tabs that the new routes no longer allow.
 */
import type { Router } from 'vue-router';

import { buildAccessibleRoutes } from '@/framework/access/accessible-routes';
import { allowedWorkspaceTab } from '@/framework/access/palisk-routes';
import { useAccessStore, useTabbarStore } from '@/framework/stores';

import { featureRoutes } from './modules';

type BuildOptions = Parameters<typeof buildAccessibleRoutes>[0];

/** Opens the pages that are granted, and closes the tabs of those that are not. */
export async function applyGrant(
  router: Router,
  options: Pick<BuildOptions, 'keepsRights' | 'request'>,
): Promise<void> {
  const built = await buildAccessibleRoutes({ ...options, router, routes: featureRoutes });
  const access = useAccessStore();
  access.accessMenus = built.accessibleMenus;
  access.accessRoutes = built.accessibleRoutes;

  const tabbar = useTabbarStore();
  // Checks against the routes stored just above, so this has to come after that assignment; before
  // it, tabs would be judged by the previous grant.
  const lost = tabbar.tabs.filter((tab) => !allowedWorkspaceTab(tab.path, access.accessRoutes));
  if (lost.length > 0) tabbar.closeMany(lost.map((tab) => tab.key));
}
