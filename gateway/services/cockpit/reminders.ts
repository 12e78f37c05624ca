/*
 * Serves a page of sales to-dos with their counts. The to-do book supplies the to-dos, and the
 * metric records of leads, customers, opportunities and the pool lend them the owner, source and
 * status they do not carry themselves. The filters on those three fields therefore run after the
 * two have been joined.
 */
import type { BiQuery, BiTodoItem, BiTodoPage } from '../../../src/api/bi/bi-analytics';
import type { SalesTodo } from '../../../src/api/sales/todo-rules';
import { normalizeDataScope } from '../../../src/framework/auth/data-scopes';
import { daysBetween, shanghaiToday } from '../../../src/shared/date-range';
import { pageOf } from '../../core/paging';
import type { Gateway, GatewayUser } from '../../core/types';
import { expectScope } from '../metrics/metric-book';
import { metricRecords } from '../metrics/metric-records';
import { countTodos, todoBook } from '../todos/todo-book';
import { checkedQuery, cockpitPath, cockpitReaders } from './figures';

const poolRiskDays = 7;

/** The to-dos of the sales staff that fall due before the end of a period. */
export function registerReminders(gateway: Gateway): void {
  const book = gateway.part(todoBook);
  const records = gateway.part(metricRecords);

  gateway.post<BiQuery, BiTodoPage>(
    `${cockpitPath}/todos`,
    ({ body, query: asked, user }) => {
      const query = checkedQuery({ ...body, dimension: 'NONE' });
      const found = remindersOf(user, query);
      const type = asked.get('type');
      const { items, total } = pageOf(
        found.filter((todo) => !type || todo.type === type),
        asked,
      );
      // The counts come from the list before the type filter, so picking one type does not blank
      // the counts of the others.
      return { counts: countTodos(found), items, total };
    },
    cockpitReaders,
  );

  function remindersOf(user: GatewayUser, query: BiQuery): BiTodoItem[] {
    const { end, owner, source, status } = query;
    expectScope(user, query.scope);
    // Days from today in Shanghai up to the exclusive end of the period, or 0 where no difference
    // can be worked out.
    const horizonDays = daysBetween(shanghaiToday(gateway.clock.now()), end) ?? 0;
    const scope = normalizeDataScope(query.scope) ?? 'SELF';
    // Keyed by entity id. If an id occurs twice the later record wins, so the pool has the last
    // word.
    const known = new Map(
      [
        records.leadsOf(user),
        records.customersOf(user),
        records.opportunitiesOf(user),
        // Nobody's now: counted for who had them last, as in the figures of the pool
        records.pooledOf(user),
      ]
        .flat()
        .map((record) => [record.entityId, record]),
    );
    // The owner on the to-do itself goes before that of the record. The source comes from the
    // record alone and is empty without one.
    const reminderOf = ({ factVersion: _, ...todo }: SalesTodo): BiTodoItem => ({
      ...todo,
      owner: todo.owner ?? known.get(todo.entityId)?.owner ?? '',
      source: known.get(todo.entityId)?.source ?? '',
      status: known.get(todo.entityId)?.status ?? statusOf(todo),
    });
    // The end is exclusive, so a to-do due on that very day is left out. The start of the period
    // sets no lower limit here.
    return book
      .todosOf(user, { horizonDays, poolRiskDays, scope })
      .filter(({ dueDay }) => dueDay < end)
      .map(reminderOf)
      .filter((todo) => !owner || todo.owner === owner)
      .filter((todo) => !status || todo.status === status)
      .filter((todo) => !source || todo.source === source);
  }
}

/**
 * Used where no known record gives a status. The kind of to-do then tells it: an expiring contract
 * counts as approved, other work on anything but a customer as waiting for approval.
 */
function statusOf({ entityType, type }: SalesTodo): string {
  if (entityType === 'CUSTOMER') return 'ACTIVE';
  return type === 'CONTRACT_EXPIRING' ? 'APPROVED' : 'PENDING_APPROVAL';
}
