/*
 * Tests the calendar through its routes, together with the trade records, customers and leads that
 * events depend on. Each test opens its own services and calls them as a manager or a colleague.
 * Where a record has to change behind an event, the test alters the stored record directly and
 * then looks at what the calendar makes of it. The steps within a test build on each other, above
 * all through the revision numbers they expect.
 */
import { expect, it } from 'vitest';

import type { BusinessSource, SourceReview } from '../../../src/api/office/business-events';
import type { OfficeEvent, OfficeEventPage } from '../../../src/api/office/events';
import type { BusinessNodeList } from '../../../src/api/sales/calendar-nodes';
import { grant } from '../../core/pages';
import { staff } from '../../core/people';
import type { Gateway } from '../../core/types';
import { openServices } from '../../testing';
import { customerBook } from '../customers/customer-book';
import { leadBook } from '../leads/lead-book';
import { registerTrade } from '../trade';
import { tradeBook } from '../trade/trade-book';
import { eventBook } from './event-book';
import { registerCalendar } from './index';
import type { EventOrigin } from './stored-event';

const office = '/crm-office/v1/office-events';
const sales = '/crm-api/v1/office-events';
const pages = grant([
  '/office/business-nodes',
  '/office/business-schedule',
  '/office/calendar',
  '/office/calendar-sharing',
  '/office/visit-schedule',
]);
/**
 * Both get the calendar pages, while the newcomer stays without them, which the sharing test
 * relies on.
 */
const manager = { ...staff.manager, pages };
const colleague = { ...staff.sales, pages };
const open = () =>
  openServices([registerCalendar, registerTrade], [manager, colleague, staff.newcomer]);

/**
 * A new request id each time, so sending the same draft twice makes two separate requests.
 */
const once = (body: object) => ({ ...body, requestId: crypto.randomUUID() });
/**
 * All times are UTC in February 2027: day 01 from 01:00 to 02:00 starts at 2027-02-01T01:00Z.
 */
const on = (day: string, from: string, to: string) => ({
  description: '',
  endAt: `2027-02-${day}T${to}:00.000Z`,
  location: '',
  startAt: `2027-02-${day}T${from}:00.000Z`,
  title: '约谈',
});

/**
 * Picks a visit from the sample data that is still planned and belongs to the colleague. It throws
 * if there is none, so that a change in the data shows up as such.
 */
function plannedVisit(gateway: Gateway) {
  const visit = gateway
    .part(tradeBook)
    .of('visits')
    .find(({ ownerUserId, status }) => ownerUserId === colleague.id && status === 'PLANNED');
  if (!visit) throw new Error('No visit');
  return visit;
}

it('asks receivers again when the time moves, and gives their time back', async () => {
  const { as } = open();
  const owner = as(manager);
  const receiver = as(colleague);
  const { answer } = await owner('POST', office, once(on('01', '01:00', '02:00')));
  const { id } = answer as OfficeEvent;
  // Revision 1 is right for both calls below, because the refused one leaves the event as it was.
  const shareWith = (userId: string) =>
    owner('PUT', `${office}/${id}/sharing`, {
      ...once({ expectedRevision: 1 }),
      participantUserIds: [userId],
    });
  // Who has no page of shared events could never answer.
  expect((await shareWith(staff.newcomer.id)).status).toBe(400);
  const shared = await shareWith(colleague.id);
  expect(shared.answer).toMatchObject({ participations: [{ participantName: colleague.name }] });

  // Reads the invitation first and answers with the revisions found there, so a later conflict
  // can't come from outdated numbers.
  const respond = async (decision: string) => {
    const view = await receiver('GET', `${office}/shared/${id}/participation`);
    expect(view.answer).toMatchObject({ event: { ownerName: manager.name } });
    const { event, participation } = view.answer as {
      event: OfficeEvent;
      participation: { invitationId: string; responseRevision: number };
    };
    return receiver('POST', `${office}/shared/${id}/response`, {
      ...once({ decision }),
      expectedEventRevision: event.revision,
      expectedResponseRevision: participation.responseRevision,
      invitationId: participation.invitationId,
    });
  };
  // From 01:30 to 01:45 lies within the shared event, both before and after it is moved.
  const book = () => receiver('POST', office, once(on('01', '01:30', '01:45')));

  const answered = async () => {
    const asked = 'from=2027-02-01T00:00:00Z&to=2027-02-02T00:00:00Z';
    const { answer: page } = await receiver('GET', `${office}/shared?${asked}`);
    return (page as OfficeEventPage).items.map(({ responseStatus }) => responseStatus);
  };
  expect(await answered()).toEqual(['PENDING']);
  expect((await respond('ACCEPTED')).status).toBe(200);
  expect(await answered()).toEqual(['ACCEPTED']);
  // Having accepted, the receiver is busy from 01:00 to 02:00 and can't book within that time.
  expect((await book()).status).toBe(409);
  // Sharing has raised the revision to 2; the receiver's answer has not raised it further.
  const moved = once({ ...on('01', '01:00', '02:30'), expectedRevision: 2 });
  expect((await owner('PUT', `${office}/${id}`, moved)).status).toBe(200);
  // The moved event runs to 02:30 and still covers the booking. That it now succeeds shows that
  // the earlier acceptance no longer holds the time.
  expect((await book()).status).toBe(200);
  // Now the receiver's own booking stands in the way of accepting again.
  expect((await respond('ACCEPTED')).status).toBe(409);

  // Moving the event made it revision 3. An empty list of participants withdraws the sharing,
  // after which the invitation can't be found.
  const withdrawn = { ...once({ expectedRevision: 3 }), participantUserIds: [] };
  expect((await owner('PUT', `${office}/${id}/sharing`, withdrawn)).status).toBe(200);
  expect((await receiver('GET', `${office}/shared/${id}/participation`)).status).toBe(404);
});

