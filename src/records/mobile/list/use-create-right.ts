import { onScopeDispose, ref, watch } from 'vue';

import { salesCustomerOptionsApi } from '@/api/sales/contact-records';
import { onReturn } from '@/framework/kept-page';
import { createTurns } from '@/shared/late-answers';

/**
 * Whether there is a customer to whom the user may add such a record: read with every read of the
 * list, as the first customer may have come since.
 */
export function useCreateRight(
  kind: Parameters<typeof salesCustomerOptionsApi>[0],
  list: { loader: { state: Readonly<{ status: string }> } },
) {
  const allowed = ref(false);
  const known = ref(false);
  const turns = createTurns();
  onScopeDispose(turns.end);
  watch(
    () => list.loader.state.status,
    (status) => status === 'loading' && read(),
    { immediate: true },
  );
  onReturn(() => allowed.value || read());

  return { allowed, known };

  async function read() {
    const isCurrent = turns.begin();
    try {
      const customers = await salesCustomerOptionsApi(kind);
      if (isCurrent()) allowed.value = customers.some(({ canCreate }) => canCreate);
    } catch {
      // Without an answer the page offers what it offered before.
    }
    if (isCurrent()) known.value = true;
  }
}
