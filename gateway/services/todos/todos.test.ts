import { expect, it } from 'vitest';

import type { TodoMark } from '../../../src/api/sales/todo-mark-rules';
import type { SalesTodoQuery, SalesTodoSnapshot } from '../../../src/api/sales/todo-rules';
import { matchesTodoQuery } from '../../../src/api/sales/todo-rules';
import type { SalesWorkbenchSnapshot } from '../../../src/api/sales/sales-workbench';
import { addDays, shanghaiToday } from '../../../src/shared/date-range';
import { grant } from '../../core/pages';
import { staff } from '../../core/people';
import { openServices } from '../../testing';
import { registerAssignments } from '../assignments';
import { registerCustomers } from '../customers';
import { customerBook } from '../customers/customer-book';
import { registerFollowUps } from '../follow-ups';
import { registerLeads } from '../leads';
import { leadBook } from '../leads/lead-book';
import { registerOpportunities } from '../opportunities';
import { isOpen, opportunityBook } from '../opportunities/opportunity-book';
import { tradeBook } from '../trade/trade-book';
import { registerTodos } from './index';

const { everything: admin, sales } = staff;
const services = [
  registerCustomers,
  registerAssignments,
  registerFollowUps,
  registerLeads,
  registerOpportunities,
  registerTodos,
];
const path = '/crm-api/v1/sales-workbench/todos';
const marks = '/crm-api/v1/workbench-notifications/todo-feedback';

/**
 * The defaults show just what is due by today in the user's own scope. The mark test relies on the
 * same horizon of 0 and pool limit of 7.
 */
const ask = (more: Partial<SalesTodoQuery> = {}): SalesTodoQuery => ({
  horizonDays: 0,
  keyword: '',
  page: 1,
  poolRiskDays: 7,
  scope: 'SELF',
  size: 20,
  type: '',
  ...more,
});

function open() {
  const opened = openServices(services, [sales, staff.colleague, staff.manager, admin]);
  const call = opened.as(admin);
  // Reads as the administrator unless another caller is passed.
  async function todos(more?: Partial<SalesTodoQuery>, by = call) {
    const query = ask(more);
    const params = new URLSearchParams(
      Object.entries(query).map(([key, value]) => [key, String(value)]),
    );
    const { answer } = await by('GET', `${path}?${params}`);
    // Checks the filters on the server against the shared rule at each read, so no test has to
    // repeat it.
    expect(matchesTodoQuery(answer as SalesTodoSnapshot, query)).toBe(true);
    return answer as SalesTodoSnapshot;
  }
  return { ...opened, call, todos };
}

it('has enough to do for pages of every kind, and only what the scope allows', async () => {
  const { as, todos } = open();
  // A horizon of 30 days and the whole tenant bring in the kinds that the narrow defaults would
  // cut off.
  const tenant = await todos({ horizonDays: 30, scope: 'TENANT', size: 100 });
  expect(tenant.data.total).toBeGreaterThan(100);
  expect(tenant.data.counts.CONTACT_CUSTOMER).toBeGreaterThan(20);
  // Fails as soon as the sample data lacks one type of to-do, so that no kind goes untested.
  expect(Object.values(tenant.data.counts).every((count) => count > 0)).toBe(true);

  const asked = await todos({ horizonDays: 30, scope: 'TENANT' }, as(sales));
  // The salesperson asked for the whole tenant; the answer falls back to the own scope, without an
  // error.
  expect(asked.scope).toBe('SELF');
  expect(asked.data.counts).toMatchObject({ ASSIGN_CUSTOMER: 0, ASSIGN_LEAD: 0 });
  // The pool ignores the owner scope, so both users count the same customers in it.
  expect(asked.data.counts.POOL_RISK).toBe(tenant.data.counts.POOL_RISK);
});

it('names records of others only with a page that shows them, or for a decision', async () => {
  const pages = grant(['/office/approvals', '/sales/leads', '/sales/workbench']);
  // The administrator's pages are cut down to three, so the right to the whole tenant and the
  // right to see a page can be told apart.
  const { as } = openServices([registerTodos], [{ ...admin, pages }, sales]);
  // The query names the scope twice, as dataScope and as scope, because one reader serves both
  // addresses.
  const read = async (address: string) =>
    (await as(admin)('GET', `${address}?dataScope=TENANT&horizonDays=30&scope=TENANT&size=500`))
      .answer;
  const { data } = (await read(path)) as SalesTodoSnapshot;
  const { items } = (await read('/crm-api/v1/sales-workbench')) as SalesWorkbenchSnapshot;
  // Entries without an owner differ from admin.id too, so unassigned and pool records count as
  // those of others.
  const ofOthers = [
    ...data.items.filter(({ owner }) => owner !== admin.id),
    ...items.filter(({ ownerUserId }) => ownerUserId !== admin.id),
  ];
  // The leads page admits the lead entries, and the approval comes in as a decision. Customers
  // have no page here, so CONTACT_CUSTOMER, ASSIGN_CUSTOMER and POOL_RISK must be missing.
  expect(new Set(ofOthers.map(({ type }) => type))).toEqual(
    new Set(['ASSIGN_LEAD', 'CONTACT_LEAD', 'FOLLOW_UP_DUE', 'INVOICE_APPROVAL']),
  );
});

