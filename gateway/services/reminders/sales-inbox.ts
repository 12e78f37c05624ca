import type { SalesReminder } from '../../../src/api/reminder-inboxes';
import { todoMarkKey } from '../../../src/api/sales/todo-mark-rules';
import { isDesktopLinkPath } from '../../../src/shared/desktop-link-path';
import { isDatedReminder } from '../../../src/shared/reminder-items';
import { shanghaiDayOf, shanghaiToday } from '../../../src/shared/shanghai-time';
import { invalid, notFound } from '../../core/error';
import { seedId } from '../../core/seed';
import type { Gateway, GatewayUser } from '../../core/types';
import { todoMarkBook } from '../todos/todo-marks';
import { workbenchItems } from '../todos/workbench-items';

const path = '/crm-api/v1/workbench-notifications';
const inboxPage = { pages: ['/sales/reminders'] };
const hour = 60 * 60 * 1000;
const limit = 500;
const usuallyUnread = 4;
const isApplication = (type: string) => type.endsWith('_APPROVAL_PENDING');

/** Everyone's sales reminders, newest first. An hourly job files what falls due and closes what is done. */
export function salesInbox(gateway: Gateway) {
  const inboxes = new Map<string, SalesReminder[]>();
  /** What each user's matters were at the last look, and the day of it */
  const earlier = new Map<string, { day: string; known: ReadonlySet<string> }>();
  const itemsOf = gateway.part(workbenchItems);
  const marks = gateway.part(todoMarkBook);

  gateway.every(hour, () => {
    for (const user of gateway.users) if (inboxes.has(user.id)) update(user);
  });

  return { add, of };

  /** Without what the user has put off; that reminds anew once its term is over. */
  function of(user: GatewayUser): SalesReminder[] {
    const away = new Set(marks.putOff(user).map(todoMarkKey));
    if (away.size === 0) return filedOf(user);
    return filedOf(user).filter((reminder) => {
      if (!away.has(todoOf(reminder))) return true;
      if (reminder.status === 'READ') reminder.status = 'UNREAD';
      return false;
    });
  }

  function filedOf(user: GatewayUser): SalesReminder[] {
    if (!inboxes.has(user.id)) open(user);
    return inboxes.get(user.id) ?? [];
  }

  function add(user: GatewayUser, ...reminders: SalesReminder[]): void {
    inboxes.set(user.id, [...reminders, ...filedOf(user)].slice(0, limit));
  }

  /** The user has worked through the older ones. */
  function open(user: GatewayUser): void {
    inboxes.set(user.id, []);
    update(user);
    for (const reminder of filedOf(user).slice(usuallyUnread)) reminder.status = 'READ';
  }

  function update(user: GatewayUser): void {
    const yesterday = gateway.clock.now() - 24 * hour;
    // Own applications wait for somebody else. At another time a matter reminds anew.
    const matters = new Map(
      itemsOf(user, 'SELF')
        .filter(({ ownerUserId, type }) => !isApplication(type) || ownerUserId !== user.id)
        .map((item) => [seedId(`${user.id} ${item.key} ${item.dueAt}`, 0), item]),
    );
    const filed = filedOf(user);
    const before = earlier.get(user.id);
    const day = shanghaiToday(gateway.clock.now());
    earlier.set(user.id, { day, known: new Set(matters.keys()) });
    for (const reminder of filed) {
      const matter = matters.get(reminder.id);
      if (matter) {
        const { dueAt, reference, severity, type } = matter;
        const dueDay = shanghaiDayOf(dueAt);
        // Whoever read that it falls due may have forgotten it by the time that it is late.
        const isLate = isDatedReminder(type) && before && dueDay >= before.day && dueDay < day;
        // An instalment is open again once its payment was voided.
        if (reminder.status === 'RESOLVED' || (isLate && reminder.status === 'READ')) {
          reminder.status = 'UNREAD';
        }
        Object.assign(reminder, { reference, severity });
      } else if (reminder.entityId && reminder.status !== 'IGNORED') {
        reminder.status = 'RESOLVED';
      }
    }
    const known = new Set(filed.map(({ id }) => id));
    // What fell due long ago is news, too, to whoever has only just got it.
    const fresh = [...matters].filter(
      ([id, { dueAt }]) =>
        !known.has(id) && (before ? !before.known.has(id) : Date.parse(dueAt) > yesterday),
    );
    add(
      user,
      ...fresh.map(([id, { key: _, ownerUserId: __, type: itemType, ...matter }]) => ({
        ...matter,
        id,
        itemType,
        status: 'UNREAD' as const,
      })),
    );
  }
}

/** The to-do that asks for the same, by its key. */
function todoOf({ entityId, entityType, itemType }: SalesReminder): string {
  if (itemType === 'FOLLOW_UP_DUE') return `CONTACT_${entityType}:${entityId}`;
  if (itemType === 'CUSTOMER_POOL_AGING') return `POOL_RISK:${entityId}`;
  return `${itemType.replace('_APPROVAL_PENDING', '_APPROVAL')}:${entityId}`;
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
