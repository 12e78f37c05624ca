import { describe, expect, it } from 'vitest';
import type { LocationQuery } from 'vue-router';

import type { TodoMarkReceipt } from '@/api/sales/todo-mark-rules';
import type { SalesTodo, SalesTodoType } from '@/api/sales/todo-rules';

import { todoMarkLabel } from '../todo-mark-texts';
import { restoreTodoFilters } from './todo-filters';
import {
  groupTodosByType,
  todoActionItems,
  todoDueBadge,
  todoEmptyDescription,
  todoMarkTag,
  todoPrimaryActionKind,
  todoSummaryLine,
} from './todo-mobile';

/**
 * 09:30 on 18 December in Shanghai, the same day that the badge tests use as their reference.
 */
const now = Date.parse('2026-12-18T01:30:00Z');
const todo = (type: SalesTodoType, more: Partial<SalesTodo> = {}): SalesTodo => ({
  dueDay: '2026-12-18',
  entityId: '7b0f6c52-3f1e-4c8a-9d27-5e1a90c4b6d8',
  entityType: 'CUSTOMER',
  factVersion: 'a',
  label: '合肥庐阳医疗器械有限公司',
  owner: '2001',
  reason: '',
  type,
  ...more,
});
const mark = (more: Partial<TodoMarkReceipt> = {}): TodoMarkReceipt => ({
  action: 'SNOOZE',
  changedAt: '2026-12-17T00:00:00Z',
  expiresAt: '2026-12-24T16:30:00Z',
  factVersion: 'a',
  key: { entityId: todo('POOL_RISK').entityId, type: 'POOL_RISK' },
  reason: '',
  requestId: '',
  ...more,
});

it('restores the filters of a link as far as the user may have them', () => {
  const tiers = ['SELF', 'DEPT'] as const;
  const defaults = { horizonDays: 0, poolRiskDays: 7, scope: 'SELF', type: '' };
  expect(restoreTodoFilters({ scope: 'department' }, tiers)).toEqual({
    ...defaults,
    scope: 'DEPT',
  });
  // TENANT is not among the tiers, so the scope falls back to SELF while the valid type is kept.
  expect(restoreTodoFilters({ scope: 'TENANT', type: 'POOL_RISK' }, tiers)).toEqual({
    ...defaults,
    type: 'POOL_RISK',
  });
  // Equal to the defaults but not null, because the link did name a valid horizon.
  expect(restoreTodoFilters({ horizonDays: '0' }, tiers)).toEqual(defaults);
  // Nothing usable in any of them: no parameter, an unlisted number, an empty scope, and an array
  // where a string is needed.
  const none: LocationQuery[] = [{}, { horizonDays: '15' }, { scope: '' }, { type: ['POOL_RISK'] }];
  for (const query of none) expect(restoreTodoFilters(query, tiers)).toBeNull();
});

// Days count from 18 December, so the 11th gives 7 days of waiting. The approval due on the 19th
// shows that a day ahead counts as no waiting and reads "今天提交".
it.each([
  ['CONTACT_LEAD', '2026-12-17', '逾期 1 天', 'danger'],
  ['CONTRACT_EXPIRING', '2026-12-16', '已到期 2 天', 'danger'],
  ['CONTRACT_EXPIRING', '2026-12-18', '今天', 'warning'],
  ['CONTACT_CUSTOMER', '2026-12-21', '3 天后', 'neutral'],
  ['PAYMENT_APPROVAL', '2026-12-19', '今天提交', 'warning'],
  ['INVOICE_APPROVAL', '2026-12-14', '等待 4 天', 'warning'],
  ['ASSIGN_LEAD', '2026-12-18', '今天新增', 'neutral'],
  ['ASSIGN_CUSTOMER', '2026-12-11', '待分配 7 天', 'neutral'],
  ['POOL_RISK', '2026-12-04', '在公海 14 天', 'neutral'],
] as const)('a %s of %s reads "%s"', (type, dueDay, label, semantic) => {
  expect(todoDueBadge(todo(type, { dueDay }), '2026-12-18')).toMatchObject({ label, semantic });
  // Without a due day there is nothing to count, whatever the kind.
  expect(todoDueBadge(todo(type, { dueDay: '' }), '2026-12-18')).toBeUndefined();
});

