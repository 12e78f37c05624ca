import { ref, shallowRef } from 'vue';

import { listMarketingRecordsApi } from '@/api/sales/marketing';
import type { CampaignRecord } from '@/api/sales/marketing';
import { CRM_TAKEOVER_CONFIG } from '@/api/request';
import { allowedDestination } from '@/framework/access/palisk-routes';
import { useAccessStore } from '@/framework/stores';

/** Marketing campaigns that plans can report to; who may not see them is offered none. */
export function useCampaignChoices() {
  const access = useAccessStore();
  const campaigns = shallowRef<readonly CampaignRecord[]>([]);
  /** There are more than are offered. */
  const cut = ref(false);
  const failed = ref(false);

  return {
    campaigns,
    clear: () => {
      campaigns.value = [];
      cut.value = false;
    },
    cut,
    failed,
    read,
  };

  async function read(isCurrent: () => boolean): Promise<void> {
    if (!allowedDestination('/sales/marketing', access.accessRoutes)) return;
    try {
      const query = { page: 1, size: 100 };
      const { items, total } = await listMarketingRecordsApi(query, CRM_TAKEOVER_CONFIG);
      if (!isCurrent()) return;
      campaigns.value = items ?? [];
      cut.value = total > campaigns.value.length;
      failed.value = false;
    } catch {
      // Those that were there stay; told where one is chosen.
      if (isCurrent()) failed.value = true;
    }
  }
}
