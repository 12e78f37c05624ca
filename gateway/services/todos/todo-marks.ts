/*
 * Keeps the marks that users put on their to-dos, such as a snooze, and serves the routes to set
 * and read them. A mark is accepted only if the to-do book, worked out again at that moment, still
 * holds the entry with the same fact version. The marks live in memory by user and then by to-do
 * key, and the routes share them with putOff, which lists the to-dos that a running mark silences.
 */
import type { TodoKey, TodoMark, TodoMarkReceipt } from '../../../src/api/sales/todo-mark-rules';
import { canMarkTodo, isTodoMarkActive, todoMarkKey } from '../../../src/api/sales/todo-mark-rules';
import type { SalesTodo } from '../../../src/api/sales/todo-rules';
import { checkedReason } from '../../core/checked-reason';
import { conflict, forbidden, invalid } from '../../core/error';
import { findReceipt } from '../../core/receipt-answer';
import { isAdministrator } from '../../core/rights';
import type { Gateway, GatewayUser } from '../../core/types';
import { todoBook } from './todo-book';

const path = '/crm-api/v1/workbench-notifications/todo-feedback';
const options = { pages: ['/sales/workbench'] };
/** No list of to-dos looks further ahead, in days. */
const furthest = 365;

/** Everyone's own judgement of their to-dos, the latest one for each. */
export function todoMarkBook(gateway: Gateway) {
  const book = gateway.part(todoBook);
  const marks = new Map<string, Map<string, TodoMarkReceipt>>();
  // A user without marks gets a new map that is not stored yet; add puts it into marks, while
  // reading leaves no trace.
  const of = (userId: string) => marks.get(userId) ?? new Map<string, TodoMarkReceipt>();

  return { add, find, putOff };

  function add({ id }: GatewayUser, mark: TodoMarkReceipt): void {
    marks.set(id, of(id).set(todoMarkKey(mark.key), mark));
  }

  function find({ id }: GatewayUser, key: TodoKey): TodoMarkReceipt | undefined {
    return of(id).get(todoMarkKey(key));
  }

  /** The to-dos of which the user wants no reminder: the term runs, and nothing has changed since. */
  function putOff(user: GatewayUser): SalesTodo[] {
    const now = gateway.clock.now();
    // Passing the mark as its own to-do makes the facts agree trivially, so this tests the term
    // alone. With no running mark the costly list is not built.
    const running = [...of(user.id).values()].filter((mark) => isTodoMarkActive(mark, mark, now));
    if (running.length === 0) return [];
    // The widest thresholds, so that a marked entry is found whatever list it was marked in; 0
    // pool days takes in customers who entered the pool today.
    return book
      .todosOf(user, { horizonDays: furthest, poolRiskDays: 0, scope: 'TENANT' })
      .filter((todo) => isTodoMarkActive(todo, find(user, todo), now));
  }
}

export function registerTodoMarks(gateway: Gateway): void {
  const book = gateway.part(todoBook);
  const marks = gateway.part(todoMarkBook);

  gateway.post<TodoMark, TodoMarkReceipt>(
    path,
    ({ body, user }) => {
      const { action, expiresAt, factVersion, key, requestId } = body;
      const reason = checkedReason(body.reason);
      // Written as a negated comparison so that a missing or unreadable date, which parses to NaN,
      // is refused too. RESET needs no term.
      if (action !== 'RESET' && !(Date.parse(expiresAt ?? '') > gateway.clock.now())) {
        throw invalid({ expiresAt: '请选择标记有效期。' });
      }
      // A colleague's to-do is marked in the list of the department, under the own scope.
      const scope =
        body.scope === 'TENANT' || user.dataScopes.includes('TENANT') ? 'TENANT' : 'DEPT';
      // The thresholds come from the request, so the entry is looked for in a list cut like the
      // one the user judged; only the scope is replaced.
      const todo = book
        .todosOf(user, { ...body, scope })
        .find((entry) => todoMarkKey(entry) === todoMarkKey(key));
      if (!todo || todo.factVersion !== factVersion) {
        throw conflict('待办或业务事实已变化，请刷新后重新判断。');
      }
      // Pool entries have no owner and approvals come from the user's own tasks, so the ownership
      // rule of canMarkTodo does not apply to them.
      const own = todo.type === 'POOL_RISK' || todo.type.endsWith('_APPROVAL');
      if (!own && !canMarkTodo(scope, todo, user.id, isAdministrator(user))) throw forbidden();
      const changedAt = gateway.clock.iso();
      const mark = { action, changedAt, expiresAt, factVersion, key, reason, requestId };
      // A RESET is stored like other marks and replaces the earlier one for the same key; nothing
      // is deleted.
      marks.add(user, mark);
      return mark;
    },
    options,
  );

  // Keys without a mark are skipped, so the answer can be shorter than the question and has to be
  // matched by the key in each receipt. Marks whose term is over are returned as well.
  gateway.post<{ keys: TodoKey[] }, TodoMarkReceipt[]>(
    `${path}/states`,
    ({ body, user }) => body.keys.flatMap((key) => marks.find(user, key) ?? []),
    options,
  );

  gateway.get(
    `${path}/receipts/:requestId`,
    ({ params, user }) => {
      const receipt = findReceipt(gateway, user, { path, requestId: params.requestId });
      // Without a body: an error with one would say that the question itself failed.
      return receipt ? receipt.answer : new Response(null, { status: 404 });
    },
    options,
  );
}
