import { computed, onScopeDispose, ref, shallowRef } from 'vue';

import { createTurns } from '@/shared/late-answers';
import { normalizePage, pageAfterEmptyResult } from '@/shared/paging';
import type { PageResponse } from '@/shared/paging';

/** The page of records that a desktop list shows; the latest load counts, whichever answers last. */
export function usePagedList<A extends PageResponse<unknown>>(options: {
  fetch: (page: number, size: number) => Promise<A>;
  onFailure: (error: unknown) => void;
  /** With the answer now shown, for whatever else it says. */
  onLoaded?: (answer: A) => void;
}) {
  type T = A['items'][number];
  const turns = createTurns();
  const items = shallowRef<readonly T[]>([]);
  const place = shallowRef({ current: 1, pageSize: 20, total: 0 });
  const loading = ref(false);
  const failed = ref(false);
  onScopeDispose(turns.end);

  /** True once the page stands. */
  async function load(
    current = place.value.current,
    pageSize = place.value.pageSize,
  ): Promise<boolean> {
    const isCurrent = turns.begin();
    loading.value = true;
    try {
      const answer = await options.fetch(current, pageSize);
      if (!isCurrent()) return false;
      const page = normalizePage<T>(answer, { current, pageSize });
      // Whatever emptied the last page, one before it is shown; a stale total must not lead back here.
      const back = pageAfterEmptyResult(page, page.total, page.items.length);
      if (back && back < current) return await load(back, pageSize);
      show(page.items, page);
      failed.value = false;
      options.onLoaded?.(answer);
      return true;
    } catch (error) {
      if (!isCurrent()) return false;
      show([], { current, pageSize, total: 0 });
      failed.value = true;
      options.onFailure(error);
      return false;
    } finally {
      if (isCurrent()) loading.value = false;
    }
  }

  /** For another user: nothing of the last one stays in view or arrives late. */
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
  };
}
