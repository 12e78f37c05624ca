/*
 * Declares the settings area with a single page, whose component `desktopWork` makes from a key
 * and an import function; the view is not fetched while this list is read.
 */
import type { CrmRoute } from '@/framework/types';

import { desktopWork } from '../faces';

/**
 * The parent's `order` is 90, against 10 for sales and 45 for projects.
 */
export const settingsRoutes: CrmRoute[] = [
  {
    name: 'CrmSettings',
    path: '/settings',
    meta: { title: '系统设置', icon: 'lucide:settings', order: 90 },
    children: [
      {
        name: 'TenantBusinessConfiguration',
        path: '/settings/business',
        component: desktopWork(
          'business',
          () => import('@/views/settings/business/BusinessPage.vue'),
        ),
        meta: {
          title: '租户业务配置',
          icon: 'lucide:sliders-horizontal',
          mobileDesktopSuggested: true,
        },
      },
    ],
  },
];
