import type {
  CustomerListScope,
  CustomerRecordQuery,
  CustomerStatus,
} from '@/api/sales/customer-records';
import { crmEnumOptions, lookupCrmEnum } from '@/shared/crm-enum';
import {
  dataScopeChips,
  dataScopeQuery,
  narrowedDataScope,
  type DataScope,
} from '@/records/data-scope';
import type { ListChip } from '@/components/mobile/list/query';
import type { SalesListEntry } from '@/records/sales';

export interface CustomerListFilters {
  dataScope?: DataScope;
  owner: '' | 'SELF';
  scope: CustomerListScope;
  status: '' | CustomerStatus;
}

export const CUSTOMER_STATUS_OPTIONS = crmEnumOptions('customerStatus') as readonly {
  label: string;
  value: CustomerStatus;
}[];
export const CUSTOMER_SCOPE_OPTIONS: readonly { label: string; value: CustomerListScope }[] =
  Object.freeze([
    { label: '可访问客户', value: 'ACCESSIBLE' },
    { label: '可领取公海', value: 'POOL' },
  ]);

export const defaultCustomerListFilters = (): CustomerListFilters => ({
  owner: '',
  scope: 'ACCESSIBLE',
  status: '',
});

/** The pool knows no data scope. */
export function customerListQuery(
  { dataScope, owner, scope, status }: CustomerListFilters,
  keyword: string,
  { selfId, tiers }: { selfId: string; tiers: readonly DataScope[] },
): CustomerRecordQuery {
  const text = keyword.trim().slice(0, 160);
  return {
    scope,
    ...(text && { keyword: text }),
    ...(status && { status }),
    ...(owner === 'SELF' && selfId && { ownerUserId: selfId }),
    ...(scope !== 'POOL' && dataScopeQuery(dataScope, tiers)),
  };
}

export function customerListChips(
  filters: CustomerListFilters,
  tiers: readonly DataScope[],
): ListChip<CustomerListFilters>[] {
  const { owner, scope, status } = filters;
  const label = lookupCrmEnum('customerStatus', status).label;
  const chips: (false | ListChip<CustomerListFilters>)[] = [
    status !== '' && {
      fullLabel: `业务状态 ${label}`,
      key: 'status',
      label,
      remove: (rest) => ({ ...rest, status: '' }),
    },
    scope === 'POOL' && {
      fullLabel: '客户范围 可领取公海',
      key: 'scope',
      label: '范围：可领取公海',
      remove: (rest) => ({ ...rest, scope: 'ACCESSIBLE' }),
    },
    owner === 'SELF' && {
      fullLabel: '负责人 本人',
      key: 'owner',
      label: '负责人：本人',
      remove: (rest) => ({ ...rest, owner: '' }),
    },
    ...(scope === 'POOL' ? [] : dataScopeChips(filters, tiers)),
  ];
  return chips.filter((chip) => chip !== false);
}

/** The conditions of a tapped figure of the overview, or nothing when it sets none. */
export function customerFiltersFromListEntry(
  { ownerSelf, scope, status }: SalesListEntry,
  tiers: readonly DataScope[],
): CustomerListFilters | undefined {
  if (!ownerSelf && !scope && !status) return undefined;
  const dataScope = narrowedDataScope(scope, tiers);
  return {
    ...(dataScope && { dataScope }),
    owner: ownerSelf ? 'SELF' : '',
    scope: 'ACCESSIBLE',
    status: CUSTOMER_STATUS_OPTIONS.find(({ value }) => value === status)?.value ?? '',
  };
}
