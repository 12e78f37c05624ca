/*
 * Keeps an inbox and a set of preferences for each user in memory and serves both over HTTP. The
 * book is the shared state: other services obtain it from the gateway and report through it, and
 * the routes read and change the very objects it holds. A notification passes the reader's
 * preference before it is stored, newest first, under a sequence number that rises across all
 * users. That number lets a batch command stop at what its user had seen, while revisions guard
 * changes to a single notification or preference.
 */
import type {
  NotificationCategory,
  NotificationPreference,
  SiteNotification,
  SiteNotificationPage,
} from '../../src/api/notifications';
import { expectVersion, invalid, notFound } from '../core/error';
import { pageOf } from '../core/paging';
import { tenants } from '../core/people';
import { seedId } from '../core/seed';
import type { Gateway, GatewayUser } from '../core/types';

const path = '/crm-office/v1/notifications';
const hour = 60 * 60 * 1000;
const categories: NotificationCategory[] = [
  'TASK',
  'AI_RESULT',
  'ANNOUNCEMENT',
  'MENTION',
  'SECURITY',
];
/**
 * These can't be switched off. The rule is enforced by the preferences route alone; storing a
 * notification looks at nothing but `enabled`.
 */
const necessary: NotificationCategory[] = ['TASK', 'SECURITY'];

/**
 * What a caller has to supply. Id, time, state, revision and sequence are added when it is stored.
 */
type NewNotification = Pick<SiteNotification, 'category' | 'targetPath' | 'title'>;
interface StoredNotification extends SiteNotification {
  /** Rises with every notification, so that a batch command knows what its user has seen. */
  sequence: number;
}

interface Sample extends NewNotification {
  /**
   * Age at the start of the gateway; 0.5 means 30 minutes.
   */
  hoursAgo: number;
  read?: boolean;
}

const followUpsOf = (customerId: string) =>
  `/sales/follow-ups?subjectType=CUSTOMER&subjectId=${customerId}`;
const customerId = seedId('customer', 0);
const followUps = followUpsOf(customerId);
const customerOfOthers = seedId('customer', 900);

/**
 * These go to users of every enterprise, without a check of their pages. At 190 and 120 hours they
 * are older than any sample below and so have to be added first.
 */
const fromPlatform: readonly Sample[] = [
  {
    category: 'SECURITY',
    hoursAgo: 190,
    read: true,
    targetPath: '/profile',
    title: '您的账号在新的浏览器上登录，如非本人操作请尽快修改密码',
  },
  {
    category: 'ANNOUNCEMENT',
    hoursAgo: 120,
    read: true,
    targetPath: '/office/announcements',
    title: '系统将于本周六 22:00 至 24:00 升级维护',
  },
];

/** By enterprise, oldest first; the last ones are still unread. */
const samples: Readonly<Record<string, readonly Sample[]>> = {
  [tenants[0].id]: [
    {
      category: 'MENTION',
      hoursAgo: 51,
      read: true,
      targetPath: followUps,
      title: '何静怡在跟进记录中提到了您：请补充现场照片',
    },
    {
      category: 'TASK',
      hoursAgo: 27,
      targetPath: '/office/tasks',
      title: '任务“整理年度重点客户名单”已分配给您',
    },
    {
      category: 'ANNOUNCEMENT',
      hoursAgo: 18,
      targetPath: '/office/announcements',
      title: '关于年末客户回访安排的通知',
    },
    {
      category: 'MENTION',
      hoursAgo: 3,
      targetPath: followUps,
      title: '陈思远在跟进记录中提到了您：下周一起拜访客户',
    },
    {
      category: 'AI_RESULT',
      hoursAgo: 2,
      targetPath: `/sales/customers?entityId=${customerId}`,
      title: '客户摘要已生成：杭州云杉精密仪器有限公司',
    },
    {
      category: 'TASK',
      hoursAgo: 0.5,
      targetPath: followUps,
      title: '客户有新的跟进，请查看',
    },
  ],
  [tenants[1].id]: [
    {
      category: 'AI_RESULT',
      hoursAgo: 2,
      targetPath: `/sales/customers?entityId=${customerOfOthers}`,
      title: '客户摘要已生成：上海静安影像诊断中心',
    },
    {
      category: 'TASK',
      hoursAgo: 0.5,
      targetPath: followUpsOf(customerOfOthers),
      title: '客户有新的跟进，请查看',
    },
  ],
};

