/*
 * Checks the path from figures to lists with plain inputs and no requests: which tiles show, which
 * query a tile or stage leads to, which scope an answer may claim, and how due instants become
 * counts. One fixed Friday serves as today throughout, so the week runs from 14 to 20 December.
 */
import { expect, it } from 'vitest';

import type { WorkbenchItem } from '@/api/sales/sales-workbench';

import { relativeDayLabel, summarizeWorkbench } from './follow-summary';
import { stageLocation, tileLocation, visibleOverviewTiles } from './overview-figures';
import {
  matchAnswerScope,
  overviewCaption,
  overviewScopeLabel,
  overviewScopeOptions,
} from '../overview-scope';

const today = '2026-12-18';
/**
 * This is 09:30 in Shanghai, on the same day as today.
 */
const asOf = '2026-12-18T01:30:00.000Z';

it('fills the place of a closed page with the leads of the week', () => {
  // Opens every path but the closed one; an empty argument equals no path, so all are open.
  const keys = (closed: string) =>
    visibleOverviewTiles((path) => path !== closed).map(({ key }) => key);
  const opportunities = ['opportunities-pipeline', 'opportunities-won'];
  expect(keys('')).toEqual(['leads-new', 'customers-active', ...opportunities]);
  expect(keys('/sales/customers')).toEqual(['leads-new', ...opportunities, 'leads-week']);
  // The fallback tile shares the path of the leads, so closing that page removes both and only
  // three tiles are left.
  expect(keys('/sales/leads')).toEqual(['customers-active', ...opportunities]);
});

it('leads from a figure to the records that it counted', () => {
  const source = { asOf, source: 'overview' };
  expect(tileLocation('leads-new', 'SELF', { asOf, today, value: 12 })).toEqual({
    path: '/sales/leads',
    query: { ...source, metric: 'leads-new', metricValue: '12', owner: 'SELF', status: 'NEW' },
  });
  // The week starts on Monday the 14th, and DEPT goes into the query under the server's name for
  // it.
  expect(tileLocation('leads-week', 'DEPT', { today }).query).toMatchObject({
    from: '2026-12-14',
    scope: 'DEPARTMENT',
    to: today,
  });
  expect(stageLocation('PROPOSAL', 'TENANT', asOf).query).toEqual({
    ...source,
    metric: 'opportunities-stage',
    scope: 'TENANT',
    status: 'PROPOSAL',
  });
});

it('names the scope, and takes no answer that is wider', () => {
  const caption = overviewCaption(overviewScopeLabel('DEPT', ['销售一部']), '09:30', { count: 8 });
  expect(caption).toBe('8 个 · 本部门（销售一部） · 截至 09:30');
  expect(overviewScopeOptions(['SELF', 'TENANT'], ['甲']).map(({ label }) => label)).toEqual([
    '本人',
    '本租户',
  ]);
  expect(matchAnswerScope('SELF', 'TENANT')).toBe('SELF');
  expect(matchAnswerScope('DEPT', 'SELF')).toBe('SELF');
  expect(matchAnswerScope('DEPT', 'TENANT')).toBeUndefined();
  // toString is a name that every plain object inherits, so a mere lookup by key would find
  // something; it must not pass as a scope.
  expect(matchAnswerScope('TENANT', 'toString')).toBeUndefined();
});

it('counts payments and visits by their days in Shanghai', () => {
  // The cast allows items without the fields that these cases do not need, such as entityId.
  const item = (type: WorkbenchItem['type'], dueAt: string, ownerUserId = '2001') =>
    ({ dueAt, ownerUserId, reference: dueAt.slice(0, 10), type }) as WorkbenchItem;
  // Shanghai is eight hours ahead of UTC: 15:59 on the 17th is still 23:59 that day and overdue,
  // while 16:00 is already the 18th. Likewise the visit at 16:00 on the 20th falls on Monday the
  // 21st, outside the week.
  const items = [
    item('PAYMENT_PLAN_DUE', '2026-12-17T15:59:00Z'),
    item('PAYMENT_PLAN_DUE', '2026-12-17T16:00:00Z'),
    item('PAYMENT_APPROVAL_PENDING', '2026-12-01T00:00:00Z', '2002'),
    item('CUSTOMER_VISIT_DUE', '2026-12-20T15:59:00Z'),
    item('CUSTOMER_VISIT_DUE', '2026-12-20T16:00:00Z'),
    item('CUSTOMER_VISIT_DUE', '2026-12-19T00:00:00Z'),
    item('CUSTOMER_VISIT_DUE', '2026-12-15T00:00:00Z'),
  ];
  const answer = { items, scope: 'DEPT' as const, truncated: false };
  expect(summarizeWorkbench(answer, today)).toMatchObject({
    paymentApproval: 1,
    paymentOverdue: 1,
    payments: [{ day: '2026-12-17' }, { day: '2026-12-18' }],
    visitNext: { day: '2026-12-19' },
    visitOverdue: 1,
    visitOverdueDays: 3,
    visitWeek: 2,
  });
  // The only approval belongs to 2002, so picking 2001 drops it. Under SELF the same owner filters
  // nothing and it counts again.
  expect(summarizeWorkbench(answer, today, '2001').paymentApproval).toBe(0);
  const own = summarizeWorkbench({ ...answer, scope: 'SELF' }, today, '2001');
  expect(own.paymentApproval).toBe(1);
  const days = [today, '2026-12-19', '2026-12-20', 'soon'];
  expect(days.map((day) => relativeDayLabel(day, today))).toEqual(['今天', '明天', '周日', 'soon']);
});
