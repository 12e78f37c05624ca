/*
 * Joins the typed filters of a marketing list to its paged reads. Input gathers in `filters`, and
 * only a search or a reset copies it into `query`, which every fetch sends. Turning a page
 * therefore keeps to the last search, whatever was typed since. These steps all pass through the
 * guard of the page's work, while the returned `load` goes straight to the list.
 */
import { computed, reactive, shallowRef } from 'vue';

import type { PageResponse } from '@/shared/paging';

import { usePagedList } from '../use-paged-list';
import { describeMarketingRead } from './use-marketing-work';
import type { MarketingWork } from './use-marketing-work';

/** The records of such a page. What was typed into the query counts once it is sent. */
export function useMarketingList<F extends object, A extends PageResponse<unknown>>(options: {
  emptyFilters: () => F;
  fetch: (query: F & { page: number; size: number }) => Promise<A>;
  /** A failed list says nothing of what the user may do. */
  onFailed?: (error: unknown) => void;
  onLoaded?: (answer: A) => void;
  work: () => MarketingWork;
}) {
  const { emptyFilters, work } = options;
  const filters = reactive(emptyFilters()) as F;
  const query = shallowRef(emptyFilters());
  const page = usePagedList<A>({
    fetch: (at, size) => options.fetch({ ...query.value, page: at, size }),
    onFailure(error) {
      options.onFailed?.(error);
      work().report(describeMarketingRead(error));
    },
    onLoaded(answer) {
      // A list that has loaded lifts the lock that a write with an open outcome put on the page.
      work().blocked.value = false;
      options.onLoaded?.(answer);
    },
  });

  return {
    clear: page.clear,
    failed: page.failed,
    filters,
    items: page.items,
    load,
    loading: page.loading,
    narrowed: computed(() => Object.values(query.value).some(Boolean)),
    place: page.place,
    refresh: () => step(() => load()),
    resetFilters: () =>
      step(() => {
        // Assigned into the same reactive object, since the form holds on to it; replacing it
        // would cut that tie.
        Object.assign(filters, emptyFilters());
        return apply();
      }),
    search: () => step(apply),
    turnTo: (at: number, size: number) => step(() => load(at, size)),
  };

  function load(at?: number, size?: number): Promise<boolean> {
    work().failure.value = '';
    return page.load(at, size);
  }

  function apply(): Promise<boolean> {
    query.value = { ...filters };
    // Back to page 1, as a narrower query may not reach the page shown now.
    return load(1);
  }

  function step(job: () => unknown): Promise<void> {
    return work().guarded(() => {
      work().reset();
      return job();
    });
  }
}
