import type { LocationQuery } from 'vue-router';

import type { DataScope } from '@/framework/types';

import { dataScopeFromListEntry, dataScopeQuery } from '../../data-scope';
import { listEntryOwner, parseSalesListEntry, PIPELINE_STATUS } from '../list-entry';
import { allowedStatusQuery } from '../route-context';

/** The records that are listed with their customer, edited in a drawer and have actions of their own. */
export type ManagedKind = 'contacts' | 'opportunities';

/** The filters as the query panel shows them. */
interface ManagedFilters {
  customerId: string;
  dataScope?: DataScope;
  keyword: string;
  ownerUserId: string;
  /** A link asked for open opportunities, beside a stage; choosing a status ends it. */
  pipeline: boolean;
  primary: '' | 'false' | 'true';
  status: string;
}

/** What the list is asked for: only what is set. */
export interface ManagedQuery {
  customerId?: string;
  dataScope?: DataScope;
  keyword?: string;
  ownerUserId?: string;
  pipeline?: true;
  primary?: boolean;
  status?: string;
}

export const emptyManagedFilters = (): ManagedFilters => ({
  customerId: '',
  dataScope: undefined,
  keyword: '',
  ownerUserId: '',
  pipeline: false,
  primary: '',
  status: '',
});

export function managedQuery(filters: ManagedFilters, tiers: readonly DataScope[]): ManagedQuery {
  const { customerId, dataScope, keyword, ownerUserId, pipeline, primary, status } = filters;
  return {
    ...(customerId && { customerId }),
    ...(keyword && { keyword }),
    ...(ownerUserId && { ownerUserId }),
    ...((pipeline || status === PIPELINE_STATUS) && { pipeline: true as const }),
    ...(primary && { primary: primary === 'true' }),
    ...(status && status !== PIPELINE_STATUS && { status }),
    ...dataScopeQuery(dataScope, tiers),
  };
}

/** The filters that the address asks for. */
export function managedFiltersOf(
  query: LocationQuery,
  { kind, selfId, statuses }: { kind: ManagedKind; selfId: string; statuses: readonly string[] },
): ManagedFilters {
  const entry = parseSalesListEntry(query, []);
  const status = allowedStatusQuery(query, statuses);
  const pipeline =
    kind === 'opportunities' && (query.pipeline === 'true' || query.status === PIPELINE_STATUS);
  return {
    ...emptyManagedFilters(),
    customerId: typeof query.customerId === 'string' ? query.customerId : '',
    dataScope: dataScopeFromListEntry(entry),
    ownerUserId: listEntryOwner(entry, selfId),
    pipeline: pipeline && status !== '',
    status: status || (pipeline ? PIPELINE_STATUS : ''),
  };
}