// Each row holds the receipt, the tag on the card and the longer label. The tag has one text for
// every lapsed mark, while the label tells changed facts from expiry. An unreadable expiry counts
// as expired.
it.each([
  [undefined, undefined, '未标记'],
  [mark({ action: 'RESET', expiresAt: null }), undefined, '未标记'],
  [mark(), '本人暂缓至 12-25', '本人暂缓'],
  [mark({ action: 'FALSE_POSITIVE' }), '本人标记误报至 12-25', '本人标记误报'],
  [mark({ factVersion: 'b' }), '原标记已失效', '原标记已失效（事实变化）'],
  [mark({ expiresAt: new Date(now - 1).toISOString() }), '原标记已失效', '原标记已到期'],
  [mark({ expiresAt: 'soon' }), '原标记已失效', '原标记已到期'],
])('tells the state of a mark on both faces', (given, tag, label) => {
  const risk = todo('POOL_RISK');
  expect(todoMarkTag(risk, given, now)?.label).toBe(tag);
  expect(todoMarkLabel(risk, given, now)).toBe(label);
  const keys = todoActionItems(risk, rights(false), given, now).map(({ key }) => key);
  // Resetting is offered exactly when the mark is active, which the tag shows by starting with
  // "本人"; no tag at all means false.
  expect(keys.includes('mark-reset')).toBe(tag?.startsWith('本人') ?? false);
});

/**
 * A function declaration, so it is hoisted and the tests above can use it.
 */
function rights(all: boolean) {
  return { assignCustomer: all, assignLead: all, claim: all, followUp: all, viewable: () => all };
}

describe('the first action of a card', () => {
  // The second column is the action with all rights, the third with none. POOL_RISK and
  // CONTRACT_EXPIRING keep "handle" without rights, because a personal mark can still be set.
  it.each([
    ['CONTACT_CUSTOMER', 'follow-up', undefined],
    ['ASSIGN_CUSTOMER', 'assign', undefined],
    ['ASSIGN_LEAD', 'assign', undefined],
    ['POOL_RISK', 'handle', 'handle'],
    ['CONTRACT_EXPIRING', 'handle', 'handle'],
    ['CONTRACT_APPROVAL', undefined, undefined],
  ] as const)('of a %s', (type, allowed, refused) => {
    expect(todoPrimaryActionKind(todo(type), rights(true))).toBe(allowed);
    expect(todoPrimaryActionKind(todo(type), rights(false))).toBe(refused);
  });

  it('is none where nothing could be done', () => {
    // Without a fact version no mark can be set either, so the list of actions is empty and the
    // button goes.
    const bare = { factVersion: '' };
    expect(todoPrimaryActionKind(todo('POOL_RISK', bare), rights(false))).toBeUndefined();
    // All rights are given here; it is the record type that has no follow-up route.
    const contract = todo('CONTACT_CUSTOMER', { entityType: 'CONTRACT' });
    expect(todoPrimaryActionKind(contract, rights(true))).toBeUndefined();
  });
});

it('shows the two earliest of each kind and names the kinds without any', () => {
  const days = ['2026-12-20', '2026-12-11', '2026-12-15'];
  const items = days.map((dueDay) => todo('CONTACT_LEAD', { dueDay }));
  // POOL_RISK has a count of 5 but no item among those given, so it still forms a group, with no
  // cards and more to see. The other eight of the ten kinds have no count and are named as empty.
  const { empty, groups } = groupTodosByType(items, { CONTACT_LEAD: 3, POOL_RISK: 5 });
  expect(groups.map(({ items: shown, more, type }) => [type, shown.length, more])).toEqual([
    ['CONTACT_LEAD', 2, true],
    ['POOL_RISK', 0, true],
  ]);
  expect(groups[0]?.items.map(({ dueDay }) => dueDay)).toEqual(['2026-12-11', '2026-12-15']);
  expect(empty).toHaveLength(8);
});

it('words the summary and the empty list', () => {
  const summary = { asOf: '09:30', loaded: 20, scope: 'DEPT', total: 32 } as const;
  expect(todoSummaryLine(summary)).toBe('共 32 项 · 本部门 · 截至 09:30');
  // With a type chosen, its name leads and the number already shown is added; without one, loaded
  // is left out.
  expect(todoSummaryLine({ ...summary, type: 'POOL_RISK' })).toBe(
    '公海滞留风险 · 共 32 项 · 已显示 20 项 · 本部门 · 截至 09:30',
  );
  const self = { scope: 'SELF' } as const;
  expect(todoEmptyDescription(self, ['SELF'], false)).toMatch(/^逾期跟进/);
  expect(todoEmptyDescription(self, ['SELF', 'TENANT'], true)).toMatch(/^您是租户管理员/);
  expect(todoEmptyDescription(self, ['SELF', 'DEPT', 'TENANT'], false)).toMatch(
    /“本部门”或“本租户”/,
  );
  // The administrator flag is set but changes nothing, since its text needs TENANT among the
  // tiers.
  expect(todoEmptyDescription(self, ['SELF', 'DEPT'], true)).toMatch(/切换到“本部门”可查看/);
  expect(todoEmptyDescription(self, ['SELF', 'TENANT'], false)).toMatch(/切换到“本租户”可查看/);
});
