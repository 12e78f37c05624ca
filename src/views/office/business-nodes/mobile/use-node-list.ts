/*
 * Feeds a paged mobile list from a single answer. The first batch requests the nodes and checks
 * whose they are; later batches, like the totals, are cut from the kept copy without another
 * request.
 */
import { ref } from 'vue';

import { listSalesCalendarNodesApi } from '@/api/sales/calendar-nodes';
import type { BusinessNode, BusinessNodeType } from '@/api/sales/calendar-nodes';
import { useMobileList } from '@/components/mobile/list';
import { useIdentityKey } from '@/framework/auth/identity-key';
import { useUserStore } from '@/framework/stores';
import { REMINDER_ITEM_TYPE_LABELS } from '@/shared/reminder-items';

import { isOwnNodeList } from '../business-node-texts';

interface NodeFilters {
  type?: BusinessNodeType;
}

/** All nodes come at once and are filtered and dealt out here. */
export function useNodeList(horizonDays: () => number) {
  const user = useUserStore();
  const identity = useIdentityKey();
  const truncated = ref(false);
  // Shared by the batches of one list: batch 1 fills it, and later ones would find it empty
  // without that.
  let kept: readonly BusinessNode[] = [];

  const list = useMobileList<BusinessNode, NodeFilters>({
    chips: ({ type }) =>
      type ? [{ key: 'type', label: REMINDER_ITEM_TYPE_LABELS[type], remove: () => ({}) }] : [],
    count: ({ type }) => (type ? 1 : 0),
    defaults: () => ({}),
    async fetch({ batch, filters, onRetry, pageSize, signal }) {
      if (batch === 1) {
        const config = { crmOnRetry: onRetry, signal };
        const answer = await listSalesCalendarNodesApi(horizonDays(), config);
        // Checked before anything is stored, so a refused answer leaves the kept nodes and
        // `truncated` as they were.
        if (!isOwnNodeList(answer, String(user.userInfo?.userId))) throw new Error('返回范围异常');
        kept = answer.items;
        truncated.value = answer.truncated;
      }
      // With 45 matches and a page size of 20, batch 2 holds entries 20 to 39 and 45 > 40
      // announces more; batch 3 holds the last five, and 45 > 60 is false.
      const found = kept.filter(({ source }) => !filters.type || source.type === filters.type);
      return {
        hasMore: found.length > batch * pageSize,
        items: found.slice((batch - 1) * pageSize, batch * pageSize),
        total: found.length,
      };
    },
    itemKey: ({ source }) => source.key,
    memory: { identity: () => identity.value, key: 'OfficeBusinessNodes' },
  });

  return { list, truncated };
}
