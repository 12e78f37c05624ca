/*
 * Lets the agent fill in and save a new opportunity through the page's own drawer. The general
 * part lies in useSubrecordSurface; what is added here is the list of fields, the choice of a
 * contact and the way values enter the form. Both select and fill write to the same form that the
 * user sees.
 */
import type { AgentFieldMeta } from '@/records/page-bridge';
import { useSubrecordSurface } from '@/records/sales/subrecords';
import { chooseCandidate } from '@/records/page-bridge';

import type { OpportunitiesPage } from './use-opportunities-page';

const FIELDS: readonly AgentFieldMeta[] = [
  { key: 'customerId', label: '所属客户', required: true, type: 'entity_ref' },
  { key: 'name', label: '商机名称', required: true, type: 'text' },
  { key: 'expectedAmount', label: '预计金额', required: true, type: 'money' },
  { key: 'currency', label: '币种', required: true, type: 'text' },
  { key: 'expectedCloseDate', label: '预计成交日期', required: true, type: 'date' },
];

export function useOpportunitiesSurface({ drawer, list, work }: OpportunitiesPage) {
  const { chooseCustomer, contacts, create, fault, form } = drawer;

  return useSubrecordSurface({
    chooseCustomer,
    create,
    drawer,
    fault: () => fault.value,
    fields: FIELDS,
    fill,
    filter: 'ownerUserId',
    kind: 'opportunities',
    list,
    noun: '商机',
    // Undefined leaves other fields to the caller. Only active contacts of the customer in the
    // form can be chosen, and the form stays as it is unless the choice is clear.
    select(field, keyword, targetId) {
      if (field !== 'primaryContactId') return undefined;
      const active = contacts.contacts.value
        .filter(({ status }) => status === 'ACTIVE')
        .map(({ displayName, id }) => ({ id, label: displayName }));
      const missingText = '未找到关联联系人：';
      const selection = chooseCandidate(active, keyword, { missingText, targetId });
      if (selection.selected) form.primaryContactId = selection.selected.id;
      return selection;
    },
    work,
  });

  function fill(values: Record<string, unknown>): string[] {
    const { currency, expectedAmount: amount, expectedCloseDate, primaryContactId } = values;
    // A value of the wrong type is left out, so its key is missing from the answer too. For
    // example 48000 becomes the text 48000, " usd " becomes USD, and a blank currency leaves the
    // present one alone.
    const taken: Partial<typeof form> = {
      ...((typeof amount === 'string' || typeof amount === 'number') && {
        expectedAmount: String(amount).slice(0, 20),
      }),
      ...(typeof currency === 'string' &&
        currency.trim() && { currency: currency.trim().toUpperCase().slice(0, 3) }),
      ...(typeof expectedCloseDate === 'string' && {
        expectedCloseDate: expectedCloseDate.slice(0, 10),
      }),
      ...(typeof primaryContactId === 'string' && { primaryContactId }),
    };
    Object.assign(form, taken);
    return Object.keys(taken);
  }
}
