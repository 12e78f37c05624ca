/*
 * Places the overview page under the dashboard parent. The child's path starts with a slash, so
 * vue-router takes it as it stands: the address is '/overview', not '/dashboard/overview'.
 */
import type { CrmRoute } from '@/framework/types';

import { faces } from '../faces';

export const dashboardRoutes: CrmRoute[] = [
  {
    name: 'Dashboard',
    path: '/dashboard',
    meta: { title: '经营总览', icon: 'lucide:layout-dashboard', order: -1 },
    children: [
      {
        name: 'Overview',
        path: '/overview',
        component: faces(
          () => import('@/views/dashboard/workspace/OverviewPage.vue'),
          () => import('@/views/dashboard/workspace/mobile/OverviewMobile.vue'),
        ),
        meta: { title: '今日经营', icon: 'lucide:area-chart', affixTab: true },
      },
    ],
  },
];
