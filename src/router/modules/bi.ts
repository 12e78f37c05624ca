import type { CrmRoute } from '@/framework/types';

import { placeholder } from '../faces';

export const biRoutes: CrmRoute[] = [
  {
    name: 'Bi',
    path: '/bi',
    meta: { title: '经营分析', icon: 'lucide:chart-no-axes-combined', order: 50 },
    children: [
      {
        name: 'BiReports',
        path: '/bi/reports',
        component: placeholder,
        meta: { title: '经营驾驶舱', icon: 'lucide:chart-column', mobileDesktopSuggested: true },
      },
    ],
  },
];
