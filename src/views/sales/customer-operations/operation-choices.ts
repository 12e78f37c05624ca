import { computed } from 'vue';

import { lookupCrmEnum } from '@/shared/crm-enum';
import { formatSalesDateTime } from '@/shared/shanghai-time';

import type { OperationsPage } from './use-operations-page';

export const OPERATION_LISTS = [
  { key: 'customers', title: '选择客户' },
  { key: 'pool', switchLabel: '切换公海客户', title: '可领取公海客户' },
] as const;

/** What the page offers to work on, and what it works on. */
export function useOperationChoices({ poolCustomerId, poolEntry, workspace }: OperationsPage) {
  const { chosenId, customers, opened, pool } = workspace;

  const customerItems = computed(() =>
    customers.value.map(({ id, name, status }) => ({
      badge: '客户',
      hint: status === 'ACTIVE' ? '合作中' : '已停用',
      id,
      name,
    })),
  );
  const poolItems = computed(() =>
    pool.value.map(({ customerId, customerName, enteredAt }) => ({
      badge: '公海',
      hint: formatSalesDateTime(enteredAt),
      id: customerId,
      name: customerName,
    })),
  );
  const context = computed(() => {
    if (opened.value) {
      const { name, status } = opened.value.customer;
      return { label: '当前客户', name, status: lookupCrmEnum('customerStatus', status) };
    }
    if (!poolEntry.value) return undefined;
    const status = {
      ...lookupCrmEnum('customerStatus', 'ACTIVE'),
      description: '',
      label: '可领取',
    };
    return { label: '当前公海客户', name: poolEntry.value.customerName, status };
  });
  const chosen = computed(() => chosenId.value || poolCustomerId.value);

  return { chosen, context, customerItems, poolItems };
}
