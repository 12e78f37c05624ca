/*
 * Describes the contacts page to useSubrecordSurface: the fields, how a customer is chosen, how
 * given values reach the form and how a contact is created. Everything works on the form and
 * functions of the page's own drawer, so no second copy of the values exists here.
 */
import type { AgentFieldMeta } from '@/records/page-bridge';
import { useSubrecordSurface } from '@/records/sales/subrecords';

import type { ContactsPage } from './use-contacts-page';

const FIELDS: readonly AgentFieldMeta[] = [
  { key: 'customerId', label: '所属客户', required: true, type: 'entity_ref' },
  { key: 'name', label: '联系人姓名', required: true, type: 'text' },
  { key: 'businessRole', label: '业务角色', type: 'text' },
  { key: 'primary', label: '建立为主联系人', type: 'boolean' },
];

export function useContactsSurface({ drawer, list, work }: ContactsPage) {
  const { create, fault, form, mode } = drawer;

  return useSubrecordSurface({
    chooseCustomer: (customerId) => (form.customerId = customerId),
    create: async () => {
      const { displayName, id } = await create();
      return { id, name: displayName };
    },
    drawer,
    fault: () => fault.value,
    fields: FIELDS,
    fill,
    filter: 'primary',
    kind: 'contacts',
    list,
    noun: '联系人',
    work,
  });

  // Takes only values of the right type and returns the keys it took. A role of 120 characters is
  // cut to 100, and primary counts only while a contact is being created.
  function fill({ businessRole, primary }: Record<string, unknown>): string[] {
    const taken: Partial<typeof form> = {
      ...(typeof businessRole === 'string' && { businessRole: businessRole.slice(0, 100) }),
      ...(typeof primary === 'boolean' && mode.value === 'create' && { primary }),
    };
    Object.assign(form, taken);
    return Object.keys(taken);
  }
}
