/*
 * Loads snapshots through the badge source with mocked counters and checks what the badge
 * functions make of them. The loading tests share one grant and request and swap at most the
 * counter or field they are about; the last test hands a count straight to `tabBadge`.
 */
import { expect, it, vi } from 'vitest';

import type { NavigationSnapshot } from '@/framework/access/navigation-grant';

import { type BADGE_COUNTERS, createBadgeSource } from './badge-source';
import { chipCounts, needsAttention, tabBadge, tabBadges } from './tab-badges';

const grant: NavigationSnapshot = {
  applicationCode: 'CORVANE_CRM',
  buttons: [],
  buttonsByPath: {},
  menus: [],
  paths: [
    '/sales/reminders',
    '/office/reminders',
    '/channels/conversations',
    '/office/approvals',
    '/office/tasks',
  ],
};
const request = { grant, include: { message: true, todo: true }, userId: '7' };

/**
 * The mocks are new on each call, so no call record reaches another test; `changes` comes last and
 * replaces defaults of the same name.
 */
function countersWith(changes: Partial<typeof BADGE_COUNTERS> = {}) {
  return {
    conversationUnread: vi.fn(async () => ({ conversations: [], count: 2, partial: true })),
    dueTodayTasks: vi.fn(async () => ({ count: 1 })),
    eventReminderUnread: vi.fn(async () => ({ count: 50 })),
    officeReminderUnread: vi.fn(async () => ({ count: 0 })),
    pendingApprovals: vi.fn(async () => [
      { approverUserId: '7', status: 'PENDING' },
      { approverUserId: '8', status: 'PENDING' },
      { approverUserId: '7', status: 'APPROVED' },
    ]),
    siteUnread: vi.fn(async () => ({ count: 1 })),
    workbenchUnread: vi.fn(async () => ({ count: 2 })),
    ...changes,
  };
}

it('adds up what is granted and the user’s own', async () => {
  const counters = countersWith();
  const snapshot = await createBadgeSource(counters).load(request);
  // Notices 1 + 2 + 0 and conversations 2 make 5, with a plus as the conversations are partial.
  // One approval is both pending and for user 7, and one task is due: 2.
  expect(tabBadges(snapshot)).toEqual({
    message: { count: 5, srText: '，至少 5 条未读', text: '5+' },
    todo: { count: 2, srText: '，2 项待办', text: '2' },
  });
  expect(chipCounts(snapshot)).toEqual({ conversations: '2+', notices: '3' });
  expect(counters.eventReminderUnread).not.toHaveBeenCalled();
});

it('shows what is known when a counter fails or answers nonsense', async () => {
  const fail = () => Promise.reject(new Error('offline'));
  const half = await createBadgeSource(
    countersWith({ dueTodayTasks: async () => ({ count: 1.5 }), workbenchUnread: fail }),
  ).load(request);
  // The two other sources leave 1 + 0 notices, marked degraded; 1.5 is no whole number, so the due
  // tasks fail.
  expect(half).toMatchObject({
    message: { notices: { count: 1, degraded: true, status: 'ok' } },
    todo: { dueTasks: { status: 'failed' } },
  });
  expect(needsAttention(half)).toBe(true);

  const none = await createBadgeSource(
    countersWith({ officeReminderUnread: fail, siteUnread: fail, workbenchUnread: fail }),
  ).load(request);
  expect(none.message.notices).toEqual({ status: 'failed' });
});

it('asks nothing of a user without these pages', async () => {
  const counters = countersWith();
  const snapshot = await createBadgeSource(counters).load({
    ...request,
    grant: { ...grant, applicationCode: 'OTHER' },
  });
  // `toEqual` skips undefined properties, so the two keys that `tabBadges` returns without a badge
  // pass.
  expect(tabBadges(snapshot)).toEqual({});
  for (const counter of Object.values(counters)) expect(counter).not.toHaveBeenCalled();
});

it('stops counting aloud beyond 99', () => {
  expect(tabBadge([{ count: 120, status: 'ok' }], '项待办')).toEqual({
    count: 120,
    srText: '，超过 99 项待办',
    text: '99+',
  });
});
