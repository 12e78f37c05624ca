/*
 * Groups the channel pages, which treat a phone in two ways. Conversations have a phone component
 * of their own, while the account settings go through desktopWork, so a phone gets the explanation
 * page for the key 'channels' and does not import the desktop page.
 */
import type { CrmRoute } from '@/framework/types';

import { desktopWork, faces } from '../faces';

export const channelsRoutes: CrmRoute[] = [
  {
    name: 'Channels',
    path: '/channels',
    meta: { title: '客户沟通', icon: 'lucide:radio', order: 20 },
    children: [
      {
        name: 'ChannelAccounts',
        path: '/channels/accounts',
        component: desktopWork(
          'channels',
          () => import('@/views/channels/accounts/ChannelAccountsPage.vue'),
        ),
        meta: { title: '渠道设置', icon: 'lucide:settings', mobileDesktopSuggested: true },
      },
      {
        name: 'ChannelConversations',
        path: '/channels/conversations',
        component: faces(
          () => import('@/views/channels/conversations/ConversationsPage.vue'),
          () => import('@/views/channels/conversations/mobile/ConversationsMobile.vue'),
        ),
        meta: { title: '渠道沟通台', icon: 'lucide:messages-square' },
      },
    ],
  },
];
