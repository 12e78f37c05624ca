/*
 * Turns the state of the operations page into what its choosers and its heading show. All of it is
 * computed from the workspace and the pool selection, so it follows their changes and holds no
 * state of its own.
 */
import { computed } from 'vue';

import { lookupCrmEnum } from '@/shared/crm-enum';
import { formatSalesDateTime } from '@/shared/shanghai-time';

import type { OperationsPage } from './use-operations-page';

/** What the page offers to work on, and what it works on. */
export function useOperationChoices({ poolCustomerId, poolEntry, workspace }: OperationsPage) {
  const { chosenId, customers, listed, opened, pool } = workspace;

  // Undefined keeps lists that were not read yet apart from empty ones, which count 0.
  const countOf = (entries: readonly unknown[]) => (listed.value ? entries.length : undefined);
  const lists = computed(() => [
    { count: countOf(customers.value), key: 'customers', title: '选择客户' },
    {
      count: countOf(pool.value),
      key: 'pool',
      switchLabel: '切换公海客户',
      title: '可领取公海客户',
    },
  ]);

  const customerItems = computed(() =>
    customers.value.map(({ id, name, status }) => ({
      hint: status === 'ACTIVE' ? '合作中' : '已停用',
      id,
      name,
    })),
  );
  const poolItems = computed(() =>
    pool.value.map(({ customerId, customerName, enteredAt }) => ({
      hint: formatSalesDateTime(enteredAt),
      id: customerId,
      name: customerName,
    })),
  );
  const context = computed(() => {
    // An opened customer goes before a pool entry; with neither there is no context.
    if (opened.value) {
      const { name, status } = opened.value.customer;
      return { label: '当前客户', name, status: lookupCrmEnum('customerStatus', status) };
    }
    if (!poolEntry.value) return undefined;
    // Later keys win: the other fields of the ACTIVE entry stay, while its label and description
    // are replaced.
    const status = {
      ...lookupCrmEnum('customerStatus', 'ACTIVE'),
      description: '',
      label: '可领取',
    };
    return { label: '当前公海客户', name: poolEntry.value.customerName, status };
  });
  const chosen = computed(() => chosenId.value || poolCustomerId.value);

  const chosenIn = computed(() => (poolCustomerId.value ? 'pool' : 'customers'));

  return { chosen, chosenIn, context, customerItems, lists, poolItems };
}
