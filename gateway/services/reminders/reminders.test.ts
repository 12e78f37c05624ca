import { expect, it } from 'vitest';

import type {
  EventReminder,
  ReminderPage,
  SalesReminder,
  TaskReminder,
} from '../../../src/api/reminder-inboxes';
import { shanghaiToday } from '../../../src/shared/date-range';
import { staff } from '../../core/people';
import { openServices } from '../../testing';
import { eventBook } from '../calendar/event-book';
import { taskBook } from '../office-tasks/task-book';
import { registerTodos } from '../todos';
import { todoBook } from '../todos/todo-book';
import { workbenchItems } from '../todos/workbench-items';
import { paymentPlanBook } from '../trade/payment-plan-book';
import { tradeBook } from '../trade/trade-book';
import { registerReminders } from './index';
import { salesInbox } from './sales-inbox';

const { everything: user, newcomer, sales, tenantAdmin } = staff;

it('counts what each inbox holds unread', async () => {
  const { as, gateway } = openServices([registerReminders], [user, newcomer]);
  const call = as(user);
  const count = async (path: string, by = call) =>
    ((await by('GET', `${path}/unread-count`)).answer as { count: number }).count;
  const office = '/crm-office/v1/office-reminders';

  const before = await count(office);
  expect(before).toBeGreaterThan(0);
  expect((await call('GET', `${office}?page=0&size=1&unreadOnly=true`)).answer).toMatchObject({
    items: { length: 1 },
    unreadCount: before,
  });
  expect((await call('POST', `${office}/read-all`)).answer).toEqual({ marked: before });
  expect(await count(office)).toBe(0);
  // Tomorrow other tasks fall due.
  gateway.clock.advance(3 * 24 * 60 * 60 * 1000);
  expect(await count(office, as(user))).toBeGreaterThan(0);

  expect((await as(newcomer)('GET', `${office}/unread-count`)).status).toBe(403);
});

it('files a desktop link among the own reminders, once for each request', async () => {
  const { as } = openServices([registerReminders], [user]);
  const call = as(user);
  const inbox = '/crm-api/v1/workbench-notifications';
  const link = {
    path: '/settings/business',
    requestId: crypto.randomUUID(),
    title: '租户业务配置',
  };

  await call('POST', `${inbox}/desktop-links`, link);
  await call('POST', `${inbox}/desktop-links`, link);
  const links = ((await call('GET', inbox)).answer as SalesReminder[]).filter(
    (reminder) => reminder.itemType === 'DESKTOP_LINK',
  );
  expect(links).toMatchObject([{ linkPath: link.path, reference: link.title, status: 'UNREAD' }]);

  const foreign = { ...link, path: 'https://example.com/', requestId: crypto.randomUUID() };
  expect((await call('POST', `${inbox}/desktop-links`, foreign)).status).toBe(400);
});

it('reminds whoever decides on a payment; its owner finds it on the workbench', () => {
  const { gateway } = openServices([registerReminders], [sales, tenantAdmin]);
  const type = 'PAYMENT_APPROVAL_PENDING';
  for (const { history, status } of gateway.part(tradeBook).of('payments')) {
    if (history[0] && status === 'PENDING_APPROVAL') history[0].changedAt = gateway.clock.iso();
  }
  const items = gateway
    .part(workbenchItems)(sales, 'SELF', 7)
    .filter((item) => item.type === type);
  expect(items.map(({ ownerUserId }) => ownerUserId)).toContain(sales.id);
  const remindersOf = (reader: typeof sales) =>
    gateway
      .part(salesInbox)
      .of(reader)
      .filter(({ itemType }) => itemType === type);
  expect(remindersOf(tenantAdmin)).not.toEqual([]);
  expect(remindersOf(sales)).toEqual([]);
});

it('keeps quiet about what was put off until the term is over', async () => {
  const { as, gateway } = openServices([registerReminders, registerTodos], [sales]);
  const inbox = '/crm-api/v1/workbench-notifications';
  const query = { horizonDays: 7, poolRiskDays: 7, scope: 'SELF' } as const;
  const known = gateway.part(salesInbox).of(sales);
  const todo = gateway
    .part(todoBook)
    .todosOf(sales, query)
    .find((entry) =>
      known.some(
        ({ entityId, itemType }) => itemType === 'FOLLOW_UP_DUE' && entityId === entry.entityId,
      ),
    );
  const about = async () =>
    ((await as(sales)('GET', inbox)).answer as SalesReminder[])
      .filter(
        ({ entityId, itemType }) => itemType === 'FOLLOW_UP_DUE' && entityId === todo?.entityId,
      )
      .map(({ status }) => status);
  const before = await about();
  expect(before).toHaveLength(1);

  const term = 30 * 24 * 60 * 60 * 1000;
  const mark = {
    ...query,
    action: 'SNOOZE',
    expiresAt: new Date(gateway.clock.now() + term).toISOString(),
    factVersion: todo?.factVersion,
    key: { entityId: todo?.entityId, type: todo?.type },
    reason: '月底再联系',
    requestId: crypto.randomUUID(),
  };
  expect((await as(sales)('POST', `${inbox}/todo-feedback`, mark)).status).toBe(200);
  expect(await about()).toEqual([]);
  gateway.clock.advance(term);
  expect(await about()).toEqual(['UNREAD']);
});

