/*
 * Checks what follows when a customer or a colleague moves on, with all services open together. A
 * transfer, claim, merge, ended share or departure in one service has to reach opportunities,
 * visits, contracts, payments, approvals, events and notifications in the others. open picks a
 * customer from the seed with business under way and returns shortcuts to transfer it and to read
 * a user's latest notification. The tests then act through the routes or the parts and compare
 * owners, rights and messages. Work that is finished mostly stays with whoever did it, while open
 * work follows the customer.
 */
import { expect, it } from 'vitest';

import { MERGE_COUNT_LABELS } from '../../../src/api/sales/customer-operations';
import type {
  HiddenFollowUps,
  OwnerHistoryEntry,
  SalesAssignmentMember,
} from '../../../src/api/sales/customer-operations';
import { allServices } from '../../all-services';
import { directory } from '../../core/directory';
import { staff } from '../../core/people';
import type { GatewayUser } from '../../core/types';
import { openServices } from '../../testing';
import { sourceBook } from '../acquisition/source-book';
import { leftBehind } from '../approvals/left-behind';
import { pendingTasks } from '../approvals/pending-tasks';
import { eventBook } from '../calendar/event-book';
import { campaignBook } from '../campaigns/campaign-book';
import { communicationBook } from '../communications/communication-book';
import { followUpBook } from '../follow-ups';
import { metricRecords } from '../metrics/metric-records';
import { notificationBook } from '../notifications';
import { isOpen, opportunityBook } from '../opportunities/opportunity-book';
import { paymentPlanBook } from '../trade/payment-plan-book';
import { tradeBook } from '../trade/trade-book';
import { customerBook } from './customer-book';

const { colleague, manager, newcomer, sales } = staff;
const accounts = '/crm-api/v1/accounts';

function open() {
  const { as, gateway } = openServices(allServices);
  const trade = gateway.part(tradeBook);
  const waiting = gateway.part(paymentPlanBook).unpaid();
  // Looks for a contract of sales that still has an unpaid instalment, so that the transfer has
  // something open to carry along.
  const contract = trade.of('contracts').find(({ id, ownerUserId }) => {
    return ownerUserId === sales.id && waiting.some(({ contractId }) => contractId === id);
  });
  const customer = gateway.part(customerBook).customers.get(contract?.fields.customerId ?? '');
  // The customer has to belong to sales as well, since a contract and its customer could have
  // different owners. Without such a pair the tests would prove nothing, so this throws.
  if (!contract || customer?.ownerUserId !== sales.id) throw new Error('No customer to hand over');
  // A new requestId each time, so that a second transfer in one test is not taken for a repetition
  // of the first.
  const transfer = (ownerUserId: string) =>
    as(sales)('POST', `${accounts}/${customer.id}/transfer`, {
      ownerUserId,
      reason: '片区调整',
      requestId: crypto.randomUUID(),
    });
  // The first entry is the latest, so a test has to look before something else notifies the same
  // user.
  const told = (userId: string) => gateway.part(notificationBook).of(userId)[0];
  return { as, contract, customer, gateway, told, trade, transfer };
}

