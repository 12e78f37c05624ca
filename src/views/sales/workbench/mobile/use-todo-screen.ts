/*
 * Ties the phone's to-do list to its surroundings: links with filters, remembered filters, data
 * scopes, rights, and the way to a record and back. Filter changes run through one function, which
 * remembers them, closes the open sheet and applies them to the list. Opening a to-do notes its
 * key and the count of its kind; on return the list is read again and compared with that note to
 * tell whether the to-do was dealt with. The watchers that run immediately come before the first
 * load, which starts only if the list is still idle.
 */
import { computed, onActivated, onDeactivated, ref, watch } from 'vue';

import { canMarkTodo } from '@/api/sales/todo-mark-rules';
import { todoCount, todoRecordRoute } from '@/api/sales/todo-rules';
import type { SalesTodo, SalesTodoType } from '@/api/sales/todo-rules';
import { message } from '@/components/controls';
import { recallQuery, rememberQuery } from '@/components/mobile/list/query/list-memory';
import { useUserStore } from '@/framework/stores';
import { refreshDataScopesNow, useDataScope, watchDataScopeTiers } from '@/records/data-scope';
import { hasAdminRole } from '@/framework/access/admin-role';
import { usePageTools } from '@/records/use-page-tools';
import type { PageLocation } from '@/shared/reminder-items';
import { useIdentityKey } from '@/framework/auth/identity-key';
import { useGoTo } from '@/shell/go-to';
import { onMobileSessionRestored } from '@/shell/mobile-shell';
import { phoneWorkplace } from '@/shared/phone-links';
import { useReadAgain } from '@/shell/read-again';

import { isTodoScopeAllowed, todoScopeOptions } from '../todo-scopes';
import { useOwnerNames } from '../use-owner-names';
import { defaultTodoFilters, restoreTodoFilters } from './todo-filters';
import { todoItemKey } from './todo-mobile';
import type { TodoFilters } from './todo-filters';
import type { TodoCapabilities } from './todo-mobile';
import { useTodoMobile } from './use-todo-mobile';

export type TodoScreen = ReturnType<typeof useTodoScreen>;
export type TodoSheet = '' | 'assign' | 'handle' | 'horizon' | 'mark' | 'more' | 'scope';

const PATH = '/sales/workbench';
const FILTER_KEYS = ['horizonDays', 'poolRiskDays', 'scope', 'type'];

