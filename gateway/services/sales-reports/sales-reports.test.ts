/*
 * Runs the report routes together with the services that supply their figures, on a gateway whose
 * clock the tests can move. The first test follows a sample report to its handoff, the second
 * checks currencies and the month of the target, and the third takes one new report from creation
 * to confirmation. The steps of the third build on each other: key, id and revision are carried
 * from call to call.
 */
import { expect, it } from 'vitest';

import type {
  SalesReportDraft,
  SalesReportHandoff,
  SalesReportPage,
} from '../../../src/api/agent/sales-reports';
import { localizeReportText } from '../../../src/api/agent/report-text';
import { staff } from '../../core/people';
import { openServices } from '../../testing';
import { registerCustomers } from '../customers';
import { registerFollowUps } from '../follow-ups';
import { registerLeads } from '../leads';
import { metricBook } from '../metrics/metric-book';
import { registerOpportunities } from '../opportunities';
import { registerTrade } from '../trade';
import { registerSalesReports } from './index';
import { salesReportBook, salesReportSample } from './report-book';

const { manager, sales, tenantAdmin } = staff;
const root = '/crm-agent/v1/agent-drafts/sales-reports';
const services = [
  registerCustomers,
  registerFollowUps,
  registerLeads,
  registerOpportunities,
  registerTrade,
  registerSalesReports,
];

it('hands a confirmed report of one’s own to the staff reports, with the figures of its day', async () => {
  // Only these two people exist here, which decides how many samples are drawn up.
  const { as, gateway } = openServices(services, [sales, manager]);
  const pathOf = (index: number) => `${root}/${salesReportSample(index)}/handoff`;
  const { answer } = await as(sales)('GET', pathOf(0));
  const handoff = answer as SalesReportHandoff;
  expect(handoff).toMatchObject({
    businessDate: '2026-12-07',
    periodType: 'WEEKLY',
    sourceDraftId: salesReportSample(0),
    title: '销售周报 2026-12-07 至 2026-12-13',
  });
  const query = { currency: 'CNY', dimension: 'NONE', scope: 'SELF' } as const;
  // The expected number is asked from the metric book for the same week, with the exclusive end,
  // so the test does not depend on a fixed count.
  const { value } = gateway
    .part(metricBook)
    .report('FOLLOW_UP_COUNT', sales, { ...query, end: '2026-12-14', start: '2026-12-07' });
  const text = localizeReportText(handoff.content);
  expect(text).toContain(`- 跟进次数：${value}\n`);
  // Four capitals in a row would be a code left untranslated, such as SELF or WEEKLY. CNY has
  // three and may stay.
  expect(text).not.toMatch(/[A-Z]{4}/);

  // Sample 1 is still a draft, hence a conflict; the manager is not the author of sample 0 and is
  // told it does not exist.
  expect((await as(sales)('GET', pathOf(1))).status).toBe(409);
  expect((await as(manager)('GET', pathOf(0))).status).toBe(404);
  // Four of the five samples: the tenant administrator's is skipped because that user was not
  // opened.
  expect(gateway.part(salesReportBook).of(sales.tenantId ?? '')).toHaveLength(4);
});

it('names every currency, and the target of the month that has begun', async () => {
  const { as, gateway } = openServices(services);
  const contentOf = async (referenceDate: string) => {
    // A fresh key for each call, as a repeated one would bring back the earlier report instead of
    // a new text.
    const request = { idempotencyKey: crypto.randomUUID(), reportType: 'WEEKLY', scope: 'SELF' };
    return (
      (await as(sales)('POST', root, { ...request, referenceDate })).answer as SalesReportDraft
    ).content;
  };
  const amounts = /PAYMENT_AMOUNT：54,807.15 CNY，另 15,120.00 USD，当月目标/;
  expect(await contentOf('2026-11-18')).toMatch(amounts);
  // The week ends in January.
  gateway.clock.advance(Date.parse('2026-12-30T10:00:00+08:00') - gateway.clock.now());
  // The clock now stands in December while the week runs from 2026-12-28 to 2027-01-03, so the
  // target must be December's and not January's.
  expect(await contentOf('2026-12-30')).toMatch(/当月目标 180,000.00 CNY，当月完成率 93.23%/);
});

it('makes one report of a key, which its author explains and confirms as it was seen', async () => {
  const { as } = openServices(services, [sales, manager, tenantAdmin]);
  const call = as(sales);
  const idempotencyKey = crypto.randomUUID();
  const request = { idempotencyKey, referenceDate: '2026-12-17', reportType: 'WEEKLY' };
  // The total is compared before and after, so the samples that are already in the book do not
  // matter.
  const listed = async (by = call, scope = 'SELF') =>
    ((await by('GET', `${root}?scope=${scope}&page=0&size=20`)).answer as SalesReportPage).total;
  const before = await listed();
  // Before the report is made the key has no receipt.
  expect((await call('GET', `${root}/operation?key=${idempotencyKey}`)).status).toBe(404);

  const made = await call('POST', root, { ...request, scope: 'SELF' });
  const { id } = made.answer as SalesReportDraft;
  expect(made.answer).toMatchObject({ endDateExclusive: '2026-12-21', startDate: '2026-12-14' });
  // Sending the same key again must answer with the first report. The id and the total, which
  // grows by one, both prove it.
  const again = await call('POST', root, { ...request, scope: 'SELF' });
  const found = await call('GET', `${root}/operation?key=${idempotencyKey}`);
  expect([again, found].map(({ answer }) => (answer as SalesReportDraft).id)).toEqual([id, id]);
  expect(await listed()).toBe(before + 1);
  // This needs its own key, so that the scope is judged and no earlier answer is returned.
  const tenantWide = { ...request, idempotencyKey: crypto.randomUUID(), scope: 'TENANT' };
  expect((await call('POST', root, tenantWide)).status).toBe(403);

  const requestId = crypto.randomUUID();
  const explanation = { expectedRevision: 0, notes: '下周回访。', reason: '补充计划', requestId };
  const saved = await call('POST', `${root}/${id}/commentary`, explanation);
  expect(saved.answer).toMatchObject({ notes: '下周回访。', requestId, revision: 1 });
  const receipt = await call('GET', `${root}/${id}/commentary/receipts/${requestId}`);
  expect(receipt.answer).toEqual(saved.answer);
  const confirm = (expectedRevision: number, by = call) =>
    by('POST', `${root}/${id}/confirm`, { expectedRevision, requestId: crypto.randomUUID() });
  // Even a tenant administrator cannot confirm for somebody else, though the same user may read
  // the report further down.
  expect((await confirm(1, as(tenantAdmin))).status).toBe(404);
  // Saving the explanation raised the revision to 1, so 0 is outdated.
  expect((await confirm(0)).status).toBe(409);
  expect((await confirm(1)).answer).toMatchObject({ status: 'CONFIRMED' });

  // The revision is right this time; the refusal comes from the report being confirmed.
  const late = { ...explanation, expectedRevision: 1, requestId: crypto.randomUUID() };
  expect((await call('POST', `${root}/${id}/commentary`, late)).status).toBe(409);
  expect((await as(manager)('GET', `${root}/${id}`)).status).toBe(404);
  expect((await as(tenantAdmin)('GET', `${root}/${id}`)).status).toBe(200);
  expect(await listed(as(tenantAdmin), 'TENANT')).toBeGreaterThan(before);
});
