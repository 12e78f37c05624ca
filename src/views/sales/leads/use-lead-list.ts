import { computed, reactive, ref, shallowRef } from 'vue';
import { useRoute } from 'vue-router';

import { describeLeadFailure } from '@/api/sales/lead-rules';
import { listLeadRecordsApi } from '@/api/sales/leads';
import type { LeadRecordPage, LeadRecordQuery } from '@/api/sales/leads';
import { definiteFailureStatus } from '@/api/write-outcome';
import {
  currentScopeText,
  narrowedDataScope,
  reconcileDataScopeFilter,
  useDataScope,
  watchDataScopeTiers,
} from '@/records/data-scope';
import { parseSalesListEntry, SALES_LIST_ENTRY_QUERY_KEYS, useListLink } from '@/records/sales';
import { usePagedList } from '@/records/use-paged-list';

import {
  emptyFilters,
  filtersOfEntry,
  isNarrowed,
  LEAD_STATUSES,
  searchQuery,
} from './lead-filters';
import type { LeadNames } from './use-lead-names';
import type { LeadWork } from './use-lead-work';

export type LeadList = ReturnType<typeof useLeadList>;

/** The leads shown, the filters over them, and the links that open the page on some of them. */
export function useLeadList(options: {
  names: LeadNames;
  /** With every list that stands. */
  onLoaded: () => void;
  selfId: () => string;
  work: LeadWork;
}) {
  const { names, onLoaded, selfId, work } = options;
  const route = useRoute();
  const { departments, tiers } = useDataScope();

  const filters = reactive(entryFilters());
  const query = shallowRef<LeadRecordQuery>(searchQuery(filters, tiers.value));
  /** What the user may do with the list; unknown until it was read. */
  const rights = shallowRef<Pick<LeadRecordPage, 'canBulkDelete' | 'canCreate'>>();
  const forbidden = ref(false);
  const page = usePagedList<LeadRecordPage>({
    fetch: (at, size) => listLeadRecordsApi({ ...query.value, page: at, size }),
    onFailure: fail,
    onLoaded: settle,
  });
  const scopeNote = computed(() =>
    currentScopeText(query.value.dataScope, tiers.value, departments.value),
  );

  const link = useListLink({
    follow: () =>
      void work.guarded(() => {
        Object.assign(filters, entryFilters());
        return apply();
      }),
    keys: SALES_LIST_ENTRY_QUERY_KEYS,
  });
  watchDataScopeTiers(
    () => tiers.value,
    () => {
      filters.dataScope = narrowedDataScope(filters.dataScope, tiers.value);
      if (fitDataScope()) void load(1);
    },
  );

  return {
    departments,
    failed: page.failed,
    filters,
    forbidden,
    has: (leadId: string) => page.items.value.some(({ lead }) => lead.id === leadId),
    items: page.items,
    load,
    loading: page.loading,
    narrowed: computed(() => isNarrowed(query.value)),
    place: page.place,
    query,
    resetFilters,
    rights,
    scopeNote,
    search,
    tiers,
    turnTo,
  };

  async function load(at?: number, size?: number): Promise<boolean> {
    if (!work.identity.value) return false;
    work.failure.value = '';
    return page.load(at, size);
  }

  function settle({ canBulkDelete, canCreate, items }: LeadRecordPage) {
    rights.value = { canBulkDelete, canCreate };
    forbidden.value = false;
    work.blocked.value = false;
    void names.load(items.map(({ lead }) => lead.id));
    onLoaded();
  }

  function fail(error: unknown) {
    rights.value = { canBulkDelete: false, canCreate: false };
    forbidden.value = definiteFailureStatus(error) === 403;
    work.reset();
    work.blocked.value = true;
    work.failure.value = describeLeadFailure(error);
  }

  function apply(): Promise<boolean> {
    work.reset();
    query.value = searchQuery(filters, tiers.value);
    return load(1);
  }

  async function search(): Promise<boolean> {
    await link.leave();
    return apply();
  }

  async function resetFilters(): Promise<void> {
    Object.assign(filters, emptyFilters());
    await search();
  }

  function turnTo(at: number, size: number): Promise<void> {
    return work.guarded(() => {
      work.reset();
      return load(at, size);
    });
  }

  /** True when the applied tier was none of the user's. */
  function fitDataScope(): boolean {
    const fitted = reconcileDataScopeFilter(query.value, tiers.value);
    if (fitted) query.value = fitted;
    return fitted !== null;
  }

  function entryFilters() {
    return filtersOfEntry(parseSalesListEntry(route.query, LEAD_STATUSES), selfId());
  }
}
