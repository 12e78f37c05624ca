import { computed, reactive, ref, shallowRef, watch } from 'vue';

import { useTablePreferences } from '@/framework/crm-table-settings';
import { slicePage } from '@/shared/paging';

import { entryRows, matchingRows, type EntryKind, type EntryQuery } from './entry-rows';
import type { Configuration } from './use-configuration';

export type EntryList = ReturnType<typeof useEntryList>;

const noQuery = (): EntryQuery => ({ entity: '', text: '' });

/** The entries of one kind, found and paged in what is held. */
export function useEntryList(options: { configuration: Configuration; kind: () => EntryKind }) {
  const { configuration, departments } = options.configuration;
  const typed = reactive(noQuery());
  const applied = shallowRef(noQuery());
  const current = ref(1);
  const { defaultPageSize } = useTablePreferences();
  const pageSize = ref<number>(defaultPageSize.value);

  const found = computed(() =>
    matchingRows(entryRows(options.kind(), configuration.value, departments.value), applied.value),
  );
  const rows = computed(() =>
    slicePage(found.value, { current: current.value, pageSize: pageSize.value }),
  );

  watch(defaultPageSize, (size) => turnTo(1, size));

  return {
    current,
    narrowed: computed(() => Boolean(applied.value.entity || applied.value.text)),
    pageSize,
    reset,
    rows,
    search,
    total: computed(() => found.value.length),
    turnTo,
    typed,
  };

  function search() {
    applied.value = { entity: typed.entity, text: typed.text.trim() };
    current.value = 1;
  }

  function reset() {
    Object.assign(typed, noQuery());
    search();
  }

  function turnTo(page: number, size: number) {
    current.value = page;
    pageSize.value = size;
  }
}
