import { expect, it } from 'vitest';

import type { SalesReportHandoff } from '../../../src/api/agent/sales-reports';
import { localizeReportText } from '../../../src/api/agent/report-text';
import { grant } from '../../core/pages';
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

const pages = { ...staff.sales.pages, ...grant(['/office/reports']) };
const sales = { ...staff.sales, pages };
const manager = { ...staff.manager, pages };

it('hands a confirmed report of one’s own to the staff reports, with the figures of its day', async () => {
  const { as, gateway } = openServices(
    [
      registerCustomers,
      registerFollowUps,
      registerLeads,
      registerOpportunities,
      registerTrade,
      registerSalesReports,
    ],
    [sales, manager],
  );
  const pathOf = (index: number) =>
    `/crm-agent/v1/agent-drafts/sales-reports/${salesReportSample(index)}/handoff`;
  const { answer } = await as(sales)('GET', pathOf(0));
  const handoff = answer as SalesReportHandoff;
  expect(handoff).toMatchObject({
    businessDate: '2026-12-07',
    periodType: 'WEEKLY',
    sourceDraftId: salesReportSample(0),
    title: '销售周报 2026-12-07 至 2026-12-13',
  });
  const query = { currency: 'CNY', dimension: 'NONE', scope: 'SELF' } as const;
  const { value } = gateway
    .part(metricBook)
    .report('FOLLOW_UP_COUNT', sales, { ...query, end: '2026-12-14', start: '2026-12-07' });
  const text = localizeReportText(handoff.content);
  expect(text).toContain(`- 跟进次数：${value}\n`);
  expect(text).not.toMatch(/[A-Z]{4}/);

  expect((await as(sales)('GET', pathOf(1))).status).toBe(409);
  expect((await as(manager)('GET', pathOf(0))).status).toBe(404);
  expect(gateway.part(salesReportBook).of(sales.tenantId ?? '')).toHaveLength(4);
});
