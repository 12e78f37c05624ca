/*
 * Keeps the items of a growing list and the status of its reads in one reactive state. `reload`
 * puts a fresh AbortController into `current`; `loadMore` borrows it and adds the next batch
 * behind the items shown. Before an answer is written to the state, the controller it was asked
 * with is compared with `current`, and a difference drops it. Answers of either shape pass through
 * `readBatch` first. `loadMore` does nothing until a reload has left the status at `ready`.
 */
import { shallowReactive } from 'vue';

import { describeMobileReadFailure, type MobileReadFailure } from '@/api/failures/mobile-failure';
import {
  normalizePage,
  PAGE_CONVENTION,
  toPageRequest,
  type PageConvention,
  type PageRequest,
  type ServerPage,
} from '@/shared/paging';

export const LIST_BATCH_SIZE = 20;

/** What a failed read tells the screen; a page may describe its own failures. */
export type ListFailure = MobileReadFailure;
export type ListItemKey = number | string;

export interface ListQueryState<T> {
  status: 'error' | 'idle' | 'loading' | 'ready';
  items: readonly T[];
  /**
   * Batches read so far. It does not follow from `items.length`, which shrinks with removals; a
   * reload in place reads this many.
   */
  batches: number;
  hasMore: boolean;
  nextCursor: string | undefined;
  /**
   * The count of loaded items when the server gave no total; `totalKnown` tells which it is.
   */
  total: number;
  totalKnown: boolean;
  /**
   * Also set beside the status `ready`, when a reload in place failed for the moment and the old
   * cards stay.
   */
  failure: ListFailure | null;
  moreStatus: 'error' | 'idle' | 'loading';
  moreFailure: ListFailure | null;
  retrying: boolean;
}

export interface ListBatchRequest {
  /** 1 for the first batch */
  batch: number;
  cursor: string | undefined;
  /** For the request client, which calls it when it repeats a request. */
  onRetry: () => void;
  pageSize: number;
  query: PageRequest;
  signal: AbortSignal;
}

export type ListBatchAnswer<T> =
  | { hasMore: boolean; items: readonly T[]; nextCursor?: null | string; total?: null | number }
  | ServerPage<T>;

export interface ListQueryOptions<T> {
  fetch: (request: ListBatchRequest) => Promise<ListBatchAnswer<T>>;
  convention?: PageConvention;
  describeFailure?: (error: unknown) => ListFailure;
  /** Without it repeated records stay, and `replaceItem` and `removeItem` do nothing. */
  itemKey?: (item: T) => ListItemKey;
}

export interface ListReload {
  /** Reads as much again as is shown, and leaves it there when that fails for the moment. */
  keepsPlace?: boolean;
}

export interface ListQuery<T> {
  state: Readonly<ListQueryState<T>>;
  reload: (options?: ListReload) => Promise<void>;
  loadMore: () => Promise<void>;
  replaceItem: (key: ListItemKey, item: T) => void;
  removeItem: (key: ListItemKey) => void;
  reset: () => void;
  dispose: () => void;
}

interface ListBatch<T> {
  hasMore: boolean;
  items: readonly T[];
  nextCursor: string | undefined;
  /** Undefined when the server did not say. */
  total: number | undefined;
}