/** The phone's to-dos with the filters over them, what may be done with each, and the ways to the records. */
export function useTodoScreen() {
  const page = usePageTools(PATH);
  const goTo = useGoTo();
  const user = useUserStore();
  const identity = useIdentityKey('|');
  const { tiers } = useDataScope();
  const owners = useOwnerNames();
  // The identity is a getter, so the filters are stored and recalled for whoever is signed in at
  // that moment.
  const memory = { identity: () => identity.value, key: 'WorkbenchTodos' };

  const userId = computed(() => String(user.userInfo?.userId ?? ''));
  const administrator = computed(() => hasAdminRole(user.userInfo?.roles));
  // Assigning takes the administrator role as well as the right to maintain the page; claiming and
  // following up take the right alone.
  const capabilities = computed((): TodoCapabilities => ({
    assignCustomer: administrator.value && page.maintain('/sales/customers'),
    assignLead: administrator.value && page.maintain('/sales/leads'),
    claim: page.maintain('/sales/customer-operations'),
    followUp: page.maintain('/sales/follow-ups'),
    viewable: (todo) => recordOf(todo) !== null,
  }));

  // Filters in a link come before remembered ones, and those before the defaults.
  const list = useTodoMobile({
    initial: askedFilters() ?? rememberedFilters() ?? defaultTodoFilters(),
    onScopeNarrowed: refreshDataScopesNow,
  });
  const { applied, loader, meta } = list;
  const sheet = ref<TodoSheet>('');
  /** The card from which the user is on the way to a record. */
  const leaving = ref('');
  // A plain variable, as nothing on the screen is drawn from it.
  let departure: undefined | { count: number; key: string; type: SalesTodoType };

  const noteRead = useReadAgain(reload, () => sheet.value !== '');
  watch(() => page.route.fullPath, followLink, { immediate: true });
  watchDataScopeTiers(
    () => tiers.value,
    () => {
      // When the data scopes change and the applied one is no longer among them, the list falls
      // back to SELF, which is allowed whatever the tiers.
      if (!isTodoScopeAllowed(applied.value.scope, tiers.value)) change({ scope: 'SELF' });
    },
  );
  // Runs at once too, since the first filters may already reach beyond the user's own records.
  watch(() => applied.value.scope, readOwners, { immediate: true });
  onActivated(comeBack);
  onDeactivated(() => (sheet.value = ''));
  onMobileSessionRestored(() => {
    // Other failures are left standing; a restored session only cures this one.
    if (loader.state.failure?.kind === 'session-expired') void reload();
  });
  // Skipped when a link has already started a load through followLink above.
  if (loader.state.status === 'idle') void reload();

  return {
    administrator,
    capabilities,
    change,
    identity,
    leaving,
    list,
    markable: (todo: SalesTodo) =>
      canMarkTodo(applied.value.scope, todo, userId.value, administrator.value),
    open,
    ownerName: owners.ownerName,
    ownersFailed: owners.failed,
    recordOf,
    reload,
    scopeOptions: computed(() => todoScopeOptions(tiers.value, administrator.value)),
    sheet,
    tiers,
  };

  function reload(): Promise<boolean> {
    noteRead();
    // The result tells whether the list stands, on which comeBack relies.
    return list.reload({ keepsPlace: true });
  }

  /** Every sheet is about what was shown before. */
  function change(part: Partial<TodoFilters>): void {
    const filters = { ...applied.value, ...part };
    rememberQuery(memory, { filters, keyword: '' });
    sheet.value = '';
    noteRead();
    void list.apply(filters);
  }

  function askedFilters(): null | TodoFilters {
    // The route is watched while another page may be showing, and the query of that page is not
    // meant for this list.
    return page.onThisPage() ? restoreTodoFilters(page.route.query, tiers.value) : null;
  }

  function rememberedFilters(): TodoFilters | undefined {
    const known = recallQuery<TodoFilters>(memory)?.filters;
    // The user may have lost the remembered scope since; then the defaults apply.
    return known && isTodoScopeAllowed(known.scope, tiers.value) ? known : undefined;
  }

  function followLink() {
    const asked = askedFilters();
    if (asked) change(asked);
    // Comes after the filters were read, as it takes them out of the address.
    void page.dropQuery(FILTER_KEYS);
  }

  function readOwners() {
    if (applied.value.scope !== 'SELF' && !owners.known.value) void owners.load();
  }

  function recordOf(todo: SalesTodo): null | PageLocation {
    const location = phoneWorkplace(todoRecordRoute(todo), page.granted);
    // The place found for the phone may differ from the record's own route, so its path is checked
    // as well.
    return location && page.granted(location.path) ? location : null;
  }

  /** Leaves for a page on which the to-do can be done with. */
  async function open(todo: SalesTodo, location: null | PageLocation | undefined): Promise<void> {
    // A second tap while the first is still on its way does nothing.
    if (!location || leaving.value) return;
    const key = todoItemKey(todo);
    leaving.value = key;
    // The count from before leaving, against which comeBack measures.
    departure = { count: todoCount(meta.value?.counts ?? {}, todo.type), key, type: todo.type };
    try {
      await goTo(location);
    } finally {
      // Cleared even when the navigation fails, or no card could be opened again. The departure
      // stays, as comeBack needs it.
      leaving.value = '';
    }
  }

  async function comeBack() {
    const left = departure;
    // Cleared before the reload, so that one departure is judged once. An activation without one,
    // such as the first, reads nothing here.
    departure = undefined;
    if (!left || !(await reload())) return;
    const gone = !loader.state.items.some((todo) => todoItemKey(todo) === left.key);
    // A missing card alone proves little, as it may just lie outside the loaded ones; the count
    // must have dropped too. With 5 before and 4 now the message appears, with 5 and 5 it does
    // not.
    if (gone && todoCount(meta.value?.counts ?? {}, left.type) < left.count) {
      void message.success('已处理，待办已更新');
    }
  }
}
