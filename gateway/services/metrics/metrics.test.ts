/*
 * Checks the catalogue of figures against the services it draws on. Counts are compared with the
 * totals of the matching lists, each figure with the groups it splits into, and the limits of
 * range, empty samples and merged customers are tried one by one. `open` sets up the services;
 * tests that remove or merge something call it themselves, while the read-only group of tests
 * shares one book.
 */
import { describe, expect, it } from 'vitest';

import type { BiQuery } from '../../../src/api/bi/bi-analytics';
import { staff } from '../../core/people';
import type { GatewayUser } from '../../core/types';
import { openServices } from '../../testing';
import { registerCustomers } from '../customers';
import { customerBook } from '../customers/customer-book';
import { registerFollowUps } from '../follow-ups';
import { registerLeads } from '../leads';
import { leadBook } from '../leads/lead-book';
import { registerOpportunities } from '../opportunities';
import { registerTrade } from '../trade';
import { metricBook } from './metric-book';
import { metrics } from './metric-definitions';
import type { MetricCode } from './metric-definitions';

const { sales, tenantAdmin } = staff;
/**
 * The end is exclusive: the lists below ask up to and including 2026-12-18 for the same days.
 */
const period: BiQuery = {
  currency: 'CNY',
  dimension: 'NONE',
  end: '2026-12-19',
  scope: 'SELF',
  start: '2026-11-01',
};

function open() {
  const { as, gateway } = openServices([
    registerCustomers,
    registerFollowUps,
    registerLeads,
    registerOpportunities,
    registerTrade,
  ]);
  // Asks the list over its own route as the given user, so the comparison does not rest on the
  // code of the figures.
  const total = async (user: GatewayUser, list: string) =>
    ((await as(user)('GET', `/crm-api/v1/${list}`)).answer as { total: number }).total;
  return { book: gateway.part(metricBook), gateway, total };
}

// Each address ends in `ownerUserId=`, to which the test adds the id of the salesperson.
it.each<[MetricCode, string]>([
  ['LEAD_NEW', 'lead-records?deleted=false&from=2026-11-01&to=2026-12-18&ownerUserId='],
  ['LEAD_CONVERTED', 'lead-records?status=CONVERTED&from=2026-11-01&to=2026-12-18&ownerUserId='],
  ['CUSTOMER_STOCK', 'customer-records?scope=ACCESSIBLE&ownerUserId='],
  ['OPPORTUNITY_COUNT', 'opportunity-records/page?ownerUserId='],
])('%s counts what its list holds', async (code, list) => {
  const { book, gateway, total } = open();
  // A lead is removed first so that a deleted one is there to be left out of LEAD_NEW.
  const removed = gateway
    .part(leadBook)
    .ofTenant(sales.tenantId)
    .find(({ lead }) => lead.ownerUserId === sales.id && lead.status === 'NEW');
  if (removed) gateway.part(leadBook).remove(removed, sales);
  const found = book.recordsOf(code, sales, { ...period, start: startOf(code) });
  // Without this, an empty figure and an empty list would agree and prove nothing.
  expect(found.length).toBeGreaterThan(0);
  expect(found).toHaveLength(await total(sales, list + sales.id));
});

/**
 * The customer and opportunity lists are asked without dates, so the start is moved far back to
 * let the figure cover as much.
 */
const startOf = (code: MetricCode) => (code.startsWith('LEAD') ? period.start : '2000-01-01');

describe('every figure', () => {
  const { book } = open();

  // Goes through the keys of the catalogue, so a new entry is tested without being added here.
  it.each(Object.keys(metrics) as MetricCode[])('%s is the sum of its groups', (code) => {
    const query = { ...period, scope: 'TENANT', start: '2026-01-01' } as const;
    for (const dimension of metrics[code].dimensions) {
      const { groups = [], records } = book.report(code, tenantAdmin, { ...query, dimension });
      // Adds up the number of records and not the values, as averages and distinct customers do
      // not add up over groups.
      if (dimension === 'NONE') expect(groups).toEqual([]);
      else expect(groups.reduce((sum, group) => sum + group.records, 0)).toBe(records);
      // Asking for one group must bring as many records as the report stated for it.
      for (const { key: group, records: held } of groups) {
        const asked = { ...query, dimension, group };
        expect(book.recordsOf(code, tenantAdmin, asked)).toHaveLength(held);
      }
    }
  });
});

it('shows nobody more than his own range, and no average without a sample', () => {
  const { book } = open();
  expect(() => book.report('LEAD_NEW', sales, { ...period, scope: 'TENANT' })).toThrow('数据范围');
  // A single day long before the period used elsewhere. An average over nothing is null, while a
  // sum over nothing is still an amount.
  const nothing = { ...period, end: '2001-01-02', start: '2001-01-01' };
  expect(book.report('DEAL_CYCLE', sales, nothing).value).toBeNull();
  expect(book.report('CONTRACT_AMOUNT', sales, nothing).value).toBe('0.00');
});

it('counts two customers that were merged as one', () => {
  const { book, gateway } = open();
  const customers = gateway.part(customerBook);
  const ofHers = () => Number(book.report('CUSTOMER_NEW', sales, period).value);
  const { end, start } = period;
  const [source, target] = customers
    .ofTenant(sales.tenantId)
    .filter(({ createdAt, ownerUserId }) => {
      // An instant of the start day is longer than the bare date and so sorts after it as text.
      return ownerUserId === sales.id && createdAt > start && createdAt < end;
    });
  // Fails aloud instead of passing without a merge, and tells the compiler that both exist.
  if (!source || !target) throw new Error('No customers to merge');
  const before = ofHers();
  customers.merge(source, target, tenantAdmin, { reason: '重复建档', requestId: '' });
  // Both counted before, so exactly one has to go.
  expect(ofHers()).toBe(before - 1);
});
