/*
 * Loads one page of to-dos and keeps the whole answer beside the paged rows. Page and size from
 * the list are laid over the caller's query, and the answer must match that combined query.
 * Success and failure both end in `settle`, which sets the snapshot and then tells the caller.
 */
import { ref, shallowRef } from 'vue';

import { failingWith } from '@/api/failures/failure-text';
import { isNarrowedTodoScope, matchesTodoQuery } from '@/api/sales/todo-rules';
import type { SalesTodoQuery, SalesTodoSnapshot } from '@/api/sales/todo-rules';
import { usePagedList } from '@/records/desktop/use-paged-list';

/** The page of to-dos shown, with what its answer says about all of them. */
export function useTodoSnapshot(options: {
  fetch: (query: SalesTodoQuery) => Promise<SalesTodoSnapshot>;
  /** The service answered for fewer records than asked. */
  onNarrowed: () => unknown;
  onSettled: (snapshot: null | SalesTodoSnapshot) => unknown;
  query: () => SalesTodoQuery;
}) {
  const { fetch, onNarrowed, onSettled } = options;
  const snapshot = shallowRef<null | SalesTodoSnapshot>(null);
  const failure = ref('');
  const page = usePagedList({
    async fetch(at, size) {
      const query = { ...options.query(), page: at, size };
      const answer = await fetch(query);
      // Throwing here sends a mismatched answer down the failure path instead of showing its rows
      // under the wrong filters.
      if (!matchesTodoQuery(answer, query)) throw new TypeError('The answer is for another query');
      return { ...answer.data, narrowed: isNarrowedTodoScope(answer, query), snapshot: answer };
    },
    onFailure(error) {
      failure.value = failingWith('销售待办读取失败，请核对网络、授权和最新状态后刷新。')(error);
      // A null snapshot keeps totals of an earlier answer from standing beside the failure text.
      settle(null);
    },
    onLoaded(answer) {
      settle(answer.snapshot);
      if (answer.narrowed) onNarrowed();
    },
  });

  return { ...page, failure, snapshot };

  function settle(answer: null | SalesTodoSnapshot) {
    snapshot.value = answer;
    onSettled(answer);
  }
}
