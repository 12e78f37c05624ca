import { onMounted, watch } from 'vue';

import type { CrmRequestConfig } from '@/api/request';
import { useMobileList, type MobileListController } from '@/components/mobile/list';
import type { ListBatchAnswer, ListItemKey } from '@/components/mobile/list/query';

import {
  reconcileDataScopeFilter,
  useDataScope,
  watchDataScopeTiers,
  type DataScope,
} from '@/records/data-scope';
import { SALES_LIST_ENTRY_QUERY_KEYS } from '@/records/sales/list-entry';
import type { SalesDirectory } from '@/records/sales/sales-directory';
import type { PageTools } from '@/records/use-page-tools';
import { conditionChips, type ListCondition } from './list-conditions';

export interface RecordList<T, F extends object> extends MobileListController<T, F> {
  conditions: readonly ListCondition<F>[];
  /** The conditions in words */
  summary: (filters: F) => string;
}

/** The records that the user may see, as a list page shows them. */
export function useRecordList<T, F extends { dataScope?: DataScope }>(options: {
  /** The conditions of the list that the address can ask for */
  asked?: {
    keys: readonly string[];
    /** Called before conditions are applied that came while the list was open. */
    onApply: () => void;
    /** Nothing when it asks for none. */
    read: (tiers: readonly DataScope[]) => F | undefined;
  };
  conditions?: readonly ListCondition<F>[];
  defaults: () => F;
  directory: Pick<SalesDirectory, 'identity'>;
  fetch: (
    query: { filters: F; keyword: string; tiers: readonly DataScope[] },
    page: number,
    size: number,
    config: CrmRequestConfig,
  ) => Promise<ListBatchAnswer<T>>;
  itemKey: (item: T) => ListItemKey;
  memoryKey: string;
  page: PageTools;
  /** The list without any condition, in words */
  unfiltered?: string;
}): RecordList<T, F> {
  const { asked, conditions = [], directory, page, unfiltered = '' } = options;
  const { tiers } = useDataScope();
  const chips = (filters: F) => conditionChips(conditions, filters, tiers.value);
  const keys = [...(asked?.keys ?? []), 'keyword'];
  const initial = wanted();

  const list = useMobileList<T, F>({
    chips,
    dataTiers: () => tiers.value,
    defaults: options.defaults,
    fetch: ({ batch, filters: applied, keyword, onRetry, pageSize, signal }) => {
      const query = { filters: applied, keyword, tiers: tiers.value };
      const config = { crmOnRetry: onRetry, signal };
      return options.fetch(query, batch, pageSize, config);
    },
    ...(initial && { initial }),
    itemKey: options.itemKey,
    memory: { identity: () => directory.identity, key: options.memoryKey },
  });

  watch(
    keys.map((key) => () => page.route.query[key]),
    () => {
      const query = wanted();
      if (!query) return;
      asked?.onApply();
      list.query.apply(query);
      forgetLink();
    },
  );
  if (initial) onMounted(forgetLink);
  watchDataScopeTiers(
    () => tiers.value,
    (held) => {
      const fitted = reconcileDataScopeFilter(list.query.applied.value, held);
      if (fitted) list.query.apply({ filters: fitted });
    },
  );
  // The page is drawn while the answer is on its way.
  void list.reload();

  /** What the address asks for; any list can be asked for a keyword. */
  function wanted(): undefined | { filters: F; keyword: string } {
    if (!page.onThisPage()) return undefined;
    const filters = asked?.read(tiers.value);
    const keyword = page.single(page.route.query.keyword);
    return filters || keyword ? { filters: filters ?? options.defaults(), keyword } : undefined;
  }

  /** The list remembers what was asked; in the address the same link could not be followed again. */
  function forgetLink() {
    void page.dropQuery([...keys, ...SALES_LIST_ENTRY_QUERY_KEYS, 'customerName']);
  }

  return {
    ...list,
    conditions,
    summary: (draft) =>
      chips(draft)
        .map(({ label }) => label)
        .join(' · ') || unfiltered,
  };
}
