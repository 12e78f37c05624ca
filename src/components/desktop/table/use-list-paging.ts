import { computed, shallowRef, watch } from 'vue';

import { useTablePreferences } from '@/framework/crm-table-settings';
import {
  clampPage,
  PAGE_CONVENTION,
  slicePage,
  snapPageSize,
  toPageRequest,
} from '@/shared/paging';
import type { PageConvention, PageRequest, PageState } from '@/shared/paging';

/** `client` pages the rows at hand; with `server` the page reloads when the user turns it. */
export type ListPagination =
  | false
  | { disabled?: boolean; mode: 'client'; pageSize?: number }
  | {
      convention?: PageConvention;
      current: number;
      disabled?: boolean;
      mode: 'server';
      pageSize: number;
      total: number;
    };

export interface RecordPageChange extends PageState {
  /** The same page in the words of the service. */
  query: PageRequest;
}

export function useListPaging<T>(options: {
  onChange: (change: RecordPageChange) => void;
  pagination: () => ListPagination | undefined;
  rows: () => readonly T[];
}) {
  const { defaultPageSize } = useTablePreferences();
  const setting = computed(() => options.pagination() || undefined);
  /** Where the user turned to. */
  const turned = shallowRef<Partial<PageState>>({});
  // Many lists page only once they have rows enough, and name their size then.
  const own = computed<PageState>(() => ({
    current: 1,
    pageSize: snapPageSize(
      setting.value?.mode === 'client' ? setting.value.pageSize : undefined,
      defaultPageSize.value,
    ),
    ...turned.value,
  }));

  watch(
    () => options.rows().length,
    (count) => {
      const current = clampPage(own.value.current, own.value.pageSize, count);
      if (current !== own.value.current) turned.value = { ...turned.value, current };
    },
  );

  const pager = computed(() => {
    if (!setting.value) return undefined;
    const { disabled = false } = setting.value;
    if (setting.value.mode === 'client') {
      return { ...own.value, disabled, total: options.rows().length };
    }
    const { current, pageSize, total } = setting.value;
    return { current, disabled, pageSize, total };
  });
  // The same records in a new list are no reason to draw them again.
  const shownRows = computed<readonly T[]>((before) => {
    const rows = options.rows();
    const next = setting.value?.mode === 'client' ? slicePage(rows, own.value) : rows;
    return before && sameItems(before, next) ? before : next;
  });

  function turnTo(current: number, pageSize: number) {
    const next = { current, pageSize };
    const server = setting.value?.mode === 'server' ? setting.value : undefined;
    if (!server) turned.value = next;
    options.onChange({
      ...next,
      query: toPageRequest(next, server?.convention ?? PAGE_CONVENTION),
    });
  }

  return { pager, shownRows, turnTo };
}

function sameItems<T>(a: readonly T[], b: readonly T[]): boolean {
  return a.length === b.length && a.every((item, index) => item === b[index]);
}
