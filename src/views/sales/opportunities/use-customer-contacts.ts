import { ref, shallowRef } from 'vue';

import { describeRecordReadFailure } from '@/api/failures/record-failure';
import { listCustomerContactsApi } from '@/api/sales/contacts';
import type { Contact } from '@/api/sales/contacts';
import { createTurns } from '@/shared/late-answers';
import type { PageWork } from '@/records/desktop/use-page-work';

/**
 * The contacts of the customer in the form. Nothing is written while they are unknown: the user
 * could not see whom the opportunity names.
 */
export function useCustomerContacts(options: { customerId: () => string; work: PageWork }) {
  const { customerId, work } = options;
  const turns = createTurns();
  const contacts = shallowRef<readonly Contact[]>([]);
  const loading = ref(false);
  /** They are what the page is locked for. */
  const missing = ref(false);

  return { clear, contacts, load, loading, missing };

  async function load(): Promise<void> {
    const isCurrent = turns.begin();
    const wanted = customerId();
    contacts.value = [];
    loading.value = wanted !== '';
    if (!wanted) return;
    try {
      const answer = await listCustomerContactsApi(wanted);
      if (!isCurrent()) return;
      contacts.value = answer.filter((contact) => contact.customerId === wanted);
      if (missing.value) {
        work.blocked.value = false;
        work.report('');
      }
      missing.value = false;
    } catch (error) {
      if (!isCurrent()) return;
      missing.value ||= !work.blocked.value;
      work.blocked.value = true;
      work.report(describeRecordReadFailure(error));
    } finally {
      if (isCurrent()) loading.value = false;
    }
  }

  function clear() {
    turns.end();
    contacts.value = [];
    loading.value = false;
    missing.value = false;
  }
}
