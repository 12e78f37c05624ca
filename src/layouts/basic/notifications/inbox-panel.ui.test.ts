/*
 * Renders the inbox panel in a browser with a mocked service and a partly faked clock. A list of
 * 21 notices stands in for the service's store; reads cut pages from it, and one test lets
 * archiving shrink it. The tests follow what the user sees after archiving, after failed reads and
 * after a reminder inbox could not be marked.
 */
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-vue';
import { page } from 'vitest/browser';

import type { SiteNotification } from '@/api/notifications';
import { navigationSnapshot } from '@/framework/access/navigation-grant';
import { useUserStore } from '@/framework/stores';
import type { CrmUserInfo } from '@/framework/types';

import InboxPanel from './InboxPanel.vue';

/**
 * Hoisted, because the mock factories below are moved above the imports and need these functions
 * by then.
 */
const api = vi.hoisted(() => ({
  ackableReminderInboxes: vi.fn(),
  countInboxUnread: vi.fn(),
  listSiteNotificationsApi: vi.fn(),
  markInboxesReadAll: vi.fn(),
  setSiteNotificationStateApi: vi.fn(),
}));
// The real module is spread first, so exports not named in the mock keep working.
vi.mock('@/api/notifications', async (original) => ({ ...(await original<object>()), ...api }));
vi.mock('@/api/reminder-inboxes', async (original) => ({ ...(await original<object>()), ...api }));
vi.mock('vue-router', async (original) => ({
  ...(await original<object>()),
  useRouter: () => ({ push: vi.fn() }),
}));

const inboxes = ['/sales/reminders', '/office/reminders'];
/**
 * Advancing by 0 ms fires the timer that starts the first load and lets the answered promises run
 * through.
 */
const settle = () => vi.advanceTimersByTimeAsync(0);
let notices: Partial<SiteNotification>[] = [];

beforeEach(() => {
  // The reset also removes the implementations, so each one is set again below.
  vi.resetAllMocks();
  // Only these are faked, so what the browser tools do through other timers goes on in real time.
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'] });
  setActivePinia(createPinia());
  useUserStore().userInfo = { userId: '1' } as CrmUserInfo;
  navigationSnapshot.value = {
    applicationCode: 'CORVANE_CRM',
    buttons: [],
    buttonsByPath: {},
    menus: [],
    paths: inboxes,
  };
  // One more than a page holds: 20 notices on the first page and notice 21 alone on the second.
  notices = Array.from({ length: 21 }, (_, index) => ({
    category: 'TASK',
    id: String(index + 1),
    occurredAt: '2026-12-18T09:00:00+08:00',
    state: 'READ',
    targetPath: '//elsewhere',
    title: `通知 ${index + 1}`,
  }));
  api.ackableReminderInboxes.mockReturnValue(inboxes);
  api.countInboxUnread.mockResolvedValue({ count: 2, partial: false });
  // Pages count from 0 here: number 1 with size 20 slices from 20 to 40 and yields the single last
  // notice.
  api.listSiteNotificationsApi.mockImplementation(async (number: number, size: number) => ({
    items: notices.slice(number * size, (number + 1) * size),
    size,
    total: notices.length,
    unreadCount: 0,
  }));
});
afterEach(() => vi.useRealTimers());

test('archiving all of the last page leads back to the one before', async () => {
  // Really takes the notice out, so the next read finds 20 in total and nothing on page 2.
  api.setSiteNotificationStateApi.mockImplementation(async ({ id }: SiteNotification) => {
    notices = notices.filter((notice) => notice.id !== id);
  });
  await render(InboxPanel);
  await settle();
  await page.getByRole('button', { name: '第 2 页' }).click();
  await settle();
  await expect.element(page.getByText('通知 21')).toBeVisible();
  // The target path of the test notices starts with two slashes, and the panel offers no button to
  // follow it.
  await expect.element(page.getByRole('button', { name: '前往处理' })).not.toBeInTheDocument();
  await page.getByRole('button', { exact: true, name: '归档' }).click();
  await settle();
  await expect.element(page.getByText('通知 20')).toBeInTheDocument();
  await expect.element(page.getByRole('button', { name: '第 2 页' })).not.toBeInTheDocument();
});

test('what was archived stays so, though the list cannot be read again', async () => {
  await render(InboxPanel);
  await settle();
  // Set after the first load, so the failure strikes the read that follows the archiving and not
  // the opening one.
  api.listSiteNotificationsApi.mockRejectedValueOnce(new Error('503'));
  await page.getByRole('button', { exact: true, name: '归档' }).first().click();
  await settle();
  await expect.element(page.getByText(/^通知状态已保存/)).toBeVisible();
  await expect.element(page.getByText(/通知操作未完成/)).not.toBeInTheDocument();
});

test('after a failure it says so and waits longer before it reads again', async () => {
  api.listSiteNotificationsApi.mockRejectedValueOnce(new Error('503'));
  await render(InboxPanel);
  await settle();
  await expect.element(page.getByText(/通知操作未完成/)).toBeVisible();
  // The pause after a failure is 60 seconds: at 59 there is still one call, and one second later
  // comes the second. That one succeeds, so the third follows after the usual 30.
  await vi.advanceTimersByTimeAsync(59_000);
  expect(api.listSiteNotificationsApi).toHaveBeenCalledTimes(1);
  await vi.advanceTimersByTimeAsync(1000);
  await expect.element(page.getByText(/通知操作未完成/)).not.toBeInTheDocument();
  await vi.advanceTimersByTimeAsync(30_000);
  expect(api.listSiteNotificationsApi).toHaveBeenCalledTimes(3);
});

test('a reminder inbox that could not be marked is told, and all are counted again', async () => {
  // One inbox succeeds and one fails, so the alert must appear and the message of success must
  // not, although two reminders were marked.
  api.markInboxesReadAll.mockResolvedValue([
    { marked: 2, path: inboxes[0], status: 'ok' },
    { path: inboxes[1], status: 'failed' },
  ]);
  const onRemindersUpdated = vi.fn();
  await render(InboxPanel, { props: { onRemindersUpdated } });
  await settle();
  await page.getByRole('button', { name: '提醒全部已读' }).click();
  await settle();
  await expect.element(page.getByRole('alert')).toHaveTextContent('部分提醒未能标为已读，请重试。');
  await expect.element(page.getByText(/已将/)).not.toBeInTheDocument();
  expect(onRemindersUpdated).toHaveBeenCalledTimes(2);
});
