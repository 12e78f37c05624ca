/*
 * Puts the cockpit page under a parent without a component; the path '/bi/reports' is also spelled
 * out in firstReads, so the two have to change together.
 */
import type { CrmRoute } from '@/framework/types';

import { faces } from '../faces';

export const biRoutes: CrmRoute[] = [
  {
    name: 'Bi',
    path: '/bi',
    meta: { title: '经营分析', icon: 'lucide:chart-no-axes-combined', order: 50 },
    children: [
      {
        name: 'BiReports',
        path: '/bi/reports',
        component: faces(
          () => import('@/views/bi/CockpitPage.vue'),
          () => import('@/views/bi/mobile/BiMobile.vue'),
        ),
        meta: { title: '经营驾驶舱', icon: 'lucide:chart-column', mobileDesktopSuggested: true },
      },
    ],
  },
];