it('finds the events that run within the asked time', async () => {
  const { as } = open();
  const call = as(colleague);
  await call('POST', office, once(on('03', '22:00', '23:30')));
  // Compares the total, not the items, so a page size of 1 is enough.
  const count = async (from: string, to: string) => {
    const query = new URLSearchParams({
      from,
      includeCancelled: 'false',
      page: '0',
      size: '1',
      to,
    });
    return ((await call('GET', `${office}/agenda?${query}`)).answer as OfficeEventPage).total;
  };
  // The event runs from 22:00 to 23:30, so it began before the window but reaches into it.
  expect(await count('2027-02-03T23:00:00Z', '2027-02-04T00:00:00Z')).toBe(1);
  // This window opens at the very moment the event ends, and touching doesn't count as running
  // within it.
  expect(await count('2027-02-03T23:30:00Z', '2027-02-04T00:00:00Z')).toBe(0);
});

it('leaves an event in its place when the contract behind it moves or is handed on', async () => {
  const { as, gateway } = open();
  const call = as(colleague);
  // A far horizon, since a contract may end many months ahead and the default is 7 days.
  const { items } = (await call('GET', '/crm-api/v1/sales-calendar-nodes?horizonDays=400'))
    .answer as BusinessNodeList;
  const node = items.find(({ source }) => source.type === 'CONTRACT_EXPIRING');
  const id = node?.source.entityId ?? '';
  const source = (
    await call('GET', `/crm-api/v1/sales-calendar-nodes/sources/CONTRACT_EXPIRING/${id}`)
  ).answer as BusinessSource;
  // The later startAt and endAt replace those of the helper; its day only fills the place until
  // then.
  const draft = {
    ...on('01', '01:00', '02:00'),
    endAt: `${source.dueDate}T04:00:00.000Z`,
    sourceId: id,
    sourceType: source.type,
    sourceVersion: source.version,
    startAt: `${source.dueDate}T03:00:00.000Z`,
    timeZone: 'Asia/Shanghai',
  };
  // 03:00 UTC is 11:00 on the due day in Shanghai, but 16:00 on the day before in Pago Pago, so
  // the same instant misses the due date.
  const elsewhere = { ...draft, timeZone: 'Pacific/Pago_Pago' };
  expect((await call('POST', `${sales}/from-business`, once(elsewhere))).status).toBe(400);
  const created = await call('POST', `${sales}/from-business`, once(draft));
  expect(created.status).toBe(200);
  // The request id is new, so the conflict comes from the event that the contract already has.
  expect((await call('POST', `${sales}/from-business`, once(draft))).status).toBe(409);

  const event = created.answer as OfficeEvent;
  const review = async () =>
    (await call('GET', `${sales}/${event.id}/business-source-review`)).answer as SourceReview;
  expect((await review()).sourceState).toBe('AVAILABLE_UNCHANGED');
  const contract = gateway.part(tradeBook).find('contracts', id);
  if (!contract) throw new Error('No contract');
  // Changes the stored contract itself. The review sees the new date because sources are read
  // afresh on each call.
  contract.fields.endDate = '2027-03-01';
  expect(await review()).toMatchObject({
    currentSource: { dueDate: '2027-03-01' },
    sourceState: 'AVAILABLE_CHANGED',
  });
  // With another owner the contract is no longer among the colleague's sources, though it still
  // exists.
  contract.ownerUserId = manager.id;
  expect((await review()).sourceState).toBe('UNAVAILABLE');
  // The event still equals the answer given at its creation, so neither change behind it has
  // reached it.
  expect((await call('GET', `${office}/${event.id}`)).answer).toEqual(event);
});