it('reminds anew of what was read and then got another date', async () => {
  const { as, gateway } = openServices([registerReminders], [sales]);
  const day = 24 * 60 * 60 * 1000;
  const inDays = (days: number) => new Date(gateway.clock.now() + days * day).toISOString();
  const visit = gateway
    .part(tradeBook)
    .of('visits')
    .find(({ ownerUserId, status }) => ownerUserId === sales.id && status === 'PLANNED');
  if (!visit) throw new Error('No planned visit');
  visit.fields.plannedAt = inDays(0.5);
  const ofVisit = () =>
    gateway
      .part(salesInbox)
      .of(sales)
      .filter(({ entityId }) => entityId === visit.id)
      .map(({ status }) => status);
  const book = gateway.part(eventBook);
  const event = book.add(sales, { endAt: inDays(0.51), startAt: inDays(0.5), title: '样机演示' });
  const ofEvent = async () => {
    const { answer } = await as(sales)('GET', '/crm-office/v1/office-event-reminders?size=50');
    const { items } = answer as ReminderPage<EventReminder>;
    return items.filter(({ eventId }) => eventId === event.id).map(({ readAt }) => Boolean(readAt));
  };
  ofVisit();
  await as(sales)('POST', '/crm-api/v1/workbench-notifications/read-all');
  await as(sales)('POST', '/crm-office/v1/office-event-reminders/read-all');
  expect([await ofEvent(), ofVisit()]).toEqual([[true], ['READ']]);

  visit.fields.plannedAt = inDays(8.5);
  book.change(event, sales, { ...event, endAt: inDays(8.51), startAt: inDays(8.5) });
  gateway.clock.advance(day);
  expect([await ofEvent(), ofVisit()]).toEqual([[], ['RESOLVED']]);
  gateway.clock.advance(7 * day);
  expect([await ofEvent(), ofVisit()]).toEqual([[false], ['UNREAD', 'RESOLVED']]);
});

it('reminds anew of a task that is late by now, and of what a voided payment leaves unpaid', async () => {
  const { as, gateway } = openServices([registerReminders], [sales]);
  const hour = 60 * 60 * 1000;
  const office = '/crm-office/v1/office-reminders';
  const inHours = (hours: number) => new Date(gateway.clock.now() + hours * hour).toISOString();
  const task = gateway
    .part(taskBook)
    .add({ dueAt: inHours(12), ownerUserId: sales.id, title: '寄出样件' });
  const ofTask = async () => {
    const { answer } = await as(sales)('GET', `${office}?size=50`);
    const { items } = answer as ReminderPage<TaskReminder>;
    return items
      .filter(({ taskId }) => taskId === task.id)
      .map(({ kind, readAt }) => [kind, Boolean(readAt)]);
  };
  const plans = gateway.part(paymentPlanBook);
  const payment = gateway
    .part(tradeBook)
    .of('payments')
    .find(({ fields: { paymentPlanId }, ownerUserId, status }) => {
      if (ownerUserId !== sales.id || status !== 'APPROVED' || !paymentPlanId) return false;
      return plans.instalmentOf(plans.find(paymentPlanId)).status === 'PAID';
    });
  if (!payment?.fields.paymentPlanId) throw new Error('No instalment is paid');
  const plan = plans.find(payment.fields.paymentPlanId);
  // It was paid before it fell due, so nobody was ever reminded of it.
  plan.dueDate = inHours(-72).slice(0, 10);
  const afterwards = async (status: typeof payment.status) => {
    payment.status = status;
    gateway.clock.advance(hour);
    await as(sales)('GET', office);
    return gateway
      .part(salesInbox)
      .of(sales)
      .find(({ entityId }) => entityId === plan.id)?.status;
  };

  await as(sales)('POST', `${office}/read-all`);
  expect(await ofTask()).toEqual([['DUE_SOON', true]]);
  expect(await afterwards('APPROVED')).toBeUndefined();
  expect(await afterwards('DRAFT')).toBe('UNREAD');
  expect(await afterwards('APPROVED')).toBe('RESOLVED');
  expect(await afterwards('VOIDED')).toBe('UNREAD');
  gateway.clock.advance(12 * hour);
  expect(await ofTask()).toEqual([['OVERDUE', false]]);
});

it('reminds of an instalment as early as it says, and once more when it is late', async () => {
  const { as, gateway } = openServices([registerReminders], [sales]);
  const day = 24 * 60 * 60 * 1000;
  const inDays = (days: number) => shanghaiToday(gateway.clock.now() + days * day);
  const inbox = '/crm-api/v1/workbench-notifications';
  const [plan] = gateway
    .part(paymentPlanBook)
    .unpaid()
    .filter(({ contractId }) => {
      const contract = gateway.part(tradeBook).find('contracts', contractId);
      return contract?.ownerUserId === sales.id;
    });
  if (!plan) throw new Error('No instalment waits');
  Object.assign(plan, { dueDate: inDays(40), reminderDays: 30 });
  const after = async (days: number) => {
    gateway.clock.advance(days * day);
    const reminders = (await as(sales)('GET', inbox)).answer as SalesReminder[];
    return reminders.find(({ entityId }) => entityId === plan.id)?.status;
  };

  expect([await after(0), await after(9)]).toEqual([undefined, undefined]);
  expect(await after(1)).toBe('UNREAD');
  await as(sales)('POST', `${inbox}/read-all`);
  expect([await after(15), await after(15), await after(1)]).toEqual(['READ', 'READ', 'UNREAD']);
  await as(sales)('POST', `${inbox}/read-all`);
  expect(await after(1)).toBe('READ');
});
