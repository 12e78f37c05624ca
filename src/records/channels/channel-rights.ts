import type { ChannelBinding } from '@/api/channels/channel-management';
import { hasMenuPermission } from '@/framework/access/menu-permission';
import { navigationSnapshot } from '@/framework/access/navigation-grant';
import { useUserStore } from '@/framework/stores';

import { hasAdminRole } from '@/framework/access/admin-role';

type Managed = Pick<ChannelBinding, 'managerIds'>;

/** The button of the conversation desk counts on every page of the channels. */
export const canManageChannels = (): boolean =>
  hasMenuPermission(navigationSnapshot.value, '/channels/conversations', 'CRM_CHANNEL_MANAGE');

export function canManageBinding({ managerIds }: Managed): boolean {
  const { roles, userId = '' } = useUserStore().userInfo ?? {};
  return canManageChannels() && (hasAdminRole(roles) || managerIds.includes(userId));
}

/** What an application receives is set up only by whoever is listed, administrator or not. */
export const canManageReception = (binding: Managed): boolean =>
  canManageBinding(binding) && binding.managerIds.includes(useUserStore().userInfo?.userId ?? '');