it('hands over a customer with what is under way, says so, and tells the next owner', async () => {
  const { as, contract, customer, gateway, told, trade, transfer } = open();
  const opportunities = gateway.part(opportunityBook).of(customer.id);
  // One planned and one completed visit differ in status alone, which shows that the status
  // decides whether a visit moves. The cast lets a test leave out fields that do not matter here.
  const visit = trade.add(sales, 'visits', {
    amountText: null,
    fields: { customerId: customer.id } as never,
    status: 'PLANNED',
  });
  const finished = trade.add(sales, 'visits', {
    amountText: null,
    fields: { customerId: customer.id } as never,
    status: 'COMPLETED',
  });
  // Submitted, but nobody was asked to approve it.
  const payment = trade.add(sales, 'payments', {
    amountText: '100.00',
    fields: { contractId: contract.id, customerId: customer.id } as never,
    status: 'PENDING_APPROVAL',
  });
  // A copy of the pending payment with only the status changed. The approved one is settled and is
  // expected to stay with sales.
  const paid = trade.add(sales, 'payments', { ...payment, status: 'APPROVED' });
  paid.fields.number = 'HK-1';
  // One approved invoice still to be issued and one already issued: the first is work for the next
  // owner, the second is done.
  const invoices = (['NOT_ISSUED', 'ISSUED'] as const).map((issueStatus) =>
    trade.add(sales, 'invoices', {
      amountText: '100.00',
      fields: { contractId: contract.id, customerId: customer.id, issueStatus } as never,
      status: 'APPROVED',
    }),
  );
  // Picked before the transfer, because the filter asks for sales as the owner and would find
  // nothing afterwards.
  const before = opportunities.filter((known) => isOpen(known) && known.ownerUserId === sales.id);
  // The share that ends with it takes nothing back.
  gateway.part(customerBook).setShare(customer, sales, colleague.id, 'READ');
  // The colleague held a READ share until now and becomes the owner. The end of that share must
  // not hand her new work back to sales.
  expect((await transfer(colleague.id)).status).toBe(204);

  expect(before.map(({ ownerUserId }) => ownerUserId)).toEqual(before.map(() => colleague.id));
  // What she won stays among hers.
  const [won] = opportunities.filter(({ stage }) => stage === 'WON');
  expect(gateway.part(opportunityBook).readableBy(sales)).toContain(won);
  // In this order: the planned visit moves, the completed one stays, and the contract and the
  // payment that nobody was asked to approve move.
  expect([visit, finished, contract, payment].map(({ ownerUserId }) => ownerUserId)).toEqual([
    ...[colleague.id, sales.id, colleague.id, colleague.id],
  ]);
  expect(trade.actionsOf(contract, colleague).PLAN).toBe(true);
  // It counts for her, but rests on a contract that only the next owner can void.
  expect(paid.ownerUserId).toBe(sales.id);
  const voiding = { expectedUpdatedAt: paid.updatedAt, fields: { reason: '登记有误' } };
  const record = `/crm-api/v1/business-records/payments/${paid.id}`;
  // The payment belongs to sales, yet the colleague may void it, since she now owns the contract
  // beneath it.
  expect((await as(colleague)('POST', `${record}/actions/VOID`, voiding)).status).toBe(200);
  // Sales still counts the payment as hers, so she hears who voided it, with a path that leads to
  // the record.
  expect(told(sales.id)).toMatchObject({
    targetPath: `/sales/commercial?tab=payments&entityId=${paid.id}`,
    title: '您的回款“HK-1”已由陈思远作废',
  });
  // Figures name whoever answers for a record now, as the cockpit tells its readers.
  const counted = gateway.part(metricRecords).contractsOf(sales);
  expect(counted.find(({ id }) => id === contract.id)?.owner).toBe(colleague.id);
  // The invoice not yet issued has moved, the issued one has not.
  expect(invoices.map(({ ownerUserId }) => ownerUserId)).toEqual([colleague.id, sales.id]);
  // Whatever goes on with a customer, here or in a merge, has a word.
  const kinds = Object.keys(gateway.part(customerBook).countBelongings(customer.id));
  // Compares the kinds that the book counts with the labels for them, so a service that adds a
  // kind without a label fails here.
  expect(Object.keys(MERGE_COUNT_LABELS)).toEqual(expect.arrayContaining(kinds));
  const history = await as(colleague)('GET', `${accounts}/${customer.id}/owner-history`);
  const [latest] = history.answer as OwnerHistoryEntry[];
  // The entry on top is this transfer, and it records how many open opportunities went along, not
  // all that the customer has.
  expect(latest?.handedOver).toMatchObject({ opportunities: before.length });
  expect(latest?.handedOver?.contracts).toBeGreaterThan(0);
  expect(latest?.handedOver?.customerVisits).toBeGreaterThan(0);
  expect(told(colleague.id)).toMatchObject({
    targetPath: `/sales/customers?entityId=${customer.id}`,
    title: `林若溪将客户“${customer.name}”移交给您`,
  });
  // Sales made the transfer herself and gets no message about it; her latest is still the one
  // about the payment.
  expect(told(sales.id)?.title).not.toContain(customer.name);
});

