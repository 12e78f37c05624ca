import { onScopeDispose, ref, watch } from 'vue';

import { CRM_TAKEOVER_CONFIG } from '@/api/request';
import { salesCustomerOptionsApi } from '@/api/sales/contact-records';
import { createTurns } from '@/shared/late-answers';

/** Whether there is a customer to whom the user may add a contact. */
export function useCreateRight(options: { identity: () => string; onKnown: () => void }) {
  const allowed = ref(false);
  const known = ref(false);
  const turns = createTurns();
  onScopeDispose(turns.end);
  watch(options.identity, read, { immediate: true });

  return { allowed, known };

  async function read() {
    const isCurrent = turns.begin();
    known.value = false;
    allowed.value = false;
    let found = false;
    try {
      const customers = await salesCustomerOptionsApi('contacts', CRM_TAKEOVER_CONFIG);
      found = customers.some(({ canCreate }) => canCreate);
    } catch {
      // Without an answer the page offers no new contact.
    }
    if (!isCurrent()) return;
    allowed.value = found;
    known.value = true;
    options.onKnown();
  }
}
