import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-vue';
import { page } from 'vitest/browser';
import { nextTick } from 'vue';

import { navigationSnapshot } from '@/framework/access/navigation-grant';
import { useAccessStore, useUserStore } from '@/framework/stores';
import type { CrmUserInfo } from '@/framework/types';

import { useNotificationInboxStore } from './notification-inbox';
import NotificationBell from './NotificationBell.vue';

const { countInboxUnread, list } = vi.hoisted(() => ({
  countInboxUnread: vi.fn(),
  list: vi.fn(),
}));
vi.mock('@/api/notifications', () => ({ listSiteNotificationsApi: list }));
vi.mock('@/api/reminder-inboxes', () => ({ countInboxUnread }));
vi.mock('./InboxPanel.vue', () => ({ default: { template: '<p>panel</p>' } }));

const signIn = (userId: string) => {
  useAccessStore().accessToken = 'token';
  useUserStore().userInfo = { userId } as CrmUserInfo;
};
const settle = () => vi.advanceTimersByTimeAsync(0);

beforeEach(() => {
  vi.resetAllMocks();
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'] });
  setActivePinia(createPinia());
  signIn('1');
  navigationSnapshot.value = {
    applicationCode: 'CORVANE_CRM',
    buttons: [],
    buttonsByPath: {},
    menus: [],
    paths: ['/sales/reminders', '/office/reminders'],
  };
  list.mockResolvedValue({ unreadCount: 120 });
  countInboxUnread.mockImplementation(async (path: string) => {
    if (path === '/office/reminders') throw new Error('503');
    return { count: 5, partial: false };
  });
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test('it adds reminders to notifications and rests while its panel is open', async () => {
  await render(NotificationBell);
  await settle();
  const bell = page.getByRole('button', { name: '通知中心，125条未读' });
  await expect.element(bell).toHaveTextContent('99+');

  (bell.element() as HTMLElement).click();
  await vi.advanceTimersByTimeAsync(90_000);
  expect(list).toHaveBeenCalledTimes(1);
  (bell.element() as HTMLElement).click();
  await vi.advanceTimersByTimeAsync(30_000);
  expect(list).toHaveBeenCalledTimes(2);

  vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  await vi.advanceTimersByTimeAsync(90_000);
  expect(list).toHaveBeenCalledTimes(2);
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(false);
  document.dispatchEvent(new Event('visibilitychange'));
  await settle();
  expect(list).toHaveBeenCalledTimes(3);

  // Signed out in another tab
  useAccessStore().accessToken = null;
  await vi.advanceTimersByTimeAsync(90_000);
  expect(list).toHaveBeenCalledTimes(3);
});

test('reminders that were read on another page are counted anew at once', async () => {
  await render(NotificationBell);
  await settle();
  countInboxUnread.mockResolvedValue({ count: 0, partial: false });
  useNotificationInboxStore().reminderCounts += 1;
  await settle();
  await expect.element(page.getByRole('button', { name: '通知中心，120条未读' })).toBeVisible();
});

test('a count that cannot be read is marked, another user starts from nothing', async () => {
  list.mockRejectedValue(new Error('503'));
  await render(NotificationBell);
  await settle();
  const unknown = page.getByRole('button', { name: '通知中心（状态暂不可用）' });
  await expect.element(unknown).toHaveTextContent('5?');

  list.mockReturnValue(new Promise(() => undefined));
  countInboxUnread.mockReturnValue(new Promise(() => undefined));
  signIn('2');
  await nextTick();
  await expect.element(page.getByRole('button', { name: '通知中心，0条未读' })).toBeVisible();
});