/** Loads a list in batches of 20. A reload aborts what runs; late answers are dropped. */
export function useListQuery<T>(options: ListQueryOptions<T>): ListQuery<T> {
  const { convention = PAGE_CONVENTION, describeFailure = describeMobileReadFailure } = options;
  const state = shallowReactive(emptyState<T>());
  /** One per reload, shared with the batches after it: it aborts them and tells late answers. */
  let current: AbortController | undefined;
  let disposed = false;
  /** Records removed here since the last read: the server's pages moved up by as many. */
  let removed = 0;

  async function reload({ keepsPlace }: ListReload = {}) {
    if (disposed) return;
    current?.abort();
    // While nothing is loaded `batches` is 0, which still reads one batch, as the loop below only
    // adds to the first.
    const wanted = keepsPlace === true ? state.batches : 1;
    const load = (current = new AbortController());
    Object.assign(state, {
      status: 'loading',
      failure: null,
      moreStatus: 'idle',
      moreFailure: null,
      retrying: false,
    });
    try {
      // The result stays local until the last batch is in, so a failure halfway never mixes new
      // items with the shown ones.
      let batch = await fetchBatch(1, load);
      let items = withoutRepeats(batch.items, []);
      let batches = 1;
      while (batches < wanted && batch.hasMore && load === current) {
        batches += 1;
        batch = await fetchBatch(batches, load, batch.nextCursor);
        items = [...items, ...withoutRepeats(batch.items, items)];
      }
      if (load !== current) return;
      removed = 0;
      Object.assign(state, {
        status: 'ready',
        items,
        batches,
        hasMore: batch.hasMore,
        nextCursor: batch.nextCursor,
        total: batch.total ?? items.length,
        totalKnown: batch.total !== undefined,
      });
    } catch (error) {
      if (load !== current || isCancellation(error)) return;
      const failure = describeFailure(error);
      const passing = failure.kind === 'offline' || failure.kind === 'unavailable';
      // With no items there is no place to keep, so even a passing failure becomes the error
      // state.
      if (keepsPlace === true && passing && state.items.length > 0) {
        Object.assign(state, { status: 'ready', failure });
      } else {
        Object.assign(state, emptyState<T>(), { status: 'error', failure });
      }
    } finally {
      // An aborted read may end after its successor began and must not clear the successor's flag.
      if (load === current) state.retrying = false;
    }
  }

  async function loadMore() {
    // A `moreStatus` of `error` passes, which makes the next call the retry.
    if (disposed || state.status !== 'ready' || state.moreStatus === 'loading') return;
    if (!state.hasMore || !current) return;
    const load = current;
    state.moreStatus = 'loading';
    state.moreFailure = null;
    try {
      if (removed > 0 && !followsCursor()) await readShiftedBatches(load);
      // Reading pages again may have changed `hasMore`: after removals they can be the last ones.
      if (load === current && state.hasMore) {
        // Stored only by `appendBatch`, so a failed batch is asked for under the same number next
        // time.
        const next = state.batches + 1;
        appendBatch(await fetchBatch(next, load), next, load);
      }
      if (load === current) state.moreStatus = 'idle';
    } catch (error) {
      if (load !== current || isCancellation(error)) return;
      state.moreFailure = describeFailure(error);
      state.moreStatus = 'error';
    } finally {
      if (load === current) state.retrying = false;
    }
  }

  function followsCursor(): boolean {
    return convention.kind === 'cursor' || state.nextCursor !== undefined;
  }

  /** Records that slid onto pages already read would be skipped by the next one. */
  async function readShiftedBatches(load: AbortController) {
    // Removals made while these reads run are not covered by them. Subtracting this number at the
    // end, instead of setting 0, keeps them for the next call.
    const shifted = removed;
    const last = state.batches;
    // Finds the page of the first unseen record. With 2 batches and 1 removed it is floor(39 / 20)
    // + 1 = 2, with 25 removed floor(15 / 20) + 1 = 1. With 20 removed it is 2, since the 20
    // records left fill page 1.
    const first = Math.max(1, Math.floor((last * LIST_BATCH_SIZE - shifted) / LIST_BATCH_SIZE) + 1);
    for (let batch = first; batch <= last && load === current; batch += 1) {
      // Passes `last` for whichever page this is, so that `batches` does not step back and the
      // next number stays right.
      appendBatch(await fetchBatch(batch, load), last, load);
    }
    if (load === current) removed -= shifted;
  }

  // Without a `cursor`, batches after the first take the one in the state. `reload` hands over the
  // cursor of the batch it just read, because the state still holds that of the old list.
  async function fetchBatch(
    number: number,
    load: AbortController,
    cursor = number > 1 ? state.nextCursor : undefined,
  ): Promise<ListBatch<T>> {
    const page = { current: number, pageSize: LIST_BATCH_SIZE };
    const answer = await options.fetch({
      batch: number,
      cursor,
      onRetry: () => {
        if (load === current) state.retrying = true;
      },
      pageSize: LIST_BATCH_SIZE,
      query: toPageRequest(page, convention, cursor),
      signal: load.signal,
    });
    return readBatch(answer, number, convention);
  }

  function appendBatch(batch: ListBatch<T>, batches: number, load: AbortController) {
    if (load !== current) return;
    const items = [...state.items, ...withoutRepeats(batch.items, state.items)];
    Object.assign(state, {
      items,
      batches,
      hasMore: batch.hasMore,
      nextCursor: batch.nextCursor,
      total: batch.total ?? items.length,
      totalKnown: batch.total !== undefined,
    });
  }

  // The first record with a key wins, so a later answer does not update a card already shown.
  // `seen.add` returns the set, which the filter takes as true.
  function withoutRepeats(items: readonly T[], shown: readonly T[]): readonly T[] {
    const { itemKey } = options;
    if (!itemKey) return [...items];
    const seen = new Set(shown.map(itemKey));
    return items.filter((item) => {
      const key = itemKey(item);
      return !seen.has(key) && seen.add(key);
    });
  }

  function replaceItem(key: ListItemKey, item: T) {
    const { itemKey } = options;
    if (!itemKey || !state.items.some((shown) => itemKey(shown) === key)) return;
    // A new array is needed, since the shallow state notices assignments to its own fields, not
    // changes inside them.
    state.items = state.items.map((shown) => (itemKey(shown) === key ? item : shown));
  }

  function removeItem(key: ListItemKey) {
    const { itemKey } = options;
    if (!itemKey) return;
    const rest = state.items.filter((shown) => itemKey(shown) !== key);
    if (rest.length === state.items.length) return;
    removed += 1;
    state.items = rest;
    // 45 becomes 44, but the total never falls below the records still shown.
    state.total = Math.max(rest.length, state.total - 1);
  }

  function reset() {
    current?.abort();
    // No running read matches `current` from here on, and `loadMore` refuses until the next
    // reload.
    current = undefined;
    removed = 0;
    Object.assign(state, emptyState<T>());
  }

  function dispose() {
    reset();
    disposed = true;
  }

  return { state, reload, loadMore, replaceItem, removeItem, reset, dispose };
}

