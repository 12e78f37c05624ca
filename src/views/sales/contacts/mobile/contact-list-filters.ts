/*
 * Defines the filters of the mobile contact list, their defaults and labels, and how they become a
 * request. An empty string stands for a filter that is not set, and contactListQuery leaves such
 * filters out, while CONTACT_CONDITIONS describes the same filters for the user to choose and
 * remove.
 */
import type { ContactRecordQuery } from '@/api/sales/contact-records';
import type { ContactStatus } from '@/api/sales/contacts';
import { dataScopeQuery, type DataScope } from '@/records/data-scope';
import { customerCondition, type ListCondition } from '@/records/mobile/list/list-conditions';

export interface ContactListFilters {
  customerId: string;
  /** Only for the chip */
  customerName: string;
  dataScope?: DataScope;
  /**
   * Kept as text so that not set and false stay distinct; the query turns it into a boolean.
   */
  primary: '' | 'false' | 'true';
  status: '' | ContactStatus;
}

const LONGEST_TEXT = 160;

const STATUS_LABELS: Readonly<Record<ContactStatus, string>> = {
  ACTIVE: '正常',
  INACTIVE: '已停用',
};

export function contactStatusLabel(status: ContactStatus): string {
  // A value other than ACTIVE reads as deactivated, so the label is never undefined.
  return STATUS_LABELS[status === 'ACTIVE' ? 'ACTIVE' : 'INACTIVE'];
}

export const defaultContactListFilters = (): ContactListFilters => ({
  customerId: '',
  customerName: '',
  primary: '',
  status: '',
});

/** The contacts of one customer, as other pages ask for them by the address. */
export function customerContactFilters(customerId: string, name: string): ContactListFilters {
  const customerName = name.slice(0, LONGEST_TEXT);
  return { ...defaultContactListFilters(), customerId, customerName };
}

export function contactListQuery(
  { customerId, dataScope, primary, status }: ContactListFilters,
  keyword: string,
  tiers: readonly DataScope[],
): ContactRecordQuery {
  // Trimmed before the cut, so spaces at the front do not use up the 160 characters.
  const text = keyword.trim().slice(0, LONGEST_TEXT);
  // Spreading an empty string adds no key, so unset filters are absent. The text false is not
  // empty and therefore still yields primary: false.
  return {
    ...(text && { keyword: text }),
    ...(status && { status }),
    ...(customerId && { customerId }),
    ...(primary && { primary: primary === 'true' }),
    ...dataScopeQuery(dataScope, tiers),
  };
}

export const CONTACT_CONDITIONS: readonly ListCondition<ContactListFilters>[] = [
  customerCondition(),
  {
    key: 'status',
    label: '业务状态',
    options: [
      { label: STATUS_LABELS.ACTIVE, value: 'ACTIVE' },
      { label: STATUS_LABELS.INACTIVE, value: 'INACTIVE' },
    ],
  },
  { key: 'dataScope' },
  {
    key: 'primary',
    label: '主联系人',
    options: [
      { label: '主联系人', value: 'true' },
      { label: '非主联系人', value: 'false' },
    ],
  },
];
