import { shallowRef } from 'vue';

import { listMarketingRecordsApi } from '@/api/sales/marketing';
import type { CampaignRecord } from '@/api/sales/marketing';
import { allowedDestination } from '@/framework/access/palisk-routes';
import { useAccessStore } from '@/framework/stores';

/** Marketing campaigns that plans can report to; who may not see them is offered none. */
export function useCampaignChoices() {
  const access = useAccessStore();
  const campaigns = shallowRef<readonly CampaignRecord[]>([]);

  return {
    campaigns,
    clear: () => {
      campaigns.value = [];
    },
    read,
  };

  async function read(isCurrent: () => boolean): Promise<void> {
    if (!allowedDestination('/sales/marketing', access.accessRoutes)) return;
    try {
      const { items } = await listMarketingRecordsApi({ page: 1, size: 100 });
      if (isCurrent()) campaigns.value = items ?? [];
    } catch {
      // The client tells it, and those that were there stay.
    }
  }
}
