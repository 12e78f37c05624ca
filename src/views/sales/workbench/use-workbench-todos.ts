/*
 * Drives the to-do table: filters are typed in one place, become the query on search, and each
 * load of that query also reads the marks of the rows it brought. Scope rights are watched, and a
 * scope that is no longer allowed falls back to `SELF`. Returning to the window reloads the table
 * unless a to-do is open. Turning the page, searching and refreshing close the open to-do first,
 * while `readAgain` keeps it.
 */
import { computed, onDeactivated, reactive, ref, shallowRef } from 'vue';
import { useRouter } from 'vue-router';

import { canMarkTodo } from '@/api/sales/todo-mark-rules';
import { todoRecordRoute } from '@/api/sales/todo-rules';
import { querySalesTodosApi } from '@/api/sales/workbench-todos';
import type { SalesTodo, SalesTodoQuery } from '@/api/sales/todo-rules';
import { accessibleLocation } from '@/framework/access/palisk-routes';
import { onWindowReturn } from '@/framework/kept-page';
import { useAccessStore, useUserStore } from '@/framework/stores';
import { refreshDataScopesNow, useDataScope, watchDataScopeTiers } from '@/records/data-scope';
import { hasAdminRole } from '@/framework/access/admin-role';

import { isTodoScopeAllowed, todoScopeOptions } from './todo-scopes';
import { useTodoMarks } from './use-todo-marks';
import { useTodoSnapshot } from './use-todo-snapshot';

export type WorkbenchTodos = ReturnType<typeof useWorkbenchTodos>;

/**
 * A function, so that `filters` and `query` start as separate objects and a reset gets untouched
 * values.
 */
const defaults = (): SalesTodoQuery => ({
  horizonDays: 7,
  keyword: '',
  page: 1,
  poolRiskDays: 7,
  scope: 'SELF',
  size: 20,
  type: '',
});

/** The desktop table of to-dos, its filters and the to-do that is open. */
export function useWorkbenchTodos() {
  const access = useAccessStore();
  const router = useRouter();
  const user = useUserStore();
  const { tiers } = useDataScope();
  const userId = computed(() => String(user.userInfo?.userId ?? ''));
  const administrator = computed(() => hasAdminRole(user.userInfo?.roles));

  // What is being typed or chosen; it has no effect on the table until `search` copies it into
  // `query`.
  const filters = reactive(defaults());
  const query = shallowRef(defaults());
  const marks = useTodoMarks();
  const { failed, failure, items, load, loading, place, snapshot } = useTodoSnapshot({
    fetch: querySalesTodosApi,
    onNarrowed: refreshDataScopesNow,
    // After a failed load the answer is null, so an empty list goes to `read` and clears the old
    // marks.
    onSettled: (answer) => marks.read(answer?.data.items ?? []),
    query: () => query.value,
  });
  const shown = shallowRef<SalesTodo>();
  const open = ref(false);

  watchDataScopeTiers(() => tiers.value, fitScope);
  onDeactivated(close);
  onWindowReturn(
    () => void load(),
    () => !open.value,
  );
  void load();

  return {
    administrator,
    close,
    failed,
    failure,
    filters,
    items,
    loading,
    marks,
    markable: (todo: SalesTodo) =>
      canMarkTodo(query.value.scope, todo, userId.value, administrator.value),
    narrowed: computed(() => query.value.keyword !== '' || query.value.type !== ''),
    open,
    openRecord,
    place,
    query,
    readAgain,
    recordOf,
    // Wrapped so that arguments passed by an event handler do not reach `turnTo` as a page number.
    refresh: () => turnTo(),
    reset,
    scopeOptions: computed(() => todoScopeOptions(tiers.value, administrator.value)),
    search,
    show,
    shown,
    snapshot,
    turnTo,
  };

  function search(): Promise<boolean> {
    // A new object is needed because `query` is shallow: changing a property in place would not
    // update what depends on it.
    query.value = { ...filters, keyword: filters.keyword.trim() };
    return turnTo(1);
  }

  function reset(): Promise<boolean> {
    Object.assign(filters, defaults());
    return search();
  }

  function turnTo(page?: number, size?: number): Promise<boolean> {
    close();
    return load(page, size);
  }

  /** The open to-do stays open; its facts may be others by now. */
  async function readAgain(): Promise<void> {
    await load();
    const { entityId, type } = shown.value ?? {};
    shown.value =
      items.value.find((todo) => todo.entityId === entityId && todo.type === type) ?? shown.value;
  }

  function show(todo: SalesTodo) {
    shown.value = todo;
    open.value = true;
  }

  // `shown` keeps its to-do, so the content does not vanish along with the open state.
  function close() {
    open.value = false;
  }

  /** The page of the record, if the user may open it. */
  function recordOf(todo: SalesTodo) {
    return accessibleLocation(todoRecordRoute(todo), access.accessRoutes);
  }

  function openRecord(todo: SalesTodo) {
    const location = recordOf(todo);
    if (location) void router.push(location);
  }

  /** Without the right to it no scope stays chosen. */
  function fitScope() {
    // Filters and query are checked apart, since a scope may be chosen but not yet searched. If
    // only the filter is out of bounds, it is corrected without a reload.
    if (!isTodoScopeAllowed(filters.scope, tiers.value)) filters.scope = 'SELF';
    if (isTodoScopeAllowed(query.value.scope, tiers.value)) return;
    // Only the scope changes here; a keyword typed but not yet searched stays out of the query.
    query.value = { ...query.value, scope: 'SELF' };
    void turnTo(1);
  }
}
