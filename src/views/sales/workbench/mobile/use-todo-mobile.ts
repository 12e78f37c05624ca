/*
 * Loads the phone's to-dos through the shared list loader and keeps what stands beside the cards:
 * the totals of the last answer and the user's marks. Applying filters and reloading both end in
 * the loader, whose fetch builds its query from the applied filters, so these are set before a
 * load starts. Marks are asked for once the cards have come and are merged in when they arrive. A
 * turn, renewed on each reload, keeps late answers from writing totals or marks over newer ones.
 */
import { onScopeDispose, ref, shallowRef } from 'vue';

import { describeMobileReadFailure } from '@/api/failures/mobile-failure';
import type { CrmRequestConfig } from '@/api/request';
import { todoMarkKey } from '@/api/sales/todo-mark-rules';
import type { TodoMarkReceipt } from '@/api/sales/todo-mark-rules';
import { todoMarkStatesApi } from '@/api/sales/todo-marks';
import { isNarrowedTodoScope, matchesTodoQuery } from '@/api/sales/todo-rules';
import type { SalesTodo, SalesTodoSnapshot } from '@/api/sales/todo-rules';
import { querySalesTodosApi } from '@/api/sales/workbench-todos';
import {
  createRepeatGuard,
  LIST_BATCH_SIZE,
  listQuerySignature,
  useListQuery,
} from '@/components/mobile/list/query';
import type { ListReload } from '@/components/mobile/list/query';
import { createTurns } from '@/shared/late-answers';
import { MOBILE_COPY } from '@/shared/mobile-copy';

import { buildTodoQuery } from './todo-filters';
import { todoItemKey } from './todo-mobile';
import type { TodoFilters } from './todo-filters';

/** What the last answer says about all to-dos. */
export type TodoListMeta = Pick<SalesTodoSnapshot, 'scope'> &
  Pick<SalesTodoSnapshot['data'], 'counts' | 'generatedAt' | 'total'>;

/**
 * A class of its own lets describeFailure tell an answer to some other query from a failed read.
 */
class TodoSnapshotMismatch extends Error {
  override readonly name = 'TodoSnapshotMismatch';

  constructor() {
    super('销售待办快照与查询不符');
  }
}

/** Enough for the first cards of every kind. */
const ALL_SIZE = 100;

/** The to-dos of the phone: of one kind in batches, or the first of every kind at once. */
export function useTodoMobile(options: {
  initial: TodoFilters;
  /** The service answered for fewer records than asked. */
  onScopeNarrowed: () => unknown;
}) {
  // A copy, replaced as a whole by apply; a shallowRef would not notice a single filter changed in
  // place.
  const applied = shallowRef<TodoFilters>({ ...options.initial });
  const meta = shallowRef<TodoListMeta>();
  const marks = shallowRef<ReadonlyMap<string, TodoMarkReceipt>>(new Map());
  const marksFailed = ref(false);
  const guard = createRepeatGuard();
  /** One for each load, whose marks no longer count after the next. */
  const turns = createTurns();

  const loader = useListQuery<SalesTodo>({
    describeFailure: (error) =>
      error instanceof TodoSnapshotMismatch
        ? { kind: 'unavailable', message: MOBILE_COPY.serviceUnavailable, situation: 'unavailable' }
        : describeMobileReadFailure(error),
    fetch: async ({ batch, onRetry, signal }) => {
      const config = { crmOnRetry: onRetry, signal };
      const { data } = await read(batch, config);
      // More batches exist for one kind only: with a batch size of 20 and a total of 45, batch 2
      // gives 40 < 45 and goes on, batch 3 gives 60 and stops. Without a kind the list ends after
      // the first answer, even when the total is higher.
      const { items, total } = data;
      return {
        hasMore: applied.value.type !== '' && batch * LIST_BATCH_SIZE < total,
        items,
        total,
      };
    },
    itemKey: todoItemKey,
  });
  // Ending the turn first makes marks that are still on their way count for nothing.
  onScopeDispose(() => {
    turns.end();
    loader.dispose();
  });

  return {
    applied,
    apply,
    loader,
    loadMore: loader.loadMore,
    markOf: (todo: SalesTodo) => marks.value.get(todoMarkKey(todo)),
    marksFailed,
    meta,
    reload,
  };

  async function read(batch: number, config: CrmRequestConfig): Promise<SalesTodoSnapshot> {
    // Taken before the first await, so that it belongs to the load that asked and not to one begun
    // meanwhile.
    const isCurrent = turns.current();
    const size = applied.value.type ? LIST_BATCH_SIZE : ALL_SIZE;
    const query = buildTodoQuery(applied.value, batch, size);
    const snapshot = await querySalesTodosApi(query, config);
    // Checked before anything is written: an answer to another query changes neither totals nor
    // marks, and the loader gets the error.
    if (!matchesTodoQuery(snapshot, query)) throw new TodoSnapshotMismatch();
    // A late answer is still returned to the loader, but leaves the totals and marks alone.
    if (isCurrent()) {
      const { data, scope } = snapshot;
      const { counts, generatedAt, items, total } = data;
      meta.value = { counts, generatedAt, scope, total };
      if (isNarrowedTodoScope(snapshot, query)) void options.onScopeNarrowed();
      // Not awaited, so the cards need not wait; readMarks catches a failed request itself.
      void readMarks(items, isCurrent);
    }
    return snapshot;
  }

  /** The cards stand without their marks meanwhile. */
  async function readMarks(todos: readonly SalesTodo[], isCurrent: () => boolean): Promise<void> {
    if (todos.length === 0) return;
    const keys = todos.map(({ entityId, type }) => ({ entityId, type }));
    try {
      const states = await todoMarkStatesApi(keys);
      // An answer that is no array leaves the marks as they were.
      if (!isCurrent() || !Array.isArray(states)) return;
      const found = states.filter(({ key }) => key).map((state) => [todoMarkKey(state.key), state]);
      // A new map, as the shallowRef does not see entries added in place. Marks of earlier batches
      // stay, and for the same key the newer state wins.
      marks.value = new Map([...marks.value, ...(found as [string, TodoMarkReceipt][])]);
    } catch {
      if (isCurrent()) marksFailed.value = true;
    }
  }

  /** True when the list then stands. */
  async function reload(how?: ListReload): Promise<boolean> {
    // Ending the turn comes before taking the new one, so that this reload is current and loads
    // before it are not.
    turns.end();
    const isCurrent = turns.current();
    guard.record(signature());
    marks.value = new Map();
    marksFailed.value = false;
    await loader.reload(how);
    // A newer reload has taken over; status and totals are now its concern.
    if (!isCurrent()) return false;
    const { failure, status } = loader.state;
    if (status === 'error') {
      // After a failure the same filters may be tried again at once.
      guard.forget();
      meta.value = undefined;
    }
    // Cards can be ready and still carry a failure, so both are asked.
    return status === 'ready' && !failure;
  }

  /** The same filters again within a moment load nothing. */
  async function apply(filters: TodoFilters): Promise<void> {
    // Taken before the filters are replaced; afterwards the comparison would find them equal every
    // time.
    const before = signature();
    applied.value = { ...filters };
    const same = signature() === before;
    if (same && loader.state.status !== 'error' && guard.repeat(before)) return;
    // Cards of another kind or scope do not stay in sight.
    if (!same) loader.reset();
    await reload();
  }

  function signature(): string {
    return listQuerySignature(applied.value, '');
  }
}
