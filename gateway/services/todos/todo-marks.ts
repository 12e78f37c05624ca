import type { TodoKey, TodoMark, TodoMarkReceipt } from '../../../src/api/sales/todo-mark-rules';
import { canMarkTodo, todoMarkKey } from '../../../src/api/sales/todo-mark-rules';
import { checkedReason } from '../../core/checked-reason';
import { conflict, forbidden, invalid } from '../../core/error';
import { findReceipt } from '../../core/receipt-answer';
import { isAdministrator } from '../../core/rights';
import type { Gateway } from '../../core/types';
import { todoBook } from './todo-book';

const path = '/crm-api/v1/workbench-notifications/todo-feedback';
const options = { pages: ['/sales/workbench'] };

/** Everyone's own judgement of their to-dos, the latest one for each. */
export function registerTodoMarks(gateway: Gateway): void {
  const book = gateway.part(todoBook);
  const marks = new Map<string, TodoMarkReceipt>();
  const keyOf = (userId: string, key: TodoKey) => `${userId} ${todoMarkKey(key)}`;

  gateway.post<TodoMark, TodoMarkReceipt>(
    path,
    ({ body, user }) => {
      const { action, expiresAt, factVersion, key, requestId } = body;
      const reason = checkedReason(body.reason);
      if (action !== 'RESET' && !(Date.parse(expiresAt ?? '') > gateway.clock.now())) {
        throw invalid({ expiresAt: '请选择标记有效期。' });
      }
      // A colleague's to-do is marked in the list of the department, under the own scope.
      const scope =
        body.scope === 'TENANT' || user.dataScopes.includes('TENANT') ? 'TENANT' : 'DEPT';
      const todo = book
        .todosOf(user, { ...body, scope })
        .find((entry) => todoMarkKey(entry) === todoMarkKey(key));
      if (!todo || todo.factVersion !== factVersion) {
        throw conflict('待办或业务事实已变化，请刷新后重新判断。');
      }
      const own = todo.type === 'POOL_RISK' || todo.type.endsWith('_APPROVAL');
      if (!own && !canMarkTodo(scope, todo, user.id, isAdministrator(user))) throw forbidden();
      const changedAt = gateway.clock.iso();
      const mark = { action, changedAt, expiresAt, factVersion, key, reason, requestId };
      marks.set(keyOf(user.id, key), mark);
      return mark;
    },
    options,
  );

  gateway.post<{ keys: TodoKey[] }, TodoMarkReceipt[]>(
    `${path}/states`,
    ({ body, user }) => body.keys.flatMap((key) => marks.get(keyOf(user.id, key)) ?? []),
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
