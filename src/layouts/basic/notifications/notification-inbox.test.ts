import { createPinia, setActivePinia } from 'pinia';
import { beforeEach, expect, it, vi } from 'vitest';

import { useNotificationInboxStore } from './notification-inbox';

const { list } = vi.hoisted(() => ({ list: vi.fn() }));
vi.mock('@/api/notifications', () => ({ listSiteNotificationsApi: list }));
vi.mock('@/framework/session/palisk-session', () => ({ getSessionTenant: () => '1001' }));

const page = { hidden: false };

beforeEach(() => {
  vi.resetAllMocks();
  vi.useFakeTimers();
  vi.stubGlobal('document', page);
  page.hidden = false;
  setActivePinia(createPinia());
  list.mockResolvedValue({ partialSources: false, unreadCount: 5 });
});

it('reads at most once in twenty seconds, unless it failed or is forced', async () => {
  const inbox = useNotificationInboxStore();
  const reads = async (force = false) => {
    await inbox.refresh('1001:1', force);
    return list.mock.calls.length;
  };
  expect([await reads(), inbox.unread]).toEqual([1, 5]);
  vi.advanceTimersByTime(5000);
  expect([await reads(), await reads(true)]).toEqual([1, 2]);
  vi.advanceTimersByTime(20_000);
  page.hidden = true;
  expect(await reads()).toBe(2);
  page.hidden = false;
  list.mockRejectedValueOnce(new Error('503'));
  expect([await reads(), inbox.unread, inbox.unavailable]).toEqual([3, null, true]);
  expect([await reads(), inbox.unread, inbox.unavailable]).toEqual([4, 5, false]);
});

it('drops the answer for a user who has left', async () => {
  const inbox = useNotificationInboxStore();
  const reading = inbox.refresh('1001:1');
  inbox.scope('1001:2');
  await reading;
  expect(inbox.unread).toBeNull();

  inbox.observed('1001:1', 3);
  inbox.observed('1001:2', 2.5);
  inbox.observed('1001:2', -1);
  expect(inbox.unread).toBeNull();
  inbox.observed('1001:2', 3);
  expect(inbox.unread).toBe(3);
});
