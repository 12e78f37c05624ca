/*
 * Holds the filters of the mobile lead list, describes them for the filter panel and translates
 * them into a service query. `leadFiltersFromListEntry` goes the other way round, from a tapped
 * figure to filters, starting from the same defaults as the list.
 */
import type { LeadRecordQuery, LeadSource, LeadStatus } from '@/api/sales/leads';
import {
  dataScopeFromListEntry,
  dataScopeQuery,
  narrowedDataScope,
  type DataScope,
} from '@/records/data-scope';
import type { SalesListEntry } from '@/records/sales';
import { ownerCondition, type ListCondition } from '@/records/mobile/list/list-conditions';
import { crmEnumOptions } from '@/shared/crm-enum';
import { resolveDateRange, type DateRangeValue } from '@/shared/date-range';

import { LEAD_STATUSES, type LeadLifecycle } from '../lead-filters';

export interface LeadListFilters {
  created: DateRangeValue;
  dataScope?: DataScope;
  lifecycle: LeadLifecycle;
  owner: '' | 'SELF';
  sourceType: '' | LeadSource;
  status: '' | LeadStatus;
}

/**
 * A function, so each caller gets its own object and a nested range that it may change.
 */
export const defaultLeadFilters = (): LeadListFilters => ({
  created: { preset: 'all' },
  lifecycle: 'ACTIVE',
  owner: '',
  sourceType: '',
  status: '',
});

/**
 * The neutral value of the lifecycle is `ACTIVE`, the same as in `defaultLeadFilters`; the two
 * must agree or an untouched list would count as filtered.
 */
export const LEAD_CONDITIONS: readonly ListCondition<LeadListFilters>[] = [
  { key: 'status', label: '业务状态', options: crmEnumOptions('leadStatus') },
  { key: 'sourceType', label: '来源', options: crmEnumOptions('leadSource') },
  { key: 'dataScope' },
  ownerCondition,
  { days: '建立', key: 'created', label: '建立日期' },
  {
    hint: '已删除的线索可在保留期内恢复',
    key: 'lifecycle',
    label: '管理状态',
    none: 'ACTIVE',
    options: [
      { label: '未删除', value: 'ACTIVE' },
      { label: '已启用', value: 'ENABLED' },
      { label: '已停用', value: 'DISABLED' },
      { label: '已删除', value: 'DELETED' },
    ],
    prefix: '管理状态',
  },
];

export function leadListQuery(
  { created, dataScope, lifecycle, owner, sourceType, status }: LeadListFilters,
  keyword: string,
  { selfId, tiers, today }: { selfId: string; tiers: readonly DataScope[]; today: string },
): LeadRecordQuery {
  const range = resolveDateRange(created, today);
  // Trimmed before the cut, so surrounding spaces do not use up the 160 characters.
  const text = keyword.trim().slice(0, 160);
  // `ACTIVE` sends only `deleted: false` and so includes enabled and disabled leads. Spreading
  // false or an empty string adds no key, which keeps unset conditions out of the query. The owner
  // condition is also left out when `selfId` is empty.
  return {
    deleted: lifecycle === 'DELETED',
    ...(lifecycle === 'ENABLED' && { enabled: true }),
    ...(lifecycle === 'DISABLED' && { enabled: false }),
    ...(text && { keyword: text }),
    ...(status && { status }),
    ...(sourceType && { sourceType }),
    ...(owner === 'SELF' && selfId && { ownerUserId: selfId }),
    ...(range && { from: range.start, to: range.end }),
    ...dataScopeQuery(dataScope, tiers),
  };
}

/** The conditions of a tapped figure of the overview, or nothing when it sets none. */
export function leadFiltersFromListEntry(
  entry: SalesListEntry,
  tiers: readonly DataScope[],
): LeadListFilters | undefined {
  const { created, ownerSelf, status } = entry;
  const scope = dataScopeFromListEntry(entry);
  // Tested before the scope is narrowed: a figure that asks for the user's widest scope does set a
  // condition, so it gives the default filters and not undefined.
  if (!status && !ownerSelf && !created && !scope) return undefined;
  const dataScope = narrowedDataScope(scope, tiers);
  // Filters that the figure does not mention return to their defaults. A status outside
  // `LEAD_STATUSES` becomes empty, which means no restriction.
  return {
    ...defaultLeadFilters(),
    ...(created && { created: { end: created.to, preset: 'custom', start: created.from } }),
    ...(dataScope && { dataScope }),
    owner: ownerSelf ? 'SELF' : '',
    status: LEAD_STATUSES.find((known) => known === status) ?? '',
  };
}
