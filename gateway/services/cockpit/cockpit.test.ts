/*
 * Tests the figures of the cockpit mostly by holding answers against each other rather than
 * against fixed amounts, so they survive changes to the sample data. Requests go through a gateway
 * with the full set of services, as different members of staff, to show who may see or change
 * what. Each test opens its own gateway and, where needed, changes the directory, the tasks or a
 * user's pages in it. The checks on summary texts call namesOnly directly as well as through the
 * route.
 */
import { describe, expect, it } from 'vitest';

import type {
  BiCompletion,
  BiDetailPage,
  BiMetricReport,
  BiMonthlyTarget,
  BiPerformance,
  BiQuery,
  BiTargetHistoryEntry,
  BiTargetWrite,
  BiTodoPage,
} from '../../../src/api/bi/bi-analytics';
import type { DocumentPreviewResult } from '../../../src/api/document-preview';
import type { BiSummaryDocument, BiSummaryRequest } from '../../../src/api/bi/summary-documents';
import { directory } from '../../core/directory';
import { staff } from '../../core/people';
import { openServices } from '../../testing';
import { services } from '..';
import { metrics } from '../metrics/metric-definitions';
import { taskBook } from '../office-tasks/task-book';
import { namesOnly } from './summary-content';

const { colleague, manager, sales, tenantAdmin } = staff;
const bi = '/crm-api/v1/bi';
/**
 * December 2026; the end is the first day that no longer belongs to the period.
 */
const month: BiQuery = {
  currency: 'CNY',
  dimension: 'NONE',
  end: '2027-01-01',
  scope: 'DEPARTMENT',
  start: '2026-12-01',
};

function open() {
  const opened = openServices(services);
  // Sends a POST when a body is given and a GET otherwise, and insists on status 200, with the
  // answer shown on failure. Requests that are meant to be refused use the returned as instead.
  async function read<T>(who: typeof manager, path: string, body?: object): Promise<T> {
    const { answer, status } = await opened.as(who)(body ? 'POST' : 'GET', path, body);
    expect(status, JSON.stringify(answer)).toBe(200);
    return answer as T;
  }
  return { ...opened, read };
}

it('every figure of the overview is that of its report, its groups and its details', async () => {
  const { read } = open();
  const overview = await read<BiMetricReport[]>(manager, `${bi}/overview`, month);
  // Compares the order too: the overview lists its figures as the definitions are written down.
  expect(overview.map(({ definition }) => definition.code)).toEqual(Object.keys(metrics));
  for (const { definition, records, value } of overview) {
    const path = `${bi}/reports/${definition.code}`;
    // Takes the last dimension a metric offers; the total must not depend on how the report is
    // split.
    const query = { ...month, dimension: definition.dimensions.at(-1) };
    const report = await read<BiMetricReport>(manager, path, query);
    expect(report).toMatchObject({ records, value });
    const [group] = report.groups ?? [];
    // Without a group there are no details to compare, and the metric is done after the check of
    // its totals.
    if (!group) continue;
    // Built on the query that the report returned, so that the details cover the very same
    // selection as the group.
    const asked = { ...report.query, group: group.key };
    const details = await read<BiDetailPage>(manager, `${path}/details?page=1&size=10`, asked);
    // The total counts the whole group, even where it does not fit on the page of 10.
    expect(details.total).toBe(group.records);
  }
});

it('the completion of a month, its ranking and its target fit together', async () => {
  const { gateway, read } = open();
  const completion = await read<BiCompletion>(manager, `${bi}/completion/PAYMENT_AMOUNT`, month);
  const { entries } = await read<BiPerformance>(manager, `${bi}/performance/PAYMENT_AMOUNT`, month);
  const sum = entries.reduce((total, { actualValue }) => total + Number(actualValue), 0);
  // Adding amounts as numbers can leave tiny remainders, so the sum is brought to the two decimals
  // of the answer first.
  expect(sum.toFixed(2)).toBe(completion.actualValue);
  const rate = (Number(completion.actualValue) / Number(completion.targetValue)) * 100;
  // The rate is a percentage and may be rounded: a third given as 33.33 is about 0.0033 off and
  // passes.
  expect(Math.abs(Number(completion.completionRate) - rate)).toBeLessThan(0.01);
  // Ranks run from 1 without gaps or ties. With three entries the expected list is 1, 2, 3; a
  // fifth entry would fail.
  expect(entries.map(({ rank }) => rank)).toEqual([1, 2, 3, 4].slice(0, entries.length));

  // Who has left is ranked for as long as something was reached.
  const people = gateway.part(directory);
  people.changeStaff(people.member(colleague.id)?.staffId ?? '', { left: true });
  const isRanked = async (asked: BiQuery) => {
    const path = `${bi}/performance/PAYMENT_AMOUNT`;
    const ranking = await read<BiPerformance>(manager, path, asked);
    return ranking.entries.some(({ userId }) => userId === colleague.id);
  };
  // The month after the sample's present, in which the colleague has reached nothing and so drops
  // out of the ranking.
  const next = { ...month, end: '2027-02-01', start: '2027-01-01' };
  expect([await isRanked(month), await isRanked(next)]).toEqual([true, false]);
});

