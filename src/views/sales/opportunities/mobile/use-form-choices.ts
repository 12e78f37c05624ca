/*
 * Loads the customers a user can pick for an opportunity and the contacts of the chosen customer,
 * as label and value pairs. Nothing here watches the customer, so readContacts has to be called
 * after it changes.
 */
import { computed } from 'vue';

import { salesCustomerOptionsApi } from '@/api/sales/contact-records';
import { listCustomerContactsApi } from '@/api/sales/contacts';
import { useBlockRead } from '@/records/mobile/detail/use-record-block';

import type { OpportunityForm } from '../opportunity-form';

/** The customers and contacts between which an opportunity form lets its user choose. */
export function useFormChoices({ creating, model }: { creating: boolean; model: OpportunityForm }) {
  const customers = useBlockRead(async (config) => {
    const options = await salesCustomerOptionsApi('opportunities', config);
    return options
      .filter(({ canCreate }) => canCreate)
      .map(({ id, name }) => ({ label: name, value: id }));
  });
  const known = useBlockRead(async (config) => {
    const { customerId } = model;
    const found = customerId ? await listCustomerContactsApi(customerId, config) : [];
    // customerId was fixed before the request, so the filter fits the customer asked for even if
    // the form has moved on.
    return found.filter((contact) => contact.customerId === customerId);
  });

  const contacts = computed(() => {
    const active = (known.data.value ?? []).filter(({ status }) => status === 'ACTIVE');
    const chosen = model.primaryContactId;
    // Until the contacts are loaded nothing counts as lost, or a valid choice would be labelled as
    // stopped.
    const lost = chosen && known.data.value && !active.some(({ id }) => id === chosen);
    return [
      { label: '暂不关联联系人', value: '' },
      ...active.map(({ displayName, id }) => ({ label: displayName, value: id })),
      ...(lost ? [{ label: '原关联联系人（已停用或当前不可见）', value: chosen }] : []),
    ];
  });

  return { contacts, customers, isOffered, loadCustomers, readContacts };

  function isOffered(customerId: string): boolean {
    // An existing opportunity keeps its customer even if the user could not create one there.
    return !creating || (customers.data.value ?? []).some(({ value }) => value === customerId);
  }

  async function loadCustomers(): Promise<void> {
    await customers.reload();
    // Without loaded data the choice stays, since a failed read says nothing about it.
    if (customers.data.value && !isOffered(model.customerId)) model.customerId = '';
  }

  function readContacts(): Promise<void> {
    known.clear();
    return known.reload();
  }
}
