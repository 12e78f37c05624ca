import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue';

import { takeOver } from '@/api/client/failure-marks';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { useTablePreferences } from '@/framework/crm-table-settings';
import { onReturn, useLastingPage } from '@/framework/kept-page';
import { createTurns } from '@/shared/late-answers';
import { normalizePage, pageAfterEmptyResult } from '@/shared/paging';
import type { PageResponse, PageState } from '@/shared/paging';

/**
 * The page of records that a desktop list shows; the latest load counts, whichever answers last. In
 * a page that was left and is seen again it is read anew, while what it showed stays in view.
 */
export function usePagedList<A extends PageResponse<unknown>>(options: {
  fetch: (page: number, size: number) => Promise<A>;
  onFailure: (error: unknown) => void;
  /** With the answer now shown, for whatever else it says. */
  onLoaded?: (answer: A) => void;
}) {
  type T = A['items'][number];
  const turns = createTurns();
  const items = shallowRef<readonly T[]>([]);
  const { defaultPageSize } = useTablePreferences();
  const place = shallowRef<PageState & { total: number }>({
    current: 1,
    pageSize: defaultPageSize.value,
    total: 0,
  });
  const loading = ref(false);
  const failed = ref(false);
  onScopeDispose(turns.end);
  watch(defaultPageSize, (pageSize) => load(1, pageSize));
  useLastingPage();
  onReturn(() => void renew());

  /** True once the page stands. */
  function load(current = place.value.current, pageSize = place.value.pageSize): Promise<boolean> {
    return read({ current, pageSize }, { quiet: false });
  }

  /** Anew behind what it shows, unless it shows nothing yet. */
  function renew(): Promise<boolean> {
    return read(place.value, { quiet: !loading.value && !failed.value });
  }

  async function read(
    { current, pageSize }: PageState,
    { quiet }: { quiet: boolean },
  ): Promise<boolean> {
    const isCurrent = turns.begin();
    loading.value = !quiet;
    try {
      const answer = await options.fetch(current, pageSize);
      if (!isCurrent()) return false;
      const page = normalizePage<T>(answer, { current, pageSize });
      // A last page that is empty by now gives way to one before it; a stale total must not lead back here.
      const back = pageAfterEmptyResult(page, page.total, page.items.length);
      if (back && back < current) return await read({ current: back, pageSize }, { quiet });
      show(page.items, page);
      failed.value = false;
      options.onLoaded?.(answer);
      return true;
    } catch (error) {
      if (!isCurrent()) return false;
      // Without a network the records stay in view; without the right to see them they go.
      if (quiet && definiteFailureStatus(error) === undefined) return false;
      show([], { current, pageSize, total: 0 });
      failed.value = true;
      takeOver(error);
      options.onFailure(error);
      return false;
    } finally {
      if (isCurrent()) loading.value = false;
    }
  }

  /** For a list of something else: nothing of the last one stays in view or arrives late. */
  function clear() {
    turns.end();
    show([], { current: 1, pageSize: place.value.pageSize, total: 0 });
    loading.value = false;
    failed.value = false;
  }

  function show(records: readonly T[], next: { current: number; pageSize: number; total: number }) {
    items.value = records;
    place.value = { current: next.current, pageSize: next.pageSize, total: next.total };
  }

  return {
    clear,
    failed,
    items,
    load,
    loading,
    place: computed(() => place.value),
    renew,
  };
}