describe('a monthly target', () => {
  // The reason is empty, which is accepted for a new target but not for a change.
  const wanted: BiTargetWrite = {
    currency: 'CNY',
    metric: 'CONTRACT_AMOUNT',
    month: '2027-03',
    reason: '',
    scopeId: sales.id,
    scopeType: 'USER',
    value: '320000.5',
  };
  const listPath = `${bi}/targets?month=2027-03&currency=CNY`;

  it('is set once for all, changed with a reason, and read by whom it concerns', async () => {
    const { as, read } = open();
    const admin = as(tenantAdmin);
    expect((await as(manager)('POST', `${bi}/targets`, wanted)).status).toBe(403);
    expect((await admin('POST', `${bi}/targets`, wanted)).status).toBe(204);
    // The same target without an id is a second creation, and so a conflict.
    expect((await admin('POST', `${bi}/targets`, wanted)).status).toBe(409);

    const [target] = await read<BiMonthlyTarget[]>(sales, listPath);
    // Amounts come back with two decimals, however they were sent.
    expect(target?.targetValue).toBe('320000.50');
    // The target is set for the one salesperson, so a colleague gets an empty list and no refusal.
    expect(await read(colleague, listPath)).toEqual([]);

    // The version seen is sent along as updatedAt. The refused attempt without a reason leaves it
    // valid for the next one.
    const change = { ...wanted, expectedVersion: target?.updatedAt, id: target?.id, value: '5' };
    expect((await admin('POST', `${bi}/targets`, change)).status).toBe(400);
    const explained = { ...change, reason: '年度预算调整' };
    expect((await admin('POST', `${bi}/targets`, explained)).status).toBe(204);
    // Sent again unchanged, it names a version that the change before has replaced.
    expect((await admin('POST', `${bi}/targets`, explained)).status).toBe(409);
    const history = await read<BiTargetHistoryEntry[]>(
      sales,
      `${bi}/targets/${target?.id}/history`,
    );
    // Newest first, and each entry keeps the value that was set at the time.
    expect(history.map(({ action, targetValue }) => [action, targetValue])).toEqual([
      ['修改', '5.00'],
      ['新增', '320000.50'],
    ]);
    expect(history[0]?.changedAt).toBe('2026-12-18 10:00');
  });

  it('that is archived counts no more, and cannot be set anew', async () => {
    const { as, read } = open();
    const admin = as(tenantAdmin);
    await admin('POST', `${bi}/targets`, wanted);
    const [target] = await read<BiMonthlyTarget[]>(tenantAdmin, listPath);
    const seen = { ...wanted, expectedVersion: target?.updatedAt, reason: '用户确认归档目标' };
    expect((await admin('POST', `${bi}/targets/${target?.id}/archive`, seen)).status).toBe(204);
    expect(await read(tenantAdmin, listPath)).toEqual([]);
    // An archived target has left the list but still occupies its month, metric and person; the
    // message has to say why.
    expect((await admin('POST', `${bi}/targets`, wanted)).answer).toMatchObject({
      message: expect.stringContaining('已归档'),
    });
  });
});

