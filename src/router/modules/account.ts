/*
 * Offers the settings page as a top-level route without a parent; the layout decides which
 * component its loader fetches.
 */
import type { CrmRoute } from '@/framework/types';

import { faces } from '../faces';

export const accountRoutes: CrmRoute[] = [
  {
    name: 'Profile',
    path: '/profile',
    component: faces(
      () => import('@/views/_core/profile/index.vue'),
      () => import('@/views/_core/profile/mobile/ProfileRedirect.vue'),
    ),
    meta: { title: '我的设置', icon: 'lucide:user', hideInMenu: true, selfService: true },
  },
];
