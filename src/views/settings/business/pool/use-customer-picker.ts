/*
 * Searches customers by keyword through the pool preview and hands the chosen row to the caller.
 * The search goes through the policy state's own run and does nothing while the policy is not
 * usable.
 */
import { ref, shallowRef } from 'vue';

import { previewCustomerPoolApi } from '@/api/configuration/pool-policy';
import type { PoolPreviewPage, PoolPreviewRow } from '@/api/configuration/pool-policy';

import type { PoolPolicyState } from './use-pool-policy';

export type CustomerPicker = ReturnType<typeof useCustomerPicker>;

/** Finds a customer to exempt among those that the user may see. */
export function useCustomerPicker(options: {
  onPick: (customerId: string, name: string) => void;
  policy: () => PoolPolicyState;
}) {
  const open = ref(false);
  const keyword = ref('');
  const page = shallowRef<PoolPreviewPage>();

  return { keyword, open, page, pick, search };

  async function search(at = 1, size = 20) {
    const { run, usable } = options.policy();
    if (!usable.value) return;
    await run(async (isCurrent) => {
      const answer = await previewCustomerPoolApi(keyword.value.trim(), at, size);
      // An outdated answer neither replaces the page nor opens the list.
      if (!isCurrent()) return;
      page.value = answer;
      open.value = true;
    });
  }

  function pick({ customerId, customerName }: PoolPreviewRow) {
    // A row without both id and name as strings is ignored, and the list stays open.
    if (typeof customerId !== 'string' || typeof customerName !== 'string') return;
    options.onPick(customerId, customerName);
    open.value = false;
  }
}