it('gives what is overdue any time from now on', async () => {
  const { as, gateway } = open();
  const call = as(colleague);
  const visit = plannedVisit(gateway);
  // Puts the visit at 10 December, before both starts that are tried below.
  visit.fields.plannedAt = '2026-12-10T02:00:00.000Z';
  const source = await call('GET', `/crm-api/v1/sales-calendar-nodes/visits/${visit.id}`);
  const { version: sourceVersion } = source.answer as { version: string };
  const create = (startAt: string) => {
    // Spread after the helper's fields, these times replace its February ones, while its title and
    // empty texts stay.
    const times = { endAt: '2026-12-19T03:00:00.000Z', startAt };
    const body = once({
      ...on('01', '01:00', '02:00'),
      ...times,
      sourceVersion,
      visitId: visit.id,
    });
    return call('POST', `${office}/from-visit`, body);
  };
  // A day after the visit's instant, and not accepted as catching up either.
  expect((await create('2026-12-11T02:00:00.000Z')).status).toBe(400);
  const created = await create('2026-12-19T02:00:00.000Z');
  expect(created.status).toBe(200);
  // Nobody has moved it since.
  const { id } = created.answer as OfficeEvent;
  const review = await call('GET', `${office}/${id}/visit-source-review`);
  // The event starts nine days after the visit was planned, yet that counts as its agreed place
  // and not as a change.
  expect(review.answer).toMatchObject({
    calendarChanged: false,
    sourceState: 'AVAILABLE_UNCHANGED',
  });
});

it('takes what was planned for a customer or a lead off the calendar of whoever hands it over', () => {
  const { gateway } = open();
  const [book, calendar, leads] = [
    gateway.part(customerBook),
    gateway.part(eventBook),
    gateway.part(leadBook),
  ];
  const visit = plannedVisit(gateway);
  const customer = book.inTenant(visit.fields.customerId, manager);
  // Gives the customer a lead it came from, so that events planned for that lead are covered too.
  customer.sources.push({ leadId: 'earlier', name: '展会咨询' });
  const lead = leads
    .ofTenant(colleague.tenantId)
    .find((known) => known.lead.ownerUserId === colleague.id);
  if (!lead) throw new Error('No lead to hand over');
  // The order matters for the states below: the customer's visit, the customer, its earlier lead,
  // a separate lead, and an entry that belongs to none of them.
  const ids = [visit.id, customer.id, 'earlier', lead.lead.id, ''];
  // Indexes 0 to 4 become 1 to 5 February, so the events don't overlap.
  const planned = ids.map((entityId, day) => {
    const origin = { entityId, type: 'FOLLOW_UP_DUE' } as EventOrigin;
    return calendar.add(colleague, on(`0${day + 1}`, '01:00', '02:00'), origin);
  });
  // Reads the status anew from the event objects that add returned, which the handovers change in
  // place.
  const states = () => planned.map(({ status }) => status);
  const change = { ownerUserId: manager.id, reason: '片区调整', requestId: '' };
  const off = 'CANCELLED';
  book.transfer(customer, manager, change);
  // Handing the customer over cancels the first three; the separate lead is still the colleague's.
  expect(states()).toEqual([off, off, off, 'SCHEDULED', 'SCHEDULED']);
  leads.handOver(lead, manager, { ...change, action: 'TRANSFERRED' });
  // The lead's own handover takes the fourth off as well, and the unrelated event stays scheduled.
  expect(states()).toEqual([off, off, off, off, 'SCHEDULED']);
});
