import type { ContactRecordQuery } from '@/api/sales/contact-records';
import type { ContactStatus } from '@/api/sales/contacts';
import { dataScopeChips, dataScopeQuery, type DataScope } from '@/records/data-scope';
import type { ListChip } from '@/components/mobile/list/query';

export interface ContactListFilters {
  customerId: string;
  /** Only for the chip */
  customerName: string;
  dataScope?: DataScope;
  primary: '' | 'false' | 'true';
  status: '' | ContactStatus;
}

type Chip = ListChip<ContactListFilters>;

const LONGEST_TEXT = 160;

const STATUS_LABELS: Readonly<Record<ContactStatus, string>> = {
  ACTIVE: '正常',
  INACTIVE: '已停用',
};
const PRIMARY_LABELS = { true: '主联系人', false: '非主联系人' } as const;

export const CONTACT_STATUS_OPTIONS = (['ACTIVE', 'INACTIVE'] as const).map((value) => ({
  label: STATUS_LABELS[value],
  value,
}));
export const CONTACT_PRIMARY_OPTIONS = (['true', 'false'] as const).map((value) => ({
  label: PRIMARY_LABELS[value],
  value,
}));

export function contactStatusLabel(status: ContactStatus): string {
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
  const text = keyword.trim().slice(0, LONGEST_TEXT);
  return {
    ...(text && { keyword: text }),
    ...(status && { status }),
    ...(customerId && { customerId }),
    ...(primary && { primary: primary === 'true' }),
    ...dataScopeQuery(dataScope, tiers),
  };
}

export function contactListChips(filters: ContactListFilters, tiers: readonly DataScope[]): Chip[] {
  const { customerId, customerName, primary, status } = filters;
  const customer = customerName.trim() || '指定客户';
  const chips: (Chip | false)[] = [
    customerId !== '' && {
      fullLabel: `所属客户 ${customer}`,
      key: 'customer',
      label: `客户：${customer}`,
      remove: (rest) => ({ ...rest, customerId: '', customerName: '' }),
    },
    status !== '' && {
      fullLabel: `业务状态 ${contactStatusLabel(status)}`,
      key: 'status',
      label: contactStatusLabel(status),
      remove: (rest) => ({ ...rest, status: '' }),
    },
    primary !== '' && {
      fullLabel: PRIMARY_LABELS[primary],
      key: 'primary',
      label: PRIMARY_LABELS[primary],
      remove: (rest) => ({ ...rest, primary: '' }),
    },
    ...dataScopeChips(filters, tiers),
  ];
  return chips.filter((chip) => chip !== false);
}
