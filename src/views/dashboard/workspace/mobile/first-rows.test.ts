/*
 * Feeds hand-made snapshots, approvals and schedules to the row builder and checks the wording,
 * order and number of rows. The clock is fixed, so each expected day count can be worked out from
 * the dates given. Several cases hold fewer items than their counts promise, which stands for a
 * page of to-dos that was cut off.
 */
import { expect, it } from 'vitest';

import { SALES_TODO_TYPE_LABELS } from '@/api/sales/todo-rules';
import type { SalesTodo, SalesTodoCounts, SalesTodoType } from '@/api/sales/todo-rules';
import type { ApprovalTask } from '@/api/workflow/approvals';

import { buildFirstRows, sampledTodoTypes } from './first-rows';
import type { FirstRowsInput, TodoSample } from './first-rows';

const today = '2026-12-18';
const userId = '2001';
/**
 * Without a label the type stands in for it, which is why CONTACT_LEAD turns up in a description
 * below.
 */
const todo = (type: SalesTodoType, dueDay: string, label: string = type) =>
  ({ dueDay, label, type }) as SalesTodo;

/**
 * The total is the sum of the counts, not the number of items: one item with a count of 3 makes a
 * cut-off page.
 */
function snapshotOf(items: SalesTodo[], counts: Partial<SalesTodoCounts>) {
  const none = Object.keys(SALES_TODO_TYPE_LABELS).map((type) => [type, 0]);
  const all = { ...Object.fromEntries(none), ...counts } as SalesTodoCounts;
  const total = Object.values(all).reduce((sum, count) => sum + count, 0);
  const data = { counts: all, generatedAt: '', items, page: 1, size: 100, total };
  const rest = { horizonDays: 0, ruleVersion: '', scope: 'SELF' as const, timezone: '' };
  return { ...rest, data, poolRiskDays: 7 };
}

/**
 * The default `now` is 09:00 in Shanghai on the day called `today`.
 */
const rowsOf = (
  items: SalesTodo[],
  counts: Partial<SalesTodoCounts>,
  more: Partial<FirstRowsInput> = {},
) =>
  buildFirstRows({
    canAssign: { customer: false, lead: false },
    now: Date.parse('2026-12-18T01:00:00Z'),
    snapshot: snapshotOf(items, counts),
    today,
    userId,
    ...more,
  });

it('tells what is due today, the next one by name', () => {
  const leads = [todo('CONTACT_LEAD', today, '苏州园区'), todo('CONTACT_LEAD', today)];
  expect(rowsOf(leads, { CONTACT_LEAD: 2 })).toEqual([
    {
      count: 2,
      description: '下一条：苏州园区',
      key: 'today-CONTACT_LEAD',
      priority: 3,
      target: { kind: 'todo', type: 'CONTACT_LEAD' },
      title: '2 条线索今天需跟进',
      tone: 'info',
    },
  ]);
});

it('counts overdue contacts of every type, and says when there may be more', () => {
  const lead = todo('CONTACT_LEAD', '2026-12-16');
  const customer = todo('CONTACT_CUSTOMER', '2026-12-14', '港联供应链');
  // Both items of two are there, so the number is exact. Two types are overdue, hence the empty
  // target type, and the 14th lies 4 days before the 18th.
  const [all] = rowsOf([lead, customer], { CONTACT_CUSTOMER: 1, CONTACT_LEAD: 1 });
  expect(all).toMatchObject({
    description: '最早逾期 4 天 · 港联供应链',
    target: { type: '' },
    title: '2 条跟进已逾期',
  });

  const many = { CONTACT_LEAD: 3 };
  // One lead of three was read and it is overdue, so the other two may be as well.
  const [atLeast] = rowsOf([lead], many);
  expect(atLeast).toMatchObject({ target: { type: 'CONTACT_LEAD' }, title: '至少 1 条跟进已逾期' });

  // The sample holds all three leads: 2 are overdue, which leaves 3 - 2 = 1 for today.
  const sample: TodoSample = { items: [lead, lead, todo('CONTACT_LEAD', today)], total: 3 };
  const titles = rowsOf([lead], many, { samples: new Map([['CONTACT_LEAD', sample]]) });
  expect(titles.map(({ title }) => title)).toEqual(['2 条跟进已逾期', '1 条线索今天需跟进']);
});