it('leaves nothing under way with nobody when it is claimed or merged', async () => {
  const { as, customer, gateway, told, trade } = open();
  const book = gateway.part(customerBook);
  const customers = book.ofTenant(sales.tenantId);
  // Has to be free of blockers, because open business would stop the recycling that comes next.
  const free = customers.find(
    (known) => known.ownerUserId === sales.id && book.blockersOf(known).length === 0,
  );
  const visit = trade.add(sales, 'visits', {
    amountText: null,
    fields: { customerId: free?.id } as never,
    status: 'PLANNED',
  });
  // The caller names the user, as the steps are taken by different people; each request gets an id
  // of its own.
  const post = (by: GatewayUser, path: string, body: object) =>
    as(by)('POST', `${accounts}/${path}`, { ...body, requestId: crypto.randomUUID() });
  await post(staff.tenantAdmin, `${free?.id}/pool/recycle`, { reason: '长期未跟进' });
  // The path leads to the operations page, as the former owner no longer has the customer among
  // her own.
  expect(told(sales.id)).toMatchObject({
    targetPath: `/sales/customer-operations?customerId=${free?.id}`,
    title: `您的客户“${free?.name}”已由周明哲回收到公海`,
  });
  // Nobody could make the visit until somebody claims the customer.
  expect(trade.plannedVisits()).not.toContain(visit);
  await post(colleague, `${free?.id}/pool/claim`, {});
  // The visit was planned by sales before the recycling. Claiming the customer also makes its
  // visit something that the colleague can complete.
  expect(trade.actionsOf(visit, colleague).COMPLETE).toBe(true);

  const target = customers.find(({ ownerUserId }) => ownerUserId === colleague.id);
  // Collected before the merge, since afterwards the opportunities belong to the target and a
  // search by the source would not find them. The check below keeps the loop from passing on an
  // empty list.
  const going = gateway.part(opportunityBook).of(customer.id).filter(isOpen);
  expect(going.length).toBeGreaterThan(0);
  const both = { sourceCustomerId: customer.id, targetCustomerId: target?.id };
  const [signUp] = gateway.part(campaignBook).signUps.ofTenant(sales.tenantId);
  // Ties a campaign sign-up to the source, so that the merge has a reference outside the sales
  // records to carry over.
  Object.assign(signUp ?? {}, { resolution: { customerId: customer.id } });
  await post(staff.tenantAdmin, 'merge', { ...both, reason: '重复建档' });
  expect(signUp?.resolution?.customerId).toBe(target?.id);
  for (const { id } of going) {
    // The target belongs to the colleague, so what was open at the source has to be hers to edit
    // now.
    expect(gateway.part(opportunityBook).editable(id, colleague)).toBeTruthy();
  }
  const title = `客户“${customer.name}”已由周明哲并入“${target?.name}”`;
  // The owners of both sides get the same sentence: one loses a customer, the other finds more in
  // hers.
  expect([sales, colleague].map(({ id }) => told(id)?.title)).toEqual([title, title]);
});

it('tells the next owner what became of a payment that was in approval', async () => {
  const { as, gateway, told } = open();
  const trade = gateway.part(tradeBook);
  // Takes a payment that the administrator has really been asked to approve, unlike the one in the
  // first test that merely had the status.
  const [task] = gateway
    .part(pendingTasks)
    .of(staff.tenantAdmin)
    .filter(({ businessId }) => trade.find('payments', businessId)?.ownerUserId === sales.id);
  const payment = trade.find('payments', task?.businessId);
  // Transfers the customer of that payment, which need not be the one that open has picked.
  await as(sales)('POST', `${accounts}/${payment?.fields.customerId}/transfer`, {
    ownerUserId: colleague.id,
    reason: '片区调整',
    requestId: crypto.randomUUID(),
  });
  const comment = '金额与银行回单不符';
  await as(staff.tenantAdmin)('POST', `/crm-workflow/v1/approval-tasks/${task?.id}/reject`, {
    comment,
  });
  // A payment with a running approval stays with sales through the transfer, and the rejection is
  // recorded on it as usual.
  expect(payment).toMatchObject({ ownerUserId: sales.id, status: 'REJECTED' });
  // Sales submitted the payment and the colleague now answers for the customer, so both have to
  // learn of the rejection.
  for (const { id } of [sales, colleague]) expect(told(id)?.title).toMatch(/^审批被驳回/);
});