/** Everyone's notifications and what they want to be told. */
export function notificationBook(gateway: Gateway) {
  // Each list is newest first, with the highest sequence at index 0. The list route takes its
  // cutoff from there.
  const notifications = new Map<string, StoredNotification[]>();
  const preferences = new Map<string, NotificationPreference[]>();
  // One counter for all users, which also makes the ids distinct. It grows before use, so the
  // first number is 1 and a cutoff of 0 covers nothing.
  let sequence = 0;

  const of = (userId: string) => notifications.get(userId) ?? [];
  // The defaults are stored on first use, not just returned. Whoever changes an entry of the
  // result changes the preference itself, and the next notification obeys it.
  const preferencesOf = (userId: string) => {
    const known =
      preferences.get(userId) ??
      categories.map((category) => ({ category, enabled: true, revision: 1 }));
    preferences.set(userId, known);
    return known;
  };

  /** Puts a notification into the inbox, unless its reader switched the category off. */
  function notify(userId: string, notification: NewNotification, at = gateway.clock.now()) {
    const wanted = preferencesOf(userId).find(({ category }) => category === notification.category);
    if (!wanted?.enabled) return undefined;
    sequence += 1;
    const { category, targetPath, title } = notification;
    const added: StoredNotification = {
      category,
      id: seedId('notification', sequence),
      occurredAt: new Date(at).toISOString(),
      revision: 1,
      sequence,
      state: 'UNREAD',
      targetPath,
      title,
    };
    // Builds a new array instead of changing the old one, so a list fetched earlier keeps its
    // length.
    notifications.set(userId, [added, ...of(userId)]);
    return added;
  }

  /** Tells those concerned what `by` did; nobody is told of their own doing, nor twice. */
  function tell(by: string, concerned: Iterable<null | string>, notification: NewNotification) {
    // With `by` A and concerned [A, B, B, null], only B is told, and once.
    for (const userId of new Set(concerned)) {
      if (userId && userId !== by) notify(userId, notification);
    }
  }

  for (const { id, name, pages, tenantId } of gateway.users) {
    // Keeps samples whose page the user has: '/sales/follow-ups?subjectType=…' is looked up as
    // '/sales/follow-ups'. A user without an enterprise gets none of these.
    const own = (samples[tenantId ?? ''] ?? []).filter(
      ({ targetPath }) => (targetPath.split('?')[0] ?? '') in pages,
    );
    for (const { hoursAgo, read, ...sample } of [...fromPlatform, ...own]) {
      // Such a title opens with the name of the person who acted, and that person is not told of
      // it.
      if (sample.title.startsWith(name)) continue;
      // The order matters more than the time: each call puts its entry in front, so going from
      // oldest to newest leaves the list newest first. For 27 hours, 97,200,000 ms are taken off.
      const added = notify(id, sample, gateway.clock.now() - hoursAgo * hour);
      if (added && read) added.state = 'READ';
    }
  }
  return { notify, of, preferencesOf, tell };
}

export function registerNotifications(gateway: Gateway): void {
  const book = gateway.part(notificationBook);
  // Archived notifications stay in the book but vanish from here on: they are neither listed nor
  // counted, and can't be found by id.
  const inboxOf = ({ id }: GatewayUser) => book.of(id).filter(({ state }) => state !== 'ARCHIVED');

  // States only move forward, from UNREAD to READ to ARCHIVED, with READ optional. Asking for the
  // present state changes nothing and leaves the revision alone, so a batch may run twice.
  function move(notification: SiteNotification, state: unknown) {
    if (state !== 'READ' && state !== 'ARCHIVED') throw invalid({ state: '状态无效' });
    if (notification.state === state || notification.state === 'ARCHIVED') return;
    notification.state = state;
    notification.revision += 1;
  }

  gateway.get<never, SiteNotificationPage>(path, ({ query, user }) => {
    const inbox = inboxOf(user);
    const unread = inbox.filter(({ state }) => state === 'UNREAD');
    const { items, size, total } = pageOf(
      query.get('unreadOnly') === 'true' ? unread : inbox,
      query,
      0,
    );
    // The cutoff and the unread count describe the whole inbox, even if only one page or only
    // unread ones are asked for. An empty inbox yields 0. The sequence is stripped from the items
    // and leaves only as the cutoff.
    return {
      cutoff: gateway.clock.iso(),
      cutoffSequence: inbox[0]?.sequence ?? 0,
      items: items.map(({ sequence: _, ...notification }) => notification),
      size,
      total,
      unreadCount: unread.length,
    };
  });

  gateway.post(`${path}/state`, ({ body, user }) => {
    // Only the sequence decides, not the time. After a list with cutoff 8, number 9 stays as it
    // is. If the field is missing, the comparison is with NaN and nothing is selected.
    const seen = inboxOf(user).filter(({ sequence }) => sequence <= Number(body.cutoffSequence));
    for (const notification of seen) move(notification, body.state);
  });

  gateway.post(`${path}/:id/state`, ({ body, params, user }) => {
    // The search is confined to the user's own inbox, so another user's id is answered like an
    // unknown one.
    const notification = inboxOf(user).find(({ id }) => id === params.id);
    if (!notification) throw notFound();
    expectVersion(notification.revision, body.expectedRevision);
    move(notification, body.state);
  });

  gateway.get<never, NotificationPreference[]>(`${path}/preferences`, ({ user }) =>
    book.preferencesOf(user.id),
  );

  gateway.put<Record<string, unknown>, NotificationPreference>(
    `${path}/preferences/:category`,
    ({ body, params, user }) => {
      const preference = book
        .preferencesOf(user.id)
        .find(({ category }) => category === params.category);
      if (!preference) throw notFound();
      // Comes before the revision check and refuses any change to these categories, even one that
      // would leave them on.
      if (necessary.includes(preference.category)) throw invalid({ enabled: '必要通知不能关闭' });
      expectVersion(preference.revision, body.expectedRevision);
      // Anything but a literal true switches the category off, a missing value included.
      preference.enabled = body.enabled === true;
      preference.revision += 1;
      return preference;
    },
  );
}