it('reminders are due before the end of the period; their counts cover every kind', async () => {
  const { read } = open();
  const path = `${bi}/todos?page=1&size=100`;
  const all = await read<BiTodoPage>(manager, path, { ...month, end: '2026-12-20' });
  // Makes sure that the next check has something to look at, as it would also pass on an empty
  // list.
  expect(all.total).toBeGreaterThan(5);
  // Days written as year, month and day sort as text in the order of time.
  expect(all.items.every(({ dueDay }) => dueDay < '2026-12-20')).toBe(true);
  expect(Object.values(all.counts).reduce((sum, count) => sum + count, 0)).toBe(all.total);

  // What waits in the pool is answered for by who had it last, as the figures of the pool count it.
  const query = { ...month, owner: sales.id, scope: 'DEPARTMENT' };
  // The stock is asked for with an earlier end than the reminders, and the two counts must still
  // agree. Being above zero keeps them from agreeing on nothing.
  const long = { ...query, end: '2026-12-12' };
  const { value } = await read<BiMetricReport>(manager, `${bi}/reports/POOL_STOCK`, long);
  expect(value).toBeGreaterThan(0);
  expect((await read<BiTodoPage>(manager, path, query)).counts.POOL_RISK).toBe(value);
});

it('office figures are the own ones, and need the page behind them', async () => {
  const { as, gateway, read } = open();
  const path = '/crm-office/v1/office-analytics/TASK_CREATED';
  const query = { ...month, scope: 'TENANT' };
  const before = await read<BiMetricReport>(sales, path, query);
  gateway.part(taskBook).add({ ownerUserId: sales.id, title: '核对年度台账' });
  gateway.part(taskBook).add({ ownerUserId: colleague.id, title: '核对年度台账' });
  const after = await read<BiMetricReport>(sales, path, query);
  // Two tasks were added and one counts: even with the scope TENANT, the figure covers what the
  // user asking owns. Number turns a missing earlier value into 0.
  expect(after.value).toBe(Number(before.value) + 1);
  const withoutTasks = gateway.users.find(({ id }) => id === colleague.id);
  const pages = withoutTasks?.pages ?? {};
  // Splits the page off from the others, so the colleague keeps the remaining rights and the
  // refusal can be put down to this page.
  const { '/office/tasks': tasks = [], ...rest } = pages;
  if (withoutTasks) withoutTasks.pages = rest;
  expect((await as(colleague)('POST', path, query)).status).toBe(403);
  // The user was changed in place, so the pages are put back as they were.
  if (withoutTasks) withoutTasks.pages = { ...pages, '/office/tasks': tasks };
});

it.each([
  ['实收1.2万元', true],
  ['实收 1.15 万', true],
  ['实收11,500元', true],
  ['实收1.1万元', false],
])('%s for 11500.00: %s', (line, passes) => {
  // The cast lets the test leave out the other fields of a request and give the two lists of text
  // alone.
  const request = {
    executiveHighlights: [line],
    riskAndActions: [],
  } as unknown as BiSummaryRequest;
  // No metrics or people are given, so the one value decides.
  expect(namesOnly({ metrics: [], people: [], values: ['11500.00'] }, request)).toBe(passes);
});

it('a summary whose text names an amount of its own does not pass the check', async () => {
  const { as, read } = open();
  const path = `${bi}/summary-documents`;
  const request = {
    currency: 'CNY',
    endDateExclusive: '2027-01-01',
    executiveHighlights: ['重点客户全部续约，实收9.26万元'],
    requestId: crypto.randomUUID(),
    riskAndActions: [],
    scope: 'SELF',
    startDate: '2026-12-01',
  };
  await read(manager, path, request);
  // Replaces the text and takes a new requestId, so that it counts as a second request.
  const invented = { executiveHighlights: ['本月签约 880 万元'], requestId: crypto.randomUUID() };
  await read(manager, path, { ...request, ...invented });
  const listed = await read<BiSummaryDocument[]>(manager, path);
  // Each request yields two documents, and the later request is listed first. The invented amount
  // fails the DOCX, while the XLSX of the same request passes.
  expect(listed.map(({ compliancePassed, fileFormat }) => [fileFormat, compliancePassed])).toEqual([
    ['DOCX', false],
    ['XLSX', true],
    ['DOCX', true],
    ['XLSX', true],
  ]);
  const { preview } = await read<DocumentPreviewResult>(
    manager,
    `${path}/${listed[1]?.id}/preview`,
  );
  expect(preview?.sheets?.[0]?.headers).toContain('批准合同金额（CNY）');
  // Somebody else's document is answered as not found rather than forbidden.
  expect((await as(sales)('GET', `${path}/${listed[0]?.id}/preview`)).status).toBe(404);
});
