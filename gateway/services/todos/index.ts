/*
 * Serves the to-do list and the sales workbench, both read-only views computed for the user who
 * asks. Each handler reads its numbers from the query, narrows the scope to one the user holds
 * through heldScope, and lets its book find the entries before it cuts them to a page or a limit.
 * Registration also adds the routes for marks on to-dos.
 */
import type { SalesWorkbenchSnapshot } from '../../../src/api/sales/sales-workbench';
import { TODO_SCOPE_ORDER } from '../../../src/api/sales/todo-rules';
import type { SalesTodoSnapshot } from '../../../src/api/sales/todo-rules';
import { normalizeDataScope } from '../../../src/framework/auth/data-scopes';
import type { DataScope } from '../../../src/framework/types';
import { asked } from '../../core/asked';
import { pageOf } from '../../core/paging';
import type { Gateway, GatewayUser } from '../../core/types';
import { countTodos, todoBook } from './todo-book';
import { registerTodoMarks } from './todo-marks';
import { workbenchItems } from './workbench-items';

const path = '/crm-api/v1/sales-workbench';
/** The home page counts to-dos as well. */
const options = { pages: ['/sales/workbench', '/overview'] };
const day = 24 * 60 * 60 * 1000;

export function registerTodos(gateway: Gateway): void {
  const book = gateway.part(todoBook);
  const itemsOf = gateway.part(workbenchItems);

  gateway.get<never, SalesTodoSnapshot>(
    `${path}/todos`,
    ({ query, user }) => {
      // A missing parameter gives 0, since Number(null) is 0.
      const number = (key: string) => Number(query.get(key));
      const horizonDays = number('horizonDays');
      const poolRiskDays = number('poolRiskDays');
      const scope = heldScope(user, normalizeDataScope(query.get('scope')) ?? 'SELF');
      const { is, names } = asked(query);
      // The search by name applies before counting, the filter by type only to the page. So the
      // counts still show all types while one of them is selected.
      const found = book
        .todosOf(user, { horizonDays, poolRiskDays, scope })
        .filter(({ label }) => names(label));
      return {
        data: {
          ...pageOf(
            found.filter(({ type }) => is('type', type)),
            query,
          ),
          counts: countTodos(found),
          generatedAt: gateway.clock.iso(),
        },
        horizonDays,
        poolRiskDays,
        ruleVersion: 'sales-todo-v2',
        scope,
        timezone: 'Asia/Shanghai',
      };
    },
    options,
  );

  gateway.get<never, SalesWorkbenchSnapshot>(
    path,
    ({ query, user }) => {
      const horizonDays = Number(query.get('horizonDays'));
      // A missing limit, 0 or text that is no number falls back to 500.
      const limit = Number(query.get('limit')) || 500;
      // The copy keeps the sort from reordering the user's own scopes; the last one is then the
      // widest.
      const widest = [...user.dataScopes].sort(byReach).at(-1) ?? 'SELF';
      const chosen = normalizeDataScope(query.get('dataScope'));
      const scope = heldScope(user, chosen ?? widest);
      const all = itemsOf(user, scope, horizonDays, !chosen);
      const items = all.slice(0, limit);
      const counts: SalesWorkbenchSnapshot['counts'] = {};
      // Counts cover only the items returned: with 620 found and a limit of 500 they add up to
      // 500, and truncated is true.
      for (const { type } of items) counts[type] = (counts[type] ?? 0) + 1;
      return {
        counts,
        generatedAt: gateway.clock.iso(),
        horizonEnd: new Date(gateway.clock.now() + horizonDays * day).toISOString(),
        items,
        scope,
        truncated: all.length > items.length,
      };
    },
    options,
  );

  registerTodoMarks(gateway);
}

/**
 * Negative when the first scope is narrower, so sorting puts the widest last.
 */
const byReach = (one: DataScope, other: DataScope) =>
  TODO_SCOPE_ORDER[one] - TODO_SCOPE_ORDER[other];

/** The widest scope that the user has and that is no wider than the one asked for. */
function heldScope({ dataScopes }: GatewayUser, wanted: DataScope): DataScope {
  // The wanted scope itself passes, as its difference is 0. A user who holds nothing that narrow
  // gets SELF.
  const held = dataScopes.filter((scope) => byReach(scope, wanted) <= 0).sort(byReach);
  return held.at(-1) ?? 'SELF';
}