it('does not call contacts overdue that the page never reached', () => {
  const contract = todo('CONTRACT_EXPIRING', '2026-12-01', '年度框架');
  // The page ends with a contract due on the 1st, so nothing is known about the 4 leads. Both rows
  // have priority 1, and the larger count goes first.
  const rows = rowsOf([contract], { CONTACT_LEAD: 4, CONTRACT_EXPIRING: 2 });
  expect(rows.map(({ description, title }) => [title, description])).toEqual([
    ['4 条跟进今天或已逾期', '待办较多，点开查看最早的事项'],
    ['至少 1 份合同已到期', '最早 12-01 到期 · 年度框架'],
  ]);
  // ASSIGN_LEAD has a count but is not among the sampled types.
  expect(sampledTodoTypes(snapshotOf([contract], { ASSIGN_LEAD: 9, CONTACT_LEAD: 4 }))).toEqual([
    'CONTACT_LEAD',
  ]);
  // One item of one: the snapshot is complete and needs no sample.
  expect(sampledTodoTypes(snapshotOf([contract], { CONTRACT_EXPIRING: 1 }))).toEqual([]);
});

it('keeps the four most urgent rows', () => {
  const task = (createdAt: string, more: Partial<ApprovalTask> = {}) =>
    ({ approverUserId: userId, createdAt, status: 'PENDING', ...more }) as ApprovalTask;
  // Only the first two approvals are pending and this user's. The older has waited 2 days and 8.5
  // hours, told as 2 days. The schedule would be the fifth row and is cut off.
  const input: Partial<FirstRowsInput> = {
    approvals: [
      task('2026-12-17T16:30:00Z'),
      task('2026-12-15T16:30:00Z'),
      task('2026-12-01T00:00:00Z', { approverUserId: '2002' }),
      task('2026-12-01T00:00:00Z', { status: 'APPROVED' }),
    ],
    canAssign: { customer: true, lead: false },
    schedule: { total: 3 },
  };
  // The 5 unassigned leads yield no row, because `canAssign.lead` is false.
  const counts = { ASSIGN_CUSTOMER: 2, ASSIGN_LEAD: 5, POOL_RISK: 3 };
  const lead = [todo('CONTACT_LEAD', '2026-12-17')];
  const rows = rowsOf(lead, { ...counts, CONTACT_LEAD: 1 }, input);
  expect(rows.map(({ description, title }) => `${title}，${description}`)).toEqual([
    '至少 1 条跟进已逾期，最早逾期 1 天 · CONTACT_LEAD',
    '2 个审批等您处理，最早一笔已等待 2 天',
    '2 个客户待分配，尚未指定负责人',
    '3 个客户在公海超过 7 天，领取或分配后不再提示',
  ]);
  // Without a user id no approval counts as one's own, which leaves the schedule alone.
  const anonymous = rowsOf([], {}, { ...input, userId: '' });
  expect(anonymous.map(({ key }) => key)).toEqual(['schedule-today']);
});

// 06:00 UTC is 14:00 in Shanghai. A start that cannot be read is left out, and a blank title is
// replaced.
it.each([
  [undefined, '今天的日程都已开始'],
  [{ inProgress: true, startAt: '', title: ' 例会 ' }, '进行中：例会'],
  [{ inProgress: false, startAt: '2026-12-18T06:00:00Z', title: '' }, '下一个 14:00 未命名日程'],
  [{ inProgress: false, startAt: 'soon', title: '勘测' }, '下一个 勘测'],
])('words the next event %j', (next, description) => {
  expect(rowsOf([], {}, { schedule: { next, total: 1 } })[0]).toMatchObject({ description });
});

// At 09:00 on the 18th in Shanghai, these were handed in at 07:00 the same day, at 16:00 the day
// before, and 41 hours ago, which is one whole day.
it.each([
  ['2026-12-17T23:00:00Z', '最早一笔今天提交'],
  ['2026-12-17T08:00:00Z', '最早一笔昨天提交'],
  // Two calendar days, but not yet two whole ones, as in the list of approvals
  ['2026-12-16T08:00:00Z', '最早一笔已等待 1 天'],
])('tells how long the approval handed in at %s waits', (submittedAt, description) => {
  // With `createdAt` empty, the wording can only come from `submittedAt`.
  const task = { approverUserId: userId, createdAt: '', status: 'PENDING', submittedAt };
  const [row] = rowsOf([], {}, { approvals: [task as ApprovalTask] });
  expect(row).toMatchObject({ description });
});