it('has somebody else decide about what an approver was given', async () => {
  const { as, gateway } = open();
  const asked = staff.tenantAdmin;
  const trade = gateway.part(tradeBook);
  // The first task of the administrator that concerns a contract; tasks about other kinds of
  // record give undefined and are passed over.
  const contract = gateway
    .part(pendingTasks)
    .of(asked)
    .map(({ businessId }) => trade.find('contracts', businessId))
    .find((known) => known !== undefined);
  // The approver hands the customer to himself and so becomes the owner of the very contract he
  // was to decide about.
  await as(asked)('POST', `${accounts}/${contract?.fields.customerId}/transfer`, {
    ownerUserId: asked.id,
    reason: '片区调整',
    requestId: crypto.randomUUID(),
  });
  expect(contract?.ownerUserId).toBe(asked.id);
  const waiting = (user: GatewayUser) =>
    gateway
      .part(pendingTasks)
      .of(user)
      .some(({ businessId }) => businessId === contract?.id);
  // The task has left the list of the new owner and stands in that of another approver. It must
  // not vanish, or the contract could never be decided.
  expect([asked, staff.everything].map(waiting)).toEqual([false, true]);
});

it.each(['leaves', 'may no longer edit'])(
  'takes back what a colleague who %s has under way',
  async (end) => {
    const { as, customer, gateway, told, trade } = open();
    const [opportunity] = gateway.part(opportunityBook).of(customer.id).filter(isOpen);
    // EDIT is what allows the colleague to have work of her own at a customer that belongs to
    // sales.
    gateway.part(customerBook).setShare(customer, sales, colleague.id, 'EDIT');
    const visit = trade.add(colleague, 'visits', {
      amountText: null,
      fields: { customerId: customer.id } as never,
      status: 'PLANNED',
    });
    // Puts an open opportunity in the colleague's name as well, so that two kinds of record have
    // to come back.
    Object.assign(opportunity ?? {}, { ownerUserId: colleague.id });
    if (end === 'leaves') {
      const staffId = gateway.part(directory).member(colleague.id)?.staffId ?? '';
      const left = gateway.part(leftBehind)(staffId, staff.tenantAdmin);
      // Only the form is checked, as the counts depend on the seed.
      expect(left).toMatch(/^待移交：\d+个客户、\d+条线索/);
      const news = gateway.part(notificationBook).of(staff.everything.id);
      expect(news.map(({ title }) => title).join()).toContain('陈思远已离职，请移交其名下的');
    } else await as(sales)('DELETE', `${accounts}/${customer.id}/shares/${colleague.id}`);
    // However it ended, the visit and the opportunity are now in the hands of the customer's
    // owner, and the title below tells the colleague so.
    expect(trade.actionsOf(visit, sales).COMPLETE).toBe(true);
    expect(gateway.part(opportunityBook).editable(opportunity?.id, sales)).toBeTruthy();
    const title = `陈思远在客户“${customer.name}”的在办业务转由林若溪跟进`;
    expect(told(colleague.id)?.title).toBe(title);
  },
);

it('calls off the meetings of who leaves, and asks for another owner of what still takes in leads', async () => {
  const { gateway, told } = open();
  const [source] = gateway.part(sourceBook).ofTenant(sales.tenantId);
  // An enabled source goes on taking in leads for its owner, so it cannot simply be left with
  // somebody who is gone.
  Object.assign(source?.source ?? {}, { enabled: true, name: '官网询价', ownerUserId: sales.id });
  const events = gateway.part(eventBook);
  const [startAt, endAt] = ['2027-06-01T01:00:00.000Z', '2027-06-01T02:00:00.000Z'];
  const [meeting, own] = ['片区例会', '牙医'].map((title, nth) => {
    // Moves the second event one day on: for nth 1 the part -01T becomes -02T. The two therefore
    // never overlap.
    const [start, end] = [startAt, endAt].map((at) => at.replace('-01T', `-0${nth + 1}T`));
    return events.add(sales, { endAt: end, startAt: start, title });
  });
  if (!meeting) throw new Error('No meeting');
  // Only the first event gets a participant, and that is the difference the test is about.
  events.share(meeting, sales, [colleague.id]);

  const staffId = gateway.part(directory).member(sales.id)?.staffId ?? '';
  expect(gateway.part(leftBehind)(staffId, staff.hrManager)).toContain(
    '待另行指定负责人：留资接入“官网询价”',
  );
  // The shared meeting is called off, as others would wait for its organizer. The private event
  // concerns nobody else and is left as it was.
  expect([meeting, own].map((event) => event?.status)).toEqual(['CANCELLED', 'SCHEDULED']);
  expect(told(colleague.id)?.title).toBe('日程“片区例会”已取消：组织者已离职。');
  // Whoever triggers the departure gets the list as an answer; this other user has to hear of it
  // by notification.
  const news = gateway.part(notificationBook).of(staff.everything.id);
  expect(news.map(({ title }) => title)).toContain(
    '林若溪已离职，请另行指定负责人：留资接入“官网询价”',
  );
});

