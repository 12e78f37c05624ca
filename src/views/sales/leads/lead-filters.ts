/*
 * Holds the filters of the lead list and carries them from a link to a request. `filtersOfEntry`
 * lays what the link asks for over the empty filters, and `searchQuery` turns filters into the
 * parameters of the query.
 */
import type { LeadRecordQuery, LeadSource, LeadStatus } from '@/api/sales/leads';
import { dataScopeFromListEntry, dataScopeQuery } from '@/records/data-scope';
import type { DataScope } from '@/records/data-scope';
import { listEntryOwner } from '@/records/sales';
import type { SalesListEntry } from '@/records/sales';

export type LeadLifecycle = 'ACTIVE' | 'DELETED' | 'DISABLED' | 'ENABLED';

/** The filters as the query panel shows them. */
export interface LeadFilters {
  dataScope?: DataScope;
  /** First and last day of creation, `YYYY-MM-DD` */
  from: string;
  keyword: string;
  lifecycle: LeadLifecycle;
  ownerUserId: string;
  sourceType: '' | LeadSource;
  status: '' | LeadStatus;
  to: string;
}

export const LEAD_STATUSES: readonly LeadStatus[] = [
  'CONVERTED',
  'DISQUALIFIED',
  'NEW',
  'QUALIFIED',
];

export const emptyFilters = (): LeadFilters => ({
  dataScope: undefined,
  from: '',
  keyword: '',
  lifecycle: 'ACTIVE',
  ownerUserId: '',
  sourceType: '',
  status: '',
  to: '',
});

/** The filters that a link to the page asks for. */
export function filtersOfEntry(entry: SalesListEntry, selfId: string): LeadFilters {
  // The order matters: the later entries override the empty filters. A status outside
  // `LEAD_STATUSES` becomes the empty text.
  return {
    ...emptyFilters(),
    dataScope: dataScopeFromListEntry(entry),
    ownerUserId: listEntryOwner(entry, selfId),
    status: LEAD_STATUSES.find((known) => known === entry.status) ?? '',
    ...entry.created,
  };
}

export function searchQuery(
  { dataScope, from, keyword, lifecycle, ownerUserId, sourceType, status, to }: LeadFilters,
  tiers: readonly DataScope[],
): LeadRecordQuery {
  // `ACTIVE` sends `deleted: false` without `enabled`, so it covers enabled and disabled leads
  // alike. Spreading `false` or an empty text adds no key, which leaves out a day that is not set.
  return {
    deleted: lifecycle === 'DELETED',
    ...(lifecycle === 'ENABLED' && { enabled: true }),
    ...(lifecycle === 'DISABLED' && { enabled: false }),
    ...(from && { from }),
    keyword: keyword.trim(),
    ownerUserId: ownerUserId.trim(),
    sourceType,
    status,
    ...(to && { to }),
    ...dataScopeQuery(dataScope, tiers),
  };
}
