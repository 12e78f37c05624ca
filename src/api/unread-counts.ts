/*
 * Asks several services for the numbers behind the unread counters, and picks the reminder inboxes
 * that a user may open. Each request joins its own defaults with the caller's config through
 * `mergeRequestConfig`. Nothing is cached or caught here, so a failed request rejects to the
 * caller. Pending approvals come back as a list of tasks, not as a number.
 */
import { CRM_APPLICATION_CODE, type NavigationSnapshot } from '@/framework/access/navigation-grant';

import type { SiteNotificationPage } from './notifications';
import { mergeRequestConfig, requestClient, type CrmRequestConfig } from './request';

export interface UnreadCount {
  count: number;
}

export interface ConversationUnread extends UnreadCount {
  conversations: { conversationId: string; unread: number }[];
  /** The real number is at least `count`. */
  partial: boolean;
}

/** What the counters read of an approval task. */
export interface PendingApproval {
  approverUserId: string;
  status: string;
}

const office: CrmRequestConfig = { baseURL: '/crm-office' };

/**
 * Names no `baseURL`, unlike the other requests here, and so leaves it to `requestClient` or the
 * caller's config.
 */
export function workbenchUnread(config?: CrmRequestConfig): Promise<UnreadCount> {
  return requestClient.get(
    '/v1/workbench-notifications/unread-count',
    mergeRequestConfig({}, config),
  );
}

export function officeReminderUnread(config?: CrmRequestConfig): Promise<UnreadCount> {
  return requestClient.get('/v1/office-reminders/unread-count', mergeRequestConfig(office, config));
}

export function eventReminderUnread(config?: CrmRequestConfig): Promise<UnreadCount> {
  return requestClient.get(
    '/v1/office-event-reminders/unread-count',
    mergeRequestConfig(office, config),
  );
}

/** Of the notifications of the bell */
export async function siteUnread(config?: CrmRequestConfig): Promise<UnreadCount> {
  // One record per page is enough, as only `unreadCount` is read from the answer.
  const asked = { ...office, params: { page: 0, size: 1, unreadOnly: true } };
  const { unreadCount: count }: SiteNotificationPage = await requestClient.get(
    '/v1/notifications',
    mergeRequestConfig(asked, config),
  );
  return { count };
}

export function conversationUnread(config?: CrmRequestConfig): Promise<ConversationUnread> {
  return requestClient.get(
    '/v1/channels/conversation-unread',
    mergeRequestConfig({ baseURL: '/crm-channel' }, config),
  );
}

/** The user's own office tasks that are due today. */
export function dueTodayTasks(config?: CrmRequestConfig): Promise<UnreadCount> {
  return requestClient.get('/v1/office-tasks/due-today-count', mergeRequestConfig(office, config));
}

/**
 * Sends no approver, so a caller that wants one user's tasks has to compare `approverUserId`
 * itself.
 */
export function pendingApprovals(config?: CrmRequestConfig): Promise<PendingApproval[]> {
  return requestClient.get(
    '/v1/approval-tasks',
    mergeRequestConfig({ baseURL: '/crm-workflow', params: { status: 'PENDING' } }, config),
  );
}

export interface ReminderInbox {
  path: string;
  title: string;
}

/**
 * The freeze covers the array, not its entries. `grantedReminderInboxes` hands out these same
 * objects, so callers must not change them.
 */
const REMINDER_INBOXES: readonly ReminderInbox[] = Object.freeze([
  { path: '/sales/reminders', title: '销售提醒' },
  { path: '/office/reminders', title: '任务提醒' },
  { path: '/office/event-reminders', title: '日程提醒' },
]);

/** The reminder inboxes whose page the user may open. */
export function grantedReminderInboxes(
  grant: NavigationSnapshot | null | undefined,
): ReminderInbox[] {
  // A missing grant ends here as well, since `undefined` differs from the code.
  if (grant?.applicationCode !== CRM_APPLICATION_CODE) return [];
  return REMINDER_INBOXES.filter((inbox) => grant.paths.includes(inbox.path));
}
