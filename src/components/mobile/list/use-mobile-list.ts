/*
 * Joins the conditions, the batches and the selection of one list into a single controller. A
 * changed query reaches `runQuery`, which skips a repeat or calls `reload`; that clears the
 * selection and lets the loader read from batch 1. The loader's fetch adds the filters and the
 * keyword, and `view` and `emptyKind` follow from the state it leaves.
 */
import { computed, getCurrentScope, onScopeDispose, type ComputedRef } from 'vue';

import type { DataScope } from '@/framework/types';
import type { EmptyStateKind } from '@/shared/empty-state';
import type { PageConvention } from '@/shared/paging';
import {
  createRepeatGuard,
  listQuerySignature,
  useListConditions,
  useListQuery,
  type ListBatchAnswer,
  type ListBatchRequest,
  type ListChip,
  type ListConditions,
  type ListFailure,
  type ListItemKey,
  type ListMemory,
  type ListQuery,
  type ListReload,
} from '@/components/mobile/list/query';

import { useBatchSelection, type BatchSelection } from './batch-selection';

type MobileListView = 'cards' | 'empty' | 'failed' | 'skeleton';

export interface MobileListOptions<T, F extends object> {
  fetch: (
    request: ListBatchRequest & { filters: F; keyword: string },
  ) => Promise<ListBatchAnswer<T>>;
  itemKey: (item: T) => ListItemKey;
  defaults: () => F;
  /** A query from a deep link; the remembered one is then not read. */
  initial?: { filters?: F; keyword?: string };
  chips?: (filters: F) => ListChip<F>[];
  count?: (filters: F) => number;
  dataTiers?: () => readonly DataScope[];
  memory?: ListMemory;
  convention?: PageConvention;
  describeFailure?: (error: unknown) => ListFailure;
  /** The page's own reason for an empty list. */
  emptyKind?: (query: {
    filters: F;
    hasConditions: boolean;
    keyword: string;
  }) => EmptyStateKind | null | undefined;
}

export interface MobileListController<T, F extends object> {
  view: ComputedRef<MobileListView>;
  emptyKind: ComputedRef<EmptyStateKind | null>;
  itemKey: (item: T) => ListItemKey;
  loader: ListQuery<T>;
  query: ListConditions<F>;
  selection: BatchSelection<T>;
  reload: (options?: ListReload) => Promise<void>;
  loadMore: () => Promise<void>;
}

/** Query, batches and selection of one phone list page, for its `MobileListShell`. */
export function useMobileList<T, F extends object>(
  options: MobileListOptions<T, F>,
): MobileListController<T, F> {
  const { itemKey } = options;
  const guard = createRepeatGuard();
  const query = useListConditions({ ...options, onQuery: runQuery });
  const loader = useListQuery<T>({
    ...options,
    // The conditions are read at each request rather than once, so later batches carry the applied
    // ones too.
    fetch: (request) =>
      options.fetch({ ...request, filters: query.applied.value, keyword: query.keyword.value }),
  });
  const { state } = loader;
  const selection = useBatchSelection({ items: () => state.items, key: itemKey });
  // Outside an effect scope nothing disposes the loader by itself.
  if (getCurrentScope()) onScopeDispose(loader.dispose);

  // Existing items stay in view as cards during a reload, since the loader keeps them. The
  // skeleton stands for a list that is idle or loading with nothing to show.
  const view = computed((): MobileListView => {
    if (state.status === 'error') return 'failed';
    if (state.items.length > 0) return 'cards';
    return state.status === 'ready' ? 'empty' : 'skeleton';
  });

  const emptyKind = computed((): EmptyStateKind | null => {
    if (view.value === 'failed') {
      // Any other failure gives null, which leaves the `failed` view without an empty kind.
      return state.failure?.kind === 'forbidden' ? 'no-permission' : null;
    }
    if (view.value !== 'empty') return null;
    const hasConditions = query.hasConditions.value;
    const own = options.emptyKind?.({
      filters: query.applied.value,
      hasConditions,
      keyword: query.keyword.value,
    });
    // A page that answers null or undefined gets the general reason: `no-match` with conditions
    // set, `no-data` without.
    return own ?? (hasConditions ? 'no-match' : 'no-data');
  });

  function signature(): string {
    return listQuerySignature(query.applied.value, query.keyword.value);
  }

  async function reload(how?: ListReload) {
    selection.clear();
    // Recorded before the read, so that the same query is already known while it runs. A failed
    // read forgets it again.
    guard.record(signature());
    await loader.reload(how);
    if (state.status === 'error') guard.forget();
  }

  function runQuery() {
    // After an error even an unchanged query runs, which lets the user try again with the same
    // conditions.
    if (state.status !== 'error' && guard.repeat(signature())) return;
    void reload();
  }

  // `reload` here is the version that clears the selection and records the query, unlike
  // `loader.reload`; `loadMore` leaves both alone.
  return {
    view,
    emptyKind,
    itemKey,
    loader,
    query,
    selection,
    reload,
    loadMore: loader.loadMore,
  };
}
