import { computed, reactive, ref, shallowRef } from 'vue';
import { useRoute } from 'vue-router';

import { describeRecordReadFailure } from '@/api/record-failure';
import { listCustomerRecordsApi } from '@/api/sales/customer-records';
import type { CustomerRecordQuery } from '@/api/sales/customer-records';
import {
  currentScopeText,
  dataScopeQuery,
  narrowedDataScope,
  reconcileDataScopeFilter,
  useDataScope,
  watchDataScopeTiers,
} from '@/records/data-scope';
import { parseSalesListEntry, SALES_LIST_ENTRY_QUERY_KEYS, useListLink } from '@/records/sales';
import type { AssignmentMembers } from '@/records/sales';
import { usePagedList } from '@/records/use-paged-list';
import { useRecordFocus } from '@/records/use-record-focus';
import type { PageWork } from '@/records/use-page-work';

import {
  CUSTOMER_STATUSES,
  emptyFilters,
  entryQuery,
  filtersOfEntry,
  isNarrowed,
  searchQuery,
} from './customer-filters';

export type CustomerList = ReturnType<typeof useCustomerList>;

/** The customers shown, the filters over them, and the links that open the page on some of them. */
export function useCustomerList(options: { members: AssignmentMembers; work: PageWork }) {
  const { members, work } = options;
  const route = useRoute();
  const { focusId } = useRecordFocus();
  const { departments, tiers } = useDataScope();

  const filters = reactive(emptyFilters());
  const query = shallowRef<CustomerRecordQuery>({ scope: 'ACCESSIBLE' });
  const narrowed = ref(false);
  const page = usePagedList({
    fetch: (at, size) => listCustomerRecordsApi(askedQuery(), at, size),
    onFailure: (error) => work.report(describeRecordReadFailure(error)),
  });
  const scopeNote = computed(() =>
    query.value.scope === 'POOL'
      ? ''
      : currentScopeText(query.value.dataScope, tiers.value, departments.value),
  );

  start();
  const link = useListLink({
    follow: () => void work.guarded(start),
    keys: ['entityId', ...SALES_LIST_ENTRY_QUERY_KEYS],
  });
  watchDataScopeTiers(() => tiers.value, fitDataScope);

  return {
    departments,
    failed: page.failed,
    filters,
    items: page.items,
    load,
    loading: page.loading,
    narrowed,
    place: page.place,
    refresh,
    resetFilters,
    scopeNote,
    search,
    tiers,
    turnTo,
  };

  function load(at?: number, size?: number): Promise<boolean> {
    work.report('');
    void members.load();
    return page.load(at, size);
  }

  function search(): Promise<void> {
    return work.guarded(async () => {
      work.reset();
      query.value = searchQuery(filters, tiers.value);
      await link.leave();
      await load(1);
    });
  }

  function resetFilters(): Promise<void> {
    Object.assign(filters, emptyFilters());
    return search();
  }

  function refresh(): Promise<void> {
    return turnTo();
  }

  function turnTo(at?: number, size?: number): Promise<void> {
    return work.guarded(() => {
      work.reset();
      return load(at, size);
    });
  }

  /** At the start and for another link. */
  function start() {
    work.reset();
    if (!applyEntry()) {
      const dataScope = dataScopeQuery(query.value.dataScope, tiers.value);
      const pool = query.value.scope === 'POOL';
      query.value = { ...query.value, dataScope: undefined, ...(pool ? {} : dataScope) };
      filters.dataScope = query.value.dataScope;
    }
    void load(1);
  }

  function fitDataScope() {
    filters.dataScope = narrowedDataScope(filters.dataScope, tiers.value);
    const fitted = reconcileDataScopeFilter(query.value, tiers.value);
    if (!fitted) return;
    query.value = fitted;
    void load(1);
  }

  function applyEntry(): boolean {
    const wanted = entryFilters();
    if (!wanted) return false;
    Object.assign(filters, wanted);
    query.value = entryQuery(wanted, tiers.value);
    return true;
  }

  function entryFilters() {
    return filtersOfEntry(
      parseSalesListEntry(route.query, CUSTOMER_STATUSES),
      members.selfId.value,
    );
  }

  function askedQuery(): CustomerRecordQuery {
    const asked = { ...query.value, ...(focusId.value && { id: focusId.value }) };
    narrowed.value = isNarrowed(asked);
    return asked;
  }
}