it('offers and takes only those who work here and can open a customer', async () => {
  const { as, customer, gateway, transfer } = open();
  const people = gateway.part(directory);
  // Marks the colleague as having left through the directory alone, without the steps that
  // leftBehind would take.
  people.changeStaff(people.member(colleague.id)?.staffId ?? '', { left: true });

  const { answer } = await as(sales)('GET', '/crm-api/v1/sales-assignment-members');
  const { members } = answer as { members: SalesAssignmentMember[] };
  const assignable = new Map(members.map((member) => [member.userId, member.assignable]));
  // All three are still listed, as a missing one would give undefined and not false. The colleague
  // has left and the newcomer cannot open customers, so only the manager can be chosen.
  expect([manager, colleague, newcomer].map(({ id }) => assignable.get(id))).toEqual([
    ...[true, false, false],
  ]);
  // The route applies the same rule as the list, so a client that offers the wrong person is
  // refused and the owner stays.
  for (const { id } of [colleague, newcomer]) expect((await transfer(id)).status).toBe(400);
  expect(customer.ownerUserId).toBe(sales.id);
});

it('names everybody on a customer that is read, but offers only colleagues', async () => {
  const { as, customer, gateway, told } = open();
  const { tenantAdmin } = staff;
  const known = async () => {
    const { answer } = await as(sales)('GET', '/crm-api/v1/sales-assignment-members');
    const { members } = answer as { members: SalesAssignmentMember[] };
    // undefined means that sales is not given the administrator's name at all, which differs from
    // being listed as not assignable.
    return members.find(({ userId }) => userId === tenantAdmin.id);
  };
  expect(await known()).toBeUndefined();
  const book = gateway.part(customerBook);
  const command = { reason: '代管', requestId: '' };
  // Goes through the book and not the route, to set the owner without the checks on who may be
  // chosen.
  book.transfer(customer, tenantAdmin, { ...command, ownerUserId: tenantAdmin.id });
  // The administrator owns the customer now, but sales can no longer read it and so has no need
  // for the name.
  expect(await known()).toBeUndefined();
  book.setShare(customer, tenantAdmin, sales.id, 'READ');
  expect(told(sales.id)?.title).toBe(`周明哲与您共享了客户“${customer.name}”`);
  // The READ share makes the customer visible again, and its owner has to have a name there. Being
  // named does not make him somebody to assign to.
  expect(await known()).toMatchObject({ assignable: false, displayName: tenantAdmin.name });
});

it('counts the notes and communications that the next owner will not read', async () => {
  const { as, customer, gateway } = open();
  const notes = gateway
    .part(followUpBook)
    .timelineOf({ subjectId: customer.id, subjectType: 'CUSTOMER' });
  // Open to the team, so the first count of hidden notes has to be 0.
  for (const note of notes) note.visibility = 'TEAM';
  const hidden = async (userId: string) =>
    (await as(sales)('GET', `${accounts}/${customer.id}/hidden-follow-ups?userId=${userId}`))
      .answer as HiddenFollowUps;
  const said = [...gateway.part(communicationBook).communications.values()].filter(
    ({ customerId }) => customerId === customer.id,
  );
  const [shared] = said;
  if (shared) shared.customerTeam = true;
  // One communication has been opened to the customer's team, so all but that one stay hidden from
  // the next owner.
  const communications = said.length - 1;
  expect(await hidden(colleague.id)).toEqual({ communications, count: 0 });
  for (const note of notes)
    Object.assign(note, { ownerUserId: sales.id, visibility: 'OWNER_ONLY' });
  // Without any notes the comparison below would expect 0 and pass without showing anything.
  expect(notes.length).toBeGreaterThan(0);
  expect(await hidden(colleague.id)).toEqual({ communications, count: notes.length });
  // An administrator reads notes meant for the owner alone, so none are counted, but
  // communications stay hidden from him as from the colleague.
  expect(await hidden(staff.tenantAdmin.id)).toEqual({ communications, count: 0 });
});
