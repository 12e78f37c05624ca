import { computed } from 'vue';

import { hasMenuPermission } from '@/framework/access/menu-permission';
import { navigationSnapshot } from '@/framework/access/navigation-grant';

/** What the user may do on the settings page; everyone who opens it may read. */
export function useSettingsRights() {
  const granted = (button: string) =>
    computed(() => hasMenuPermission(navigationSnapshot.value, '/settings/business', button));
  return { mayManage: granted('CRM_CONFIG_MANAGE'), mayPublish: granted('CRM_CONFIG_PUBLISH') };
}