it('ends a to-do with the follow-up, assignment or claim that it asks for', async () => {
  const { as, call, gateway, todos } = open();
  const own = as(sales);
  const before = await todos({ type: 'CONTACT_CUSTOMER' }, own);
  const [contact] = before.data.items;
  // With nextContactAt null the contact agrees on nothing new, so the to-do ends and is not moved
  // to another day.
  const followUp = {
    activityType: 'CALL',
    content: '电话沟通年度计划。',
    nextContactAt: null,
    occurredAt: gateway.clock.iso(),
    ownerUserId: sales.id,
    requestId: crypto.randomUUID(),
    subjectId: contact?.entityId,
    subjectType: 'CUSTOMER',
    visibility: 'TEAM',
  };
  expect((await own('POST', '/crm-api/v1/follow-ups', followUp)).status).toBe(200);
  const after = await todos({ type: 'CONTACT_CUSTOMER' }, own);
  expect(after.data.total).toBe(before.data.total - 1);

  const [free] = (await todos({ scope: 'TENANT', type: 'ASSIGN_CUSTOMER' })).data.items;
  // A new requestId for each call makes the second assignment a request of its own, which must
  // then fail because the customer already has an owner.
  const assign = () =>
    call('POST', `/crm-api/v1/accounts/${free?.entityId}/assign`, {
      ownerUserId: sales.id,
      reason: '负载最低',
      requestId: crypto.randomUUID(),
    });
  await assign();
  // Zero after a single assignment also means that the sample data holds exactly one customer to
  // assign.
  expect((await todos({ scope: 'TENANT', type: 'ASSIGN_CUSTOMER' })).data.total).toBe(0);
  // Another administrator comes second.
  expect((await assign()).status).toBe(409);
});

it('keeps what was agreed on when a colleague adds a note', async () => {
  const { as, call, gateway, todos } = open();
  const [contact] = (await todos({ type: 'CONTACT_CUSTOMER' }, as(sales))).data.items;
  // Fields in more come last and override the defaults, such as the content or the next contact.
  const write = (by: typeof call, more: object) =>
    by('POST', '/crm-api/v1/follow-ups', {
      content: '周五上午十点再打电话。',
      nextContactAt: null,
      occurredAt: gateway.clock.iso(),
      requestId: crypto.randomUUID(),
      subjectId: contact?.entityId,
      subjectType: 'CUSTOMER',
      visibility: 'TEAM',
      ...more,
    });
  // Finds the entries by the customer's label and returns their due days, so an empty list means
  // that nothing is due within the week.
  const agreed = async () =>
    (await todos({ horizonDays: 7, keyword: contact?.label }, as(sales))).data.items.map(
      ({ dueDay }) => dueDay,
    );
  // Ten in the morning in Shanghai, so the day is the same there as in UTC. It has to lie within 7
  // days of the test clock, or agreed() would miss it.
  const nextContactAt = '2026-12-21T02:00:00.000Z';
  await write(as(sales), { activityType: 'CALL', nextContactAt, ownerUserId: sales.id });
  // Puts the note a minute after the call, so that it is clearly the later entry and could have
  // replaced the date.
  gateway.clock.advance(60_000);
  await write(call, { activityType: 'NOTE', content: '带上新报价。', ownerUserId: admin.id });
  expect(await agreed()).toEqual(['2026-12-21']);
  // A call, unlike a note, is a contact: without a next date it ends the agreement, even when a
  // colleague makes it.
  await write(call, { activityType: 'CALL', content: '已代为致电。', ownerUserId: admin.id });
  expect(await agreed()).toEqual([]);
});

it('keeps what was agreed on with a lead that became a customer', async () => {
  const { call, gateway, todos } = open();
  const leads = gateway.part(leadBook).ofTenant(admin.tenantId);
  // The lead has to be qualified for the conversion below.
  const lead = leads.find((stored) => stored.lead.status === 'QUALIFIED')?.lead;
  const customerName = '嘉兴南湖光伏科技有限公司';
  await call('POST', '/crm-api/v1/follow-ups', {
    activityType: 'CALL',
    content: '约定下周一回电。',
    nextContactAt: '2026-12-21T02:00:00.000Z',
    occurredAt: gateway.clock.iso(),
    ownerUserId: admin.id,
    requestId: crypto.randomUUID(),
    subjectId: lead?.id,
    subjectType: 'LEAD',
    visibility: 'TEAM',
  });
  await call('POST', `/crm-api/v1/leads/${lead?.id}/workflow-action`, {
    action: 'CONVERT',
    customerName,
    expectedUpdatedAt: lead?.updatedAt,
  });
  const due = await todos({ horizonDays: 7, keyword: customerName, scope: 'TENANT' });
  // The array must match in length too, so exactly one entry bears the new name: the date has
  // moved to the customer and was not doubled.
  expect(due.data.items).toMatchObject([{ dueDay: '2026-12-21', type: 'CONTACT_CUSTOMER' }]);
});

