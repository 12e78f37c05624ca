import type {
  CustomerListScope,
  CustomerRecordQuery,
  CustomerStatus,
} from '@/api/sales/customer-records';
import { dataScopeFromListEntry, dataScopeQuery } from '@/records/data-scope';
import type { DataScope } from '@/records/data-scope';
import { listEntryOwner } from '@/records/sales';
import type { SalesListEntry } from '@/records/sales';

/** The filters as the query panel shows them. */
export interface CustomerFilters {
  dataScope?: DataScope;
  keyword: string;
  ownerUserId: string;
  scope: CustomerListScope;
  status: '' | CustomerStatus;
}

export const CUSTOMER_STATUSES: readonly CustomerStatus[] = ['ACTIVE', 'INACTIVE'];

export const emptyFilters = (): CustomerFilters => ({
  dataScope: undefined,
  keyword: '',
  ownerUserId: '',
  scope: 'ACCESSIBLE',
  status: '',
});

/** The query of a search; the pool knows no data scope. */
export function searchQuery(
  { dataScope, keyword, ownerUserId, scope, status }: CustomerFilters,
  tiers: readonly DataScope[],
): CustomerRecordQuery {
  return {
    keyword,
    ownerUserId,
    scope,
    status,
    ...(scope === 'POOL' ? {} : dataScopeQuery(dataScope, tiers)),
  };
}

/** The filters that a figure of the overview asks for, or nothing when it asks for none. */
export function filtersOfEntry(entry: SalesListEntry, selfId: string): CustomerFilters | undefined {
  const ownerUserId = listEntryOwner(entry, selfId);
  const dataScope = dataScopeFromListEntry(entry);
  const status = CUSTOMER_STATUSES.find((known) => known === entry.status) ?? '';
  if (!status && !ownerUserId && !dataScope) return undefined;
  return { ...emptyFilters(), dataScope, ownerUserId, status };
}
