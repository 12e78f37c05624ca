/*
 * Holds the pages that exist for the phone layout alone, each guarded by mobileLayoutOnly, which
 * sends a desktop to '/' and replaces the history entry.
 */
import type { CrmRoute } from '@/framework/types';

import { mobileLayoutOnly } from '../faces';

/**
 * These routes need no faces, because the guard has settled the layout before a component is
 * chosen.
 */
export const mobileRoutes: CrmRoute[] = [
  {
    name: 'MobileMine',
    path: '/mobile/mine',
    beforeEnter: mobileLayoutOnly,
    // The router runs beforeEnter before it resolves a lazy component, so a redirected desktop
    // navigation does not get as far as this import.
    component: () => import('@/views/mobile/mine/Mine.vue'),
    meta: {
      title: '我的',
      hideInBreadcrumb: true,
      hideInMenu: true,
      hideInTab: true,
      selfService: true,
    },
  },
  {
    name: 'MobileAllFeatures',
    path: '/mobile/features',
    beforeEnter: mobileLayoutOnly,
    component: () => import('@/views/mobile/all-features/AllFeatures.vue'),
    meta: {
      title: '全部功能',
      hideInBreadcrumb: true,
      hideInMenu: true,
      hideInTab: true,
      selfService: true,
    },
  },
  {
    name: 'MobileSearch',
    path: '/mobile/search',
    beforeEnter: mobileLayoutOnly,
    component: () => import('@/views/mobile/search/RecordSearch.vue'),
    meta: {
      title: '搜索',
      hideInBreadcrumb: true,
      hideInMenu: true,
      hideInTab: true,
      selfService: true,
    },
  },
];
