import { onScopeDispose, ref, watch } from 'vue';

import { CRM_TAKEOVER_CONFIG } from '@/api/request';
import { salesCustomerOptionsApi } from '@/api/sales/contact-records';
import { createTurns } from '@/shared/late-answers';
import { useIdentityKey } from '@/shell/mobile-shell';

/** Whether there is a customer to whom the user may add such a record. */
export function useCreateRight(kind: Parameters<typeof salesCustomerOptionsApi>[0]) {
  const allowed = ref(false);
  const known = ref(false);
  const turns = createTurns();
  onScopeDispose(turns.end);
  watch(useIdentityKey(), read, { immediate: true });

  return { allowed, known };

  async function read() {
    const isCurrent = turns.begin();
    known.value = false;
    allowed.value = false;
    let found = false;
    try {
      const customers = await salesCustomerOptionsApi(kind, CRM_TAKEOVER_CONFIG);
      found = customers.some(({ canCreate }) => canCreate);
    } catch {
      // Without an answer the page offers no new record.
    }
    if (!isCurrent()) return;
    allowed.value = found;
    known.value = true;
  }
}
