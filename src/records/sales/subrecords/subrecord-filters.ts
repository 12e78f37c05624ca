import type { LocationQuery } from 'vue-router';

import type { DataScope } from '@/framework/types';

import { dataScopeFromListEntry, dataScopeQuery } from '../../data-scope';
import { listEntryOwner, parseSalesListEntry, PIPELINE_STATUS } from '../list-entry';
import { allowedStatusQuery } from '../route-context';

/** Records that belong to a customer and are listed with it. */
export type SubrecordKind = 'contacts' | 'opportunities';

/** The filters as the query panel shows them. */
export interface SubrecordFilters {
  customerId: string;
  dataScope?: DataScope;
  keyword: string;
  ownerUserId: string;
  /** A link asked for open opportunities beside this stage; choosing another ends it. */
  pipeline: string;
  primary: '' | 'false' | 'true';
  status: string;
}

/** What the list is asked for: only what is set. */
export interface SubrecordQuery {
  customerId?: string;
  dataScope?: DataScope;
  keyword?: string;
  ownerUserId?: string;
  pipeline?: true;
  primary?: boolean;
  status?: string;
}

export const emptySubrecordFilters = (): SubrecordFilters => ({
  customerId: '',
  dataScope: undefined,
  keyword: '',
  ownerUserId: '',
  pipeline: '',
  primary: '',
  status: '',
});

export function subrecordQuery(
  filters: SubrecordFilters,
  tiers: readonly DataScope[],
): SubrecordQuery {
  const { customerId, dataScope, keyword, ownerUserId, pipeline, primary, status } = filters;
  return {
    ...(customerId && { customerId }),
    ...(keyword && { keyword }),
    ...(ownerUserId && { ownerUserId }),
    ...((status === PIPELINE_STATUS || (pipeline && status === pipeline)) && {
      pipeline: true as const,
    }),
    ...(primary && { primary: primary === 'true' }),
    ...(status && status !== PIPELINE_STATUS && { status }),
    ...dataScopeQuery(dataScope, tiers),
  };
}

/** The filters that the address asks for. */
export function subrecordFiltersOf(
  query: LocationQuery,
  { kind, selfId, statuses }: { kind: SubrecordKind; selfId: string; statuses: readonly string[] },
): SubrecordFilters {
  const entry = parseSalesListEntry(query, []);
  const status = allowedStatusQuery(query, statuses);
  const pipeline =
    kind === 'opportunities' && (query.pipeline === 'true' || query.status === PIPELINE_STATUS);
  return {
    ...emptySubrecordFilters(),
    customerId: typeof query.customerId === 'string' ? query.customerId : '',
    dataScope: dataScopeFromListEntry(entry),
    ownerUserId: listEntryOwner(entry, selfId),
    pipeline: pipeline ? status : '',
    status: status || (pipeline ? PIPELINE_STATUS : ''),
  };
}
