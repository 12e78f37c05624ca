import { computed, shallowRef, watch } from 'vue';

import { CRM_TAKEOVER_CONFIG } from '@/api/request';
import { listCustomerRecordsApi, type CustomerRecord } from '@/api/sales/customer-records';
import { useMobileList } from '@/components/mobile/list';
import {
  reconcileDataScopeFilter,
  useDataScope,
  watchDataScopeTiers,
} from '@/shared/records/data-scope';
import {
  customerItemKey,
  listEntrySourceNote,
  parseSalesListEntry,
  type SalesDirectory,
  type SalesListEntry,
  type SalesPageTools,
} from '@/shared/records/sales';

import {
  customerFiltersFromListEntry,
  customerListChips,
  customerListQuery,
  defaultCustomerListFilters,
  type CustomerListFilters,
} from './customer-list-filters';

const STATUSES = ['ACTIVE', 'INACTIVE'];

/** The customers that the user may see, and the figure of the overview that led to them. */
export function useCustomerList(options: {
  directory: SalesDirectory;
  /** Called before the conditions of another figure are applied. */
  onEntry: () => void;
  page: SalesPageTools;
}) {
  const { directory, page } = options;
  const { tiers } = useDataScope();
  const arrival = page.onThisPage() ? readEntry() : undefined;
  const entry = shallowRef(arrival?.source ? arrival : undefined);
  const filters = arrival && customerFiltersFromListEntry(arrival, tiers.value);

  const list = useMobileList<CustomerRecord, CustomerListFilters>({
    chips: (applied) => customerListChips(applied, tiers.value),
    dataTiers: () => tiers.value,
    defaults: defaultCustomerListFilters,
    fetch: ({ batch, filters: applied, keyword, onRetry, pageSize, signal }) => {
      const query = customerListQuery(applied, keyword, {
        selfId: directory.selfId,
        tiers: tiers.value,
      });
      const config = { ...CRM_TAKEOVER_CONFIG, crmOnRetry: onRetry, signal };
      return listCustomerRecordsApi(query, batch, pageSize, config);
    },
    ...(filters && { initial: { filters } }),
    itemKey: customerItemKey,
    memory: { identity: () => directory.identity, key: 'SalesCustomers' },
  });

  const notice = computed(() => {
    const { state } = list.loader;
    const metric = entry.value?.source?.metric === 'customers-active' ? '合作中客户' : '';
    const total = state.status === 'ready' ? state.total : undefined;
    return entry.value ? listEntrySourceNote(entry.value, metric, total, '个') : '';
  });

  watch(
    () => ['status', 'owner', 'scope', 'metric'].map((key) => page.route.query[key]).join(),
    () => {
      if (page.onThisPage()) applyEntry(readEntry());
    },
  );
  watchDataScopeTiers(
    () => directory.identity,
    () => tiers.value,
    (held) => {
      const fitted = reconcileDataScopeFilter(list.query.applied.value, held);
      if (fitted) list.query.apply({ filters: fitted });
    },
  );

  return { closeNotice, list, notice };

  function readEntry(): SalesListEntry {
    return parseSalesListEntry(page.route.query, STATUSES);
  }

  function applyEntry(next: SalesListEntry) {
    const wanted = customerFiltersFromListEntry(next, tiers.value);
    if (!wanted) return;
    options.onEntry();
    entry.value = next.source ? next : undefined;
    list.query.apply({ filters: wanted, keyword: '' });
  }

  function closeNotice() {
    entry.value = undefined;
  }
}
