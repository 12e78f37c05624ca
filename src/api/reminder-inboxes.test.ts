/*
 * Checks how reminder inboxes are counted, marked as read and offered for marking, against a faked
 * `requestClient` whose `get` and `post` answer what each test sets. The config helpers stay the
 * real ones, so merging runs as it does in the application. Refused answers are tested as closely
 * as good ones, since a wrong count must not pass for a real one.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';

import {
  ackableReminderInboxes,
  countInboxUnread,
  markInboxesReadAll,
  markSalesReminderRead,
} from './reminder-inboxes';
import type { SalesReminder } from './reminder-inboxes';

/**
 * `vi.mock` is moved above the imports, so the fakes its factory uses have to be created by
 * `vi.hoisted` to exist in time.
 */
const { get, post } = vi.hoisted(() => ({ get: vi.fn(), post: vi.fn() }));
vi.mock('./request', async () => ({
  ...(await import('./client/request-config')),
  requestClient: { get, post },
}));

// Clears answers as well as recorded calls; the call counts below rely on it.
beforeEach(() => vi.resetAllMocks());

const reminders = (total: number, unread: number) =>
  Array.from({ length: total }, (_, index) => ({ status: index < unread ? 'UNREAD' : 'READ' }));

describe('the unread count of an inbox', () => {
  // The sales list is asked for at most 500 items, so a list of 500 may be cut off and one of 499
  // is complete.
  it.each([
    ['/sales/reminders', reminders(499, 3), { count: 3, partial: false }],
    ['/sales/reminders', reminders(500, 3), { count: 3, partial: true }],
    ['/office/reminders', { unreadCount: 0 }, { count: 0, partial: false }],
    ['/office/event-reminders', { unreadCount: 7 }, { count: 7, partial: false }],
  ])('of %s', async (path, answer, count) => {
    get.mockResolvedValue(answer);
    expect(await countInboxUnread(path)).toEqual(count);
  });

  // One null entry or unknown status spoils the whole sales list, and a fraction or a numeric
  // string is no count.
  it.each([
    ['/sales/reminders', [...reminders(2, 1), null], '销售提醒暂不可用'],
    ['/sales/reminders', [{ status: 'NEW' }], '销售提醒暂不可用'],
    ['/sales/reminders', { items: [] }, '销售提醒暂不可用'],
    ['/office/reminders', { unreadCount: 2.5 }, '提醒数量暂不可用'],
    ['/office/event-reminders', { unreadCount: '3' }, '提醒数量暂不可用'],
    ['/office/reminders', {}, '提醒数量暂不可用'],
    ['/office/calendar', {}, '当前提醒入口不可用'],
  ])('of %s refuses %j', async (path, answer, message) => {
    get.mockResolvedValue(answer);
    await expect(countInboxUnread(path)).rejects.toThrow(message);
  });
});

it('marks inboxes side by side, each with its own result', async () => {
  // The office answer arrives but counts as failed, because '3' is a string.
  post.mockImplementation(async (url: string) => {
    if (url.includes('event')) throw new Error('503');
    return { marked: url.includes('office') ? '3' : 4 };
  });
  expect(
    await markInboxesReadAll([
      '/sales/reminders',
      '/office/reminders',
      '/office/event-reminders',
      '/office/tasks',
    ]),
  ).toEqual([
    { marked: 4, path: '/sales/reminders', status: 'ok' },
    { path: '/office/reminders', status: 'failed' },
    { path: '/office/event-reminders', status: 'failed' },
    { path: '/office/tasks', status: 'failed' },
  ]);
  // Four paths, three calls: `/office/tasks` has no endpoint and fails without a request.
  expect(post).toHaveBeenCalledTimes(3);
});

it('lets office reminders be marked only with the button of their own page', () => {
  const grant = {
    applicationCode: 'CORVANE_CRM',
    buttons: ['CRM_REMINDER_ACK'],
    buttonsByPath: { '/office/reminders': ['CRM_REMINDER_ACK'] },
    menus: [],
    paths: ['/office/event-reminders', '/office/reminders', '/sales/reminders'],
  };
  // The event inbox is left out although `buttons` holds the right, since only `buttonsByPath` is
  // consulted.
  expect(ackableReminderInboxes(grant)).toEqual(['/sales/reminders', '/office/reminders']);
  expect(ackableReminderInboxes({ ...grant, applicationCode: 'OTHER' })).toEqual([]);
});

it('reads a reminder that is opened, and only an unread one', async () => {
  const reminder = { id: 'r-1', status: 'UNREAD' } as SalesReminder;
  const onRead = vi.fn();
  post.mockResolvedValueOnce({ ...reminder, status: 'READ' }).mockRejectedValueOnce(new Error());
  await markSalesReminderRead(reminder, onRead);
  await markSalesReminderRead(reminder, onRead);
  await markSalesReminderRead({ ...reminder, status: 'READ' }, onRead);
  // One success, one swallowed failure and one reminder already read: two requests, a single
  // callback.
  expect(onRead.mock.calls).toEqual([[{ ...reminder, status: 'READ' }]]);
  expect(post).toHaveBeenCalledTimes(2);
});
