import { shallowRef } from 'vue';

import { isNarrowedTodoScope, matchesTodoQuery } from '@/api/sales/todo-rules';
import type { SalesTodoQuery, SalesTodoSnapshot } from '@/api/sales/todo-rules';
import { usePagedList } from '@/records/use-paged-list';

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
  const page = usePagedList({
    async fetch(at, size) {
      const query = { ...options.query(), page: at, size };
      const answer = await fetch(query);
      if (!matchesTodoQuery(answer, query)) throw new TypeError('The answer is for another query');
      return { ...answer.data, narrowed: isNarrowedTodoScope(answer, query), snapshot: answer };
    },
    onFailure: () => settle(null),
    onLoaded(answer) {
      settle(answer.snapshot);
      if (answer.narrowed) onNarrowed();
    },
  });

  return { ...page, snapshot };

  function settle(answer: null | SalesTodoSnapshot) {
    snapshot.value = answer;
    onSettled(answer);
  }
}
