import { computed, reactive, shallowRef } from 'vue';

import type { PageResponse } from '@/shared/paging';
import { sameContent } from '@/shared/same-content';

import { usePagedList } from './use-paged-list';
import type { PageWork } from './use-page-work';

/**
 * The records of a desktop page and the query over them. What is typed into the query counts once
 * it is applied; every step of the user on the list closes the open record.
 */
export function useQueriedList<
  F extends object,
  A extends PageResponse<unknown>,
  Q extends object = F,
>(options: {
  emptyFilters: () => F;
  fetch: (query: Q & { page: number; size: number }) => Promise<A>;
  /** Where other lists show the same ones; they count here once they are applied. */
  filters?: F;
  /** A failed list says nothing of what the user may do. */
  onFailed?: (error: unknown) => void;
  onLoaded?: (answer: A) => void;
  /** Before a query of the user's own: what a link asked for ends with it. */
  onQuery?: () => unknown;
  /** What the filters ask for, unless it is what they say. */
  queryOf?: (filters: F) => Q;
  work: Pick<PageWork, 'blocked' | 'guarded' | 'report' | 'reportRead' | 'reset'>;
}) {
  const { emptyFilters, work } = options;
  const { queryOf = (typed: F) => ({ ...typed }) as object as Q } = options;
  const filters = options.filters ?? (reactive(emptyFilters()) as F);
  const query = shallowRef(queryOf(emptyFilters()));
  const { clear, failed, items, loading, place, ...list } = usePagedList<A>({
    fetch: (page, size) => options.fetch({ ...query.value, page, size }),
    onFailure(error) {
      options.onFailed?.(error);
      work.reportRead(error);
    },
    onLoaded(answer) {
      work.blocked.value = false;
      options.onLoaded?.(answer);
    },
  });

  return {
    apply,
    clear,
    failed,
    filters,
    items,
    load,
    loading,
    narrowed: computed(() => !sameContent(query.value, queryOf(emptyFilters()))),
    place,
    query,
    refresh: () => step(() => load()),
    renew: list.renew,
    resetFilters: () => step(() => ask(emptyFilters())),
    search: () => step(() => ask()),
    turnTo: (page: number, size: number) => step(() => load(page, size)),
  };

  function load(page?: number, size?: number): Promise<boolean> {
    work.report('');
    return list.load(page, size);
  }

  /** Reads the list for the filters, and for what a link puts into them. */
  function apply(given: Partial<F> = {}): Promise<boolean> {
    Object.assign(filters, given);
    query.value = queryOf(filters);
    return load(1);
  }

  async function ask(given?: Partial<F>): Promise<boolean> {
    await options.onQuery?.();
    return apply(given);
  }

  function step(job: () => unknown): Promise<void> {
    return work.guarded(() => {
      work.reset();
      return job();
    });
  }
}
