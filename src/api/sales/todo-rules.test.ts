/*
 * Checks that a snapshot of to-dos is accepted only if it fits its query, and who may mark a
 * to-do, under which scope and for how long. The shared to-do, query and counts fit together, and
 * answer() builds a valid snapshot from them, so each test changes just the part it is about.
 */
import { expect, it } from 'vitest';

import { isNarrowedTodoScope, matchesTodoQuery, todoRecordRoute } from './todo-rules';
import type { SalesTodo, SalesTodoQuery, SalesTodoSnapshot } from './todo-rules';
import { canMarkTodo, todoMarkExpiresAt, todoMarkScope } from './todo-mark-rules';

/**
 * The id has to be a UUID to be accepted, and the owner '2001' is the user that the marking cases
 * compare with.
 */
const todo: SalesTodo = {
  dueDay: '2026-12-18',
  entityId: 'AB0F6C52-3F1E-4C8A-9D27-5E1A90C4B6D8',
  entityType: 'CUSTOMER',
  label: '合肥庐阳医疗器械有限公司',
  owner: '2001',
  reason: '在公海停留 14 天，尚无人领取。',
  type: 'POOL_RISK',
};
const query: SalesTodoQuery = {
  horizonDays: 0,
  keyword: '',
  page: 1,
  poolRiskDays: 7,
  scope: 'DEPT',
  size: 2,
  type: '',
};
/**
 * The counts add up to 3, the total in answer(); change one and the other must follow.
 */
const counts = {
  ASSIGN_CUSTOMER: 0,
  ASSIGN_LEAD: 0,
  CONTACT_CUSTOMER: 0,
  CONTACT_LEAD: 2,
  CONTACT_OPPORTUNITY: 0,
  CONTRACT_APPROVAL: 0,
  CONTRACT_EXPIRING: 0,
  INVOICE_APPROVAL: 0,
  PAYMENT_APPROVAL: 0,
  POOL_RISK: 1,
};

/**
 * The first argument overrides fields inside data, the second those around it, including data as a
 * whole.
 */
function answer(data: object = {}, rest: object = {}): SalesTodoSnapshot {
  return {
    data: { counts, generatedAt: '', items: [todo], page: 1, size: 2, total: 3, ...data },
    horizonDays: 0,
    poolRiskDays: 7,
    ruleVersion: 'sales-todo-v2',
    scope: 'DEPT',
    timezone: 'Asia/Shanghai',
    ...rest,
  } as SalesTodoSnapshot;
}

it('takes an answer for its own query only, as a whole', () => {
  // Leaves out one kind. The case below lowers the total to 2 to match, so only the missing kind
  // can cause the refusal.
  const { POOL_RISK: _, ...nine } = counts;
  const accepted = [answer(), answer({}, { scope: 'SELF' })];
  // Most cases break one rule alone. 'toString' is an inherited property name and must not pass as
  // a scope, and the count of 1.5 comes with a total of 3.5 so that the sum still agrees.
  const refused = [
    null,
    'text',
    answer({}, { scope: 'TENANT' }),
    answer({}, { scope: 'toString' }),
    answer({}, { horizonDays: '0' }),
    answer({}, { timezone: 'UTC' }),
    answer({}, { ruleVersion: 'sales-todo-v3' }),
    answer({}, { data: undefined }),
    answer({ page: 2 }),
    answer({ total: 2 }),
    answer({ total: '3' }),
    answer({ counts: nine, total: 2 }),
    answer({ counts: { ...counts, OTHER: 0 } }),
    answer({ counts: { ...counts, POOL_RISK: 1.5 }, total: 3.5 }),
    answer({ items: [todo, todo, todo] }),
    answer({ items: [{ ...todo, entityId: '17' }] }),
    answer({ items: [null] }),
  ];
  expect(accepted.map((given) => matchesTodoQuery(given, query))).toEqual([true, true]);
  // Filtering instead of mapping makes a failure show the very answer that was wrongly accepted.
  expect(refused.filter((given) => matchesTodoQuery(given, query))).toEqual([]);

  // With a kind in the query the total must be the count of that kind: 1 for POOL_RISK, so the
  // usual 3 is refused.
  const one = { ...query, type: 'POOL_RISK' as const };
  expect(matchesTodoQuery(answer(), one)).toBe(false);
  expect(matchesTodoQuery(answer({ total: 1 }), one)).toBe(true);
  const other = [{ ...todo, type: 'CONTACT_LEAD' }];
  expect(matchesTodoQuery(answer({ items: other, total: 1 }), one)).toBe(false);
});

it('tells a narrower scope, and the page of payments and invoices', () => {
  expect(isNarrowedTodoScope(answer({}, { scope: 'SELF' }), query)).toBe(true);
  expect(isNarrowedTodoScope(answer(), query)).toBe(false);
  expect(todoRecordRoute({ ...todo, entityType: 'PAYMENT' })?.query?.tab).toBe('payments');
  expect(todoRecordRoute({ ...todo, entityType: 'INVOICE' })?.path).toBe('/sales/invoices');
});

// In a DEPT list being an administrator does not help: user '2002' is not the owner and may not
// mark. An empty user id never counts as the owner.
it.each([
  ['SELF', '2002', false, true, 'SELF'],
  ['DEPT', '2001', false, true, 'SELF'],
  ['DEPT', '2002', true, false, 'SELF'],
  ['DEPT', '', false, false, 'SELF'],
  ['TENANT', '2002', true, true, 'TENANT'],
  ['TENANT', '2002', false, false, 'SELF'],
] as const)(
  'marks in a %s list as user "%s", administrator: %s',
  (scope, user, admin, may, under) => {
    expect(canMarkTodo(scope, todo, user, admin)).toBe(may);
    expect(todoMarkScope(scope, admin)).toBe(under);
  },
);

it('a mark ends after whole days; a reset has no term', () => {
  const now = Date.parse('2026-01-01T00:00:00.000Z');
  // Seven times 86,400,000 ms from the given moment, so the time of day stays the same in UTC.
  expect(todoMarkExpiresAt('SNOOZE', 7, now)).toBe('2026-01-08T00:00:00.000Z');
  expect(todoMarkExpiresAt('RESET', 7, now)).toBeNull();
});
