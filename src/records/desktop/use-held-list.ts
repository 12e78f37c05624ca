import { computed, reactive, shallowRef, watch } from 'vue';

import { useTablePreferences } from '@/framework/crm-table-settings';
import { clampPage, slicePage } from '@/shared/paging';
import type { PageState } from '@/shared/paging';
import { sameContent } from '@/shared/same-content';

/**
 * A desktop list over records that are all at hand: its query and its pages ask no service. What is
 * typed into the query counts once it is applied, or at once where the query is `live`.
 */
export function useHeldList<R, F extends object>(options: {
  emptyFilters: () => F;
  live?: boolean;
  matches: (record: R, query: F) => boolean;
  records: () => readonly R[];
}) {
  const { emptyFilters, matches, records } = options;
  const filters = reactive(emptyFilters()) as F;
  const query = shallowRef(emptyFilters());
  const { defaultPageSize } = useTablePreferences();
  const turned = shallowRef<PageState>({ current: 1, pageSize: defaultPageSize.value });
  watch(defaultPageSize, (pageSize) => turnTo(1, pageSize));
  if (options.live) watch(filters, search);

  const found = computed(() => records().filter((record) => matches(record, query.value)));
  const place = computed(() => {
    const { current, pageSize } = turned.value;
    const total = found.value.length;
    return { current: clampPage(current, pageSize, total), pageSize, total };
  });

  return {
    filters,
    items: computed(() => slicePage(found.value, place.value)),
    narrowed: computed(() => !sameContent(query.value, emptyFilters())),
    place,
    resetFilters,
    /** None where it is live: there is nothing to press. */
    search: options.live ? undefined : search,
    turnTo,
  };

  function search() {
    query.value = { ...filters };
    turnTo(1);
  }

  function resetFilters() {
    Object.assign(filters, emptyFilters());
    search();
  }

  function turnTo(current: number, pageSize = turned.value.pageSize) {
    const next = { current, pageSize };
    // The page that is shown is not drawn again.
    if (!sameContent(turned.value, next)) turned.value = next;
  }
}
