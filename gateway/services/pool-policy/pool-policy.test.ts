import { expect, test } from 'vitest';

import type {
  PoolPolicyRecord,
  PoolPreviewPage,
  PoolRecycleRun,
} from '../../../src/api/configuration/pool-policy';
import type { PoolPolicy } from '../../../src/shared/pool-policy';
import { staff } from '../../core/people';
import { openServices } from '../../testing';
import { customerBook } from '../customers/customer-book';
import { followUpBook } from '../follow-ups';
import { opportunityBook } from '../opportunities/opportunity-book';
import { registerPoolPolicy } from '.';
import { poolOutcome } from './pool-outcome';
import { poolPolicyBook } from './pool-policy-book';

const day = 24 * 60 * 60 * 1000;
const policy: PoolPolicy = {
  enabled: true,
  exemptions: [],
  inactiveDays: 30,
  ownershipProtectionDays: 10,
  protectApprovedContracts: true,
  warningDays: 5,
};

test('activity, protection and open business decide what happens to a customer', () => {
  const now = Date.UTC(2026, 11, 18);
  const customerId = crypto.randomUUID();
  const until = new Date(now + day).toISOString();
  const outcomeOf = (change: object, rules: Partial<PoolPolicy> = {}) => {
    const activity = {
      active: true,
      blockers: [],
      contracted: false,
      customerId,
      inPool: false,
      lastContactAt: now - 30 * day,
      owned: true,
      ownedSince: now - 90 * day,
      ...change,
    };
    return poolOutcome(activity, { ...policy, ...rules }, now).outcome;
  };
  expect(outcomeOf({})).toBe('ELIGIBLE');
  expect(outcomeOf({ lastContactAt: now - 25 * day })).toBe('WARNING');
  expect(outcomeOf({ lastContactAt: now - 24 * day })).toBe('CURRENT');
  expect(outcomeOf({ ownedSince: now - 9 * day })).toBe('PROTECTED');
  expect(outcomeOf({ blockers: ['ACTIVE_OPPORTUNITY'] })).toBe('BLOCKED');
  expect(outcomeOf({ contracted: true })).toBe('BLOCKED');
  expect(outcomeOf({ contracted: true }, { protectApprovedContracts: false })).toBe('ELIGIBLE');
  expect(outcomeOf({ active: false })).toBe('EXCLUDED');
  expect(outcomeOf({}, { enabled: false })).toBe('DISABLED');
  const exempt = { customerId, reason: '年度框架谈判中', until };
  expect(outcomeOf({}, { exemptions: [exempt] })).toBe('EXEMPT');
  const lapsed = { ...exempt, until: new Date(now - 1).toISOString() };
  expect(outcomeOf({}, { exemptions: [lapsed] })).toBe('ELIGIBLE');
});

test.each(['LEAD', 'OPPORTUNITY'])('a talk about a %s keeps the customer that it is of', (kind) => {
  const { gateway } = openServices([registerPoolPolicy]);
  const { judge } = gateway.part(poolPolicyBook);
  const idle = gateway
    .part(customerBook)
    .ofTenant(staff.sales.tenantId)
    .find((customer) => judge(customer, policy).outcome === 'ELIGIBLE');
  const talks = [...gateway.part(followUpBook).records.values()];
  const talk = talks.find(({ subjectType }) => subjectType === kind);
  if (!idle || !talk) throw new Error('No customer or talk to work with');
  talk.occurredAt = gateway.clock.iso();
  const deal = gateway.part(opportunityBook).opportunities.get(talk.subjectId);
  if (deal) Object.assign(deal, { customerId: idle.id, stage: 'LOST' });
  else idle.sources.push({ leadId: talk.subjectId, name: '' });
  expect(judge(idle, policy).outcome).toBe('CURRENT');
});

test('the nightly scan recycles what the preview announced, once the policy is published', async () => {
  const { as, gateway } = openServices([registerPoolPolicy]);
  // The session would not outlast the days that pass.
  const call: ReturnType<typeof as> = (...args) => as(staff.everything)(...args);
  const root = '/crm-api/v1/tenant-configuration/customer-pool';
  const preview = async () => {
    const { answer } = await call('GET', '/crm-api/v1/customer-pool-preview?keyword=&size=200');
    return (answer as PoolPreviewPage).items;
  };
  const runs = async () =>
    (await call('GET', '/crm-api/v1/customer-pool-preview/runs')).answer as PoolRecycleRun[];

  const { version } = (await call('GET', root)).answer as PoolPolicyRecord;
  gateway.clock.advance(2 * day);
  const earlier = await runs();
  const asked = await call('POST', '/crm-api/v1/customer-pool-preview/due', { policy });
  const write = { expectedVersion: version, policy, reason: '启用', requestId: 'r1' };
  expect(await call('PUT', `${root}/publish`, write)).toMatchObject({ status: 200 });
  const receipt = await call('GET', `${root}/requests/r1`);
  expect(receipt.answer).toEqual({ found: true, version: version + 1 });

  const due = (await preview()).filter(({ outcome }) => outcome === 'ELIGIBLE');
  expect(due.length).toBeGreaterThan(0);
  expect(asked.answer).toEqual({ count: due.length });
  gateway.clock.advance(day);
  const [latest, ...others] = await runs();
  expect(others).toEqual(earlier);
  expect(latest?.recycled_count).toBeGreaterThanOrEqual(due.length);
  const recycled = gateway.part(customerBook).inTenant(due[0]?.customerId, staff.everything);
  expect(recycled).toMatchObject({ ownerHistory: [{ changedByUserId: 'SYSTEM' }, {}] });
  expect((await preview()).some(({ outcome }) => outcome === 'ELIGIBLE')).toBe(false);
});

test('a customer that another one is merged into is spared as that one was', () => {
  const { gateway } = openServices([registerPoolPolicy]);
  const { judge, of } = gateway.part(poolPolicyBook);
  const book = gateway.part(customerBook);
  const [source, target] = book
    .ofTenant(staff.sales.tenantId)
    .filter((customer) => judge(customer, policy).outcome === 'ELIGIBLE');
  if (!source || !target) throw new Error('No two idle customers');
  const until = new Date(gateway.clock.now() + day).toISOString();
  const exemptions = [{ customerId: source.id, reason: '年度框架谈判中', until }];
  of(source.tenantId).policy = { ...policy, exemptions };
  book.merge(source, target, staff.everything, { reason: '重复建档', requestId: '' });
  expect(judge(target)).toMatchObject({ outcome: 'EXEMPT', reason: '年度框架谈判中' });
});
