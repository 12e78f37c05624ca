import type { SalesReminder } from '../../../src/api/reminder-inboxes';
import { isDesktopLinkPath } from '../../../src/shared/desktop-link-path';
import { invalid, notFound } from '../../core/error';
import { seedId } from '../../core/seed';
import type { Gateway, GatewayUser } from '../../core/types';
import { customerBook } from '../customers/customer-book';

const path = '/crm-api/v1/workbench-notifications';
const inboxPage = { pages: ['/sales/reminders'] };
const hour = 60 * 60 * 1000;

const samples = [
  { dueIn: -6, itemType: 'FOLLOW_UP_DUE', severity: 'CRITICAL', status: 'UNREAD' },
  { dueIn: 5, itemType: 'FOLLOW_UP_DUE', severity: 'WARNING', status: 'UNREAD' },
  { dueIn: 48, itemType: 'AUTOMATIC_POOL_WARNING', severity: 'WARNING', status: 'UNREAD' },
  { dueIn: 30, itemType: 'FOLLOW_UP_DUE', severity: 'INFO', status: 'READ' },
] as const;

/** Everyone's sales reminders, newest first. */
export function salesInbox(gateway: Gateway) {
  const inboxes = new Map<string, SalesReminder[]>();
  const book = gateway.part(customerBook);

  for (const [index, user] of gateway.users.entries()) {
    const customers = book.ofTenant(user.tenantId ?? '');
    const own = customers.filter((customer) => customer.ownerUserId === user.id);
    const about = own.length > 0 ? own : customers;
    inboxes.set(
      user.id,
      samples.slice(0, about.length).map(({ dueIn, ...sample }, nth) => ({
        ...sample,
        dueAt: new Date(gateway.clock.now() + dueIn * hour).toISOString(),
        entityId: about[nth]?.id,
        entityType: 'CUSTOMER',
        id: seedId('sales-reminder', index * samples.length + nth),
        reference: about[nth]?.name ?? '',
      })),
    );
  }

  return {
    add(user: GatewayUser, reminder: SalesReminder) {
      inboxes.set(user.id, [reminder, ...(inboxes.get(user.id) ?? [])]);
    },
    of: (user: GatewayUser) => inboxes.get(user.id) ?? [],
  };
}

export function registerSalesInbox(gateway: Gateway): void {
  const inbox = gateway.part(salesInbox);
  const unreadOf = (user: GatewayUser) =>
    inbox.of(user).filter((reminder) => reminder.status === 'UNREAD');

  function find(user: GatewayUser, id: string | undefined): SalesReminder {
    const reminder = inbox.of(user).find((entry) => entry.id === id);
    if (!reminder) throw notFound();
    return reminder;
  }

  gateway.get<never, SalesReminder[]>(
    path,
    ({ query, user }) => inbox.of(user).slice(0, Number(query.get('limit')) || 500),
    inboxPage,
  );
  gateway.get(`${path}/unread-count`, ({ user }) => ({ count: unreadOf(user).length }), inboxPage);

  gateway.post(
    `${path}/read-all`,
    ({ user }) => {
      const unread = unreadOf(user);
      for (const reminder of unread) reminder.status = 'READ';
      return { marked: unread.length };
    },
    inboxPage,
  );

  gateway.post<{ path: string; title: string }>(`${path}/desktop-links`, ({ body, user }) => {
    if (!isDesktopLinkPath(body.path)) throw invalid({ path: '只能发送本系统电脑端页面的链接' });
    const reminder: SalesReminder = {
      dueAt: gateway.clock.iso(),
      id: crypto.randomUUID(),
      itemType: 'DESKTOP_LINK',
      linkPath: body.path,
      reference: String(body.title),
      severity: 'INFO',
      status: 'UNREAD',
    };
    inbox.add(user, reminder);
    return reminder;
  });

  gateway.post(
    `${path}/:id/read`,
    ({ params, user }) => {
      const reminder = find(user, params.id);
      if (reminder.status === 'UNREAD') reminder.status = 'READ';
      return reminder;
    },
    inboxPage,
  );
  gateway.post(
    `${path}/:id/ignore`,
    ({ params, user }) => {
      const reminder = find(user, params.id);
      if (reminder.status !== 'RESOLVED') reminder.status = 'IGNORED';
      return reminder;
    },
    inboxPage,
  );
}