it('keeps what was agreed on with an opportunity that has ended, until the next contact', async () => {
  const { call, gateway, todos } = open();
  const customer = gateway
    .part(customerBook)
    .ofTenant(admin.tenantId)
    .find(({ ownerUserId, status }) => ownerUserId && status === 'ACTIVE');
  // One opportunity is to be lost, the other stays open to receive the last contact.
  const [lost, running] = [...gateway.part(opportunityBook).opportunities.values()].filter(isOpen);
  if (!customer || !lost || !running) throw new Error('There is no opportunity to lose');
  // Set directly in the stored records, so that both belong to the same customer whatever the
  // sample data says.
  lost.customerId = running.customerId = customer.id;
  const contact = async (subjectType: string, subjectId: string, nextContactAt?: string) => {
    // Each contact comes a minute after the one before, which gives them a clear order in time.
    gateway.clock.advance(60_000);
    const followUp = { activityType: 'CALL', content: '客户先与别家合作。', visibility: 'TEAM' };
    const occurredAt = gateway.clock.iso();
    const ids = { ownerUserId: admin.id, requestId: crypto.randomUUID(), subjectId, subjectType };
    const body = { ...followUp, ...ids, nextContactAt: nextContactAt ?? null, occurredAt };
    expect((await call('POST', '/crm-api/v1/follow-ups', body)).status).toBe(200);
  };
  // Looks for the customer's own id; what an open opportunity has agreed on is not found under it.
  const dueDay = async () =>
    (await todos({ horizonDays: 30, scope: 'TENANT', size: 500 })).data.items.find(
      ({ entityId }) => entityId === customer.id,
    )?.dueDay;
  await contact('CUSTOMER', customer.id, '2026-12-23T02:00:00.000Z');
  await contact('OPPORTUNITY', lost.id, '2026-12-21T02:00:00.000Z');
  // While the opportunity is open, its earlier date of the 21st does not touch the customer's
  // 23rd.
  expect(await dueDay()).toBe('2026-12-23');
  // Once it is lost, its date passes to the customer, and the earlier of the two days wins.
  lost.stage = 'LOST';
  expect(await dueDay()).toBe('2026-12-21');
  // A contact through the other opportunity settles what the lost one left behind, but not the
  // customer's own date, so the 23rd returns.
  await contact('OPPORTUNITY', running.id);
  expect(await dueDay()).toBe('2026-12-23');
});

it('keeps a mark for the facts that it was made on', async () => {
  const { call, gateway, todos } = open();
  const [todo] = (await todos({ scope: 'TENANT', type: 'POOL_RISK' })).data.items;
  // The thresholds repeat the defaults of ask(), so the server finds the entry in the same list.
  // The term ends 24 hours from the test clock.
  const mark = {
    action: 'SNOOZE',
    expiresAt: new Date(gateway.clock.now() + 86_400_000).toISOString(),
    factVersion: todo?.factVersion ?? '',
    horizonDays: 0,
    key: { entityId: todo?.entityId ?? '', type: 'POOL_RISK' },
    poolRiskDays: 7,
    reason: '已约下周再看',
    requestId: crypto.randomUUID(),
    scope: 'TENANT',
  } satisfies TodoMark;

  // Before the mark is made its receipt is unknown, and the answer has no body.
  expect(await call('GET', `${marks}/receipts/${mark.requestId}`)).toEqual({
    answer: undefined,
    status: 404,
  });
  // The same mark with a version that differs from the current facts is a conflict. Its own
  // requestId keeps it apart from the valid mark that follows.
  const old = { ...mark, factVersion: '0'.repeat(64), requestId: crypto.randomUUID() };
  expect((await call('POST', marks, old)).status).toBe(409);
  const { answer: receipt } = await call('POST', marks, mark);
  expect(receipt).toMatchObject({ action: 'SNOOZE', requestId: mark.requestId });
  expect((await call('GET', `${marks}/receipts/${mark.requestId}`)).answer).toEqual(receipt);
  // The receipt, the lookup by request and the lookup by key must agree.
  expect((await call('POST', `${marks}/states`, { keys: [mark.key] })).answer).toEqual([receipt]);
});

it('asks to renew a contract until a month after its end', async () => {
  const { as, gateway, todos } = open();
  const contracts = gateway.part(tradeBook).of('contracts');
  const ending = async (endDate: string) => {
    // Overwrites the end date of all stored contracts, so no other contract can keep the total
    // above zero.
    for (const { fields } of contracts) fields.endDate = endDate;
    return (await todos({ type: 'CONTRACT_EXPIRING' }, as(sales))).data.total > 0;
  };
  const today = shanghaiToday(gateway.clock.now());
  // Both sides of the limit: 30 days after the end the contract is still listed, after 31 it is
  // gone.
  expect(await ending(addDays(today, -30))).toBe(true);
  expect(await ending(addDays(today, -31))).toBe(false);
});
