/*
 * Defines the conditions of the mobile customer list and translates them in two directions. A
 * tapped overview figure becomes filters through customerFiltersFromListEntry, and filters with a
 * keyword become the request through customerListQuery. CUSTOMER_CONDITIONS describes the same
 * filters to the shared list.
 */
import type {
  CustomerListScope,
  CustomerRecordQuery,
  CustomerStatus,
} from '@/api/sales/customer-records';
import { crmEnumOptions } from '@/shared/crm-enum';
import { dataScopeQuery, narrowedDataScope, type DataScope } from '@/records/data-scope';
import type { SalesListEntry } from '@/records/sales';
import { ownerCondition, type ListCondition } from '@/records/mobile/list/list-conditions';

export interface CustomerListFilters {
  /**
   * May stay set while scope is POOL; query and conditions both pass over it then.
   */
  dataScope?: DataScope;
  owner: '' | 'SELF';
  scope: CustomerListScope;
  status: '' | CustomerStatus;
}

export const CUSTOMER_STATUS_OPTIONS = crmEnumOptions('customerStatus') as readonly {
  label: string;
  value: CustomerStatus;
}[];
export const defaultCustomerListFilters = (): CustomerListFilters => ({
  owner: '',
  scope: 'ACCESSIBLE',
  status: '',
});

export function customerListQuery(
  { dataScope, owner, scope, status }: CustomerListFilters,
  keyword: string,
  { selfId, tiers }: { selfId: string; tiers: readonly DataScope[] },
): CustomerRecordQuery {
  // Trimming comes first, so a keyword of spaces is empty and drops out of the query.
  const text = keyword.trim().slice(0, 160);
  // Spreading an empty text, false or undefined adds no key, so unset conditions are absent from
  // the query.
  return {
    scope,
    ...(text && { keyword: text }),
    ...(status && { status }),
    ...(owner === 'SELF' && selfId && { ownerUserId: selfId }),
    ...(scope !== 'POOL' && dataScopeQuery(dataScope, tiers)),
  };
}

/** The pool knows no data scope. */
export const CUSTOMER_CONDITIONS: readonly ListCondition<CustomerListFilters>[] = [
  { key: 'status', label: '业务状态', options: CUSTOMER_STATUS_OPTIONS },
  {
    key: 'scope',
    label: '客户范围',
    none: 'ACCESSIBLE',
    options: [
      { label: '可访问客户', value: 'ACCESSIBLE' },
      { label: '可领取公海', value: 'POOL' },
    ],
    prefix: '范围',
  },
  { key: 'dataScope', when: ({ scope }) => scope !== 'POOL' },
  ownerCondition,
];

/** The conditions of a tapped figure of the overview, or nothing when it sets none. */
export function customerFiltersFromListEntry(
  { ownerSelf, scope, status }: SalesListEntry,
  tiers: readonly DataScope[],
): CustomerListFilters | undefined {
  // Undefined differs from the defaults: an entry with just a metric sets nothing, while one with
  // a scope gives a full set of filters even if that scope narrows nothing.
  if (!ownerSelf && !scope && !status) return undefined;
  const dataScope = narrowedDataScope(scope, tiers);
  // The entry's scope goes into dataScope, so the list scope is fixed to ACCESSIBLE. A status that
  // is not among the options becomes the empty one.
  return {
    ...(dataScope && { dataScope }),
    owner: ownerSelf ? 'SELF' : '',
    scope: 'ACCESSIBLE',
    status: CUSTOMER_STATUS_OPTIONS.find(({ value }) => value === status)?.value ?? '',
  };
}