function emptyState<T>(): ListQueryState<T> {
  return {
    status: 'idle',
    items: [],
    batches: 0,
    hasMore: false,
    nextCursor: undefined,
    total: 0,
    totalKnown: true,
    failure: null,
    moreStatus: 'idle',
    moreFailure: null,
    retrying: false,
  };
}

function readBatch<T>(
  answer: ListBatchAnswer<T>,
  number: number,
  convention: PageConvention,
): ListBatch<T> {
  if ('hasMore' in answer && typeof answer.hasMore === 'boolean') {
    // A null, missing or non-numeric total is unknown, while 0 is known. 12.7 becomes 12, and
    // further down -1 becomes 0.
    const total = Number.isFinite(answer.total) ? Math.floor(Number(answer.total)) : undefined;
    return {
      hasMore: answer.hasMore,
      items: answer.items,
      nextCursor: answer.nextCursor ?? undefined,
      total: total === undefined ? undefined : Math.max(0, total),
    };
  }
  const page = normalizePage(
    answer as ServerPage<T>,
    { current: number, pageSize: LIST_BATCH_SIZE },
    convention,
  );
  return {
    hasMore: page.hasMore,
    items: page.items,
    nextCursor: page.nextCursor,
    total: page.totalKnown ? Math.max(0, page.total) : undefined,
  };
}

/**
 * Knows an aborted `fetch` by its name and a cancelled Axios request by its code, so that neither
 * shows up as a failure.
 */
function isCancellation(error: unknown): boolean {
  if (typeof error !== 'object' || error === null) return false;
  const { code, name } = error as { code?: unknown; name?: unknown };
  return name === 'AbortError' || code === 'ERR_CANCELED';
}
