/*
 * Reads the sales, task and event reminder inboxes, counts their unread items and marks them as
 * read. Inboxes are named by the path of their page, which decides the service and endpoint to
 * call. The thin API functions pass answers on as they come, while the counting and marking
 * functions below them check the answers at run time before trusting a number. Sales reminders
 * come as a plain list that is counted here; the two office inboxes come in pages that carry their
 * own unread count.
 */
import type { NavigationSnapshot } from '@/framework/access/navigation-grant';
import type { ReminderSeverity, ReminderStatus } from '@/shared/reminder-items';
import type { TaskReminderKind } from '@/shared/task-reminders';

import { encodePathSegment } from './path-segment';
import {
  CRM_SILENT_CONFIG,
  CRM_TAKEOVER_CONFIG,
  mergeRequestConfig,
  requestClient,
} from './request';
import type { CrmRequestConfig } from './request';
import { grantedReminderInboxes } from './unread-counts';

/** One item of the sales reminders. */
export interface SalesReminder {
  dueAt?: string;
  entityId?: string;
  entityType?: string;
  id: string;
  /** What it is about; unknown values may arrive. */
  itemType: string;
  /** Only of a page that the user sent to the desktop. */
  linkPath?: string;
  /** Name of the record. */
  reference: string;
  severity: ReminderSeverity;
  status: ReminderStatus;
}

export interface TaskReminder {
  createdAt: string;
  dueAt: string;
  id: string;
  kind: TaskReminderKind;
  readAt?: string;
  taskId: string;
  title: string;
}

export interface EventReminder {
  createdAt: string;
  endAt: string;
  eventId: string;
  id: string;
  /** Another user's id: an accepted invitation. */
  ownerUserId: string;
  readAt?: string;
  startAt: string;
  title: string;
}

export interface ReminderPage<T> {
  items: T[];
  total: number;
  /** Of the whole inbox. */
  unreadCount: number;
}

/** Pages count from 0. */
export interface ReminderQuery {
  page: number;
  size: number;
  unreadOnly: boolean;
}

export interface InboxUnreadCount {
  count: number;
  /** The real number may be higher. */
  partial: boolean;
}

/**
 * Only an 'ok' result has `marked`, so callers must look at `status` before they read the number.
 */
export type InboxReadAllResult =
  { marked: number; path: string; status: 'ok' } | { path: string; status: 'failed' };

const salesPath = '/v1/workbench-notifications';
const taskPath = '/v1/office-reminders';
const eventPath = '/v1/office-event-reminders';
/**
 * Merged into the office calls to replace the base that `requestClient` was created with.
 */
const office: CrmRequestConfig = { baseURL: '/crm-office' };
/**
 * Serves both as the limit sent with the request and as the mark from which a count is called
 * partial; the two must stay equal.
 */
const salesLimit = 500;

/**
 * Keyed by page path, not by service path. An inbox missing here is reported as failed by
 * `markInboxesReadAll`.
 */
const readAllEndpoints = new Map([
  ['/sales/reminders', { config: {}, url: `${salesPath}/read-all` }],
  ['/office/reminders', { config: office, url: `${taskPath}/read-all` }],
  ['/office/event-reminders', { config: office, url: `${eventPath}/read-all` }],
]);

export function listWorkbenchNotificationsApi(config?: CrmRequestConfig): Promise<SalesReminder[]> {
  const own = { params: { limit: salesLimit } };
  return requestClient.get(salesPath, mergeRequestConfig(own, config));
}

export function readWorkbenchNotificationApi(
  id: string,
  config?: CrmRequestConfig,
): Promise<SalesReminder> {
  // The second argument is the body, which this call does not have; the config has to come third.
  return requestClient.post(`${salesPath}/${encodePathSegment(id)}/read`, undefined, config);
}

export function ignoreWorkbenchNotificationApi(
  id: string,
  config?: CrmRequestConfig,
): Promise<SalesReminder> {
  return requestClient.post(`${salesPath}/${encodePathSegment(id)}/ignore`, undefined, config);
}

export function listOfficeRemindersApi(
  params: ReminderQuery,
  config?: CrmRequestConfig,
): Promise<ReminderPage<TaskReminder>> {
  return requestClient.get(taskPath, mergeRequestConfig({ ...office, params }, config));
}

export function readOfficeReminderApi(id: string, config?: CrmRequestConfig): Promise<unknown> {
  const url = `${taskPath}/${encodePathSegment(id)}/read`;
  return requestClient.post(url, undefined, mergeRequestConfig(office, config));
}

export function listOfficeEventRemindersApi(
  params: ReminderQuery,
  config?: CrmRequestConfig,
): Promise<ReminderPage<EventReminder>> {
  return requestClient.get(eventPath, mergeRequestConfig({ ...office, params }, config));
}

export function readOfficeEventReminderApi(
  id: string,
  config?: CrmRequestConfig,
): Promise<unknown> {
  const url = `${eventPath}/${encodePathSegment(id)}/read`;
  return requestClient.post(url, undefined, mergeRequestConfig(office, config));
}

/** The granted inboxes whose items the user may mark as read. */
export function ackableReminderInboxes(
  grant: NavigationSnapshot | null | undefined,
  inboxes = grantedReminderInboxes(grant),
): string[] {
  // A granted sales inbox needs no button. Any other needs the button under its own path, and
  // without a grant the comparison with `true` turns it away.
  return inboxes
    .map((inbox) => inbox.path)
    .filter(
      (path) =>
        path === '/sales/reminders' ||
        grant?.buttonsByPath[path]?.includes('CRM_REMINDER_ACK') === true,
    );
}

/** Unread items of one inbox; rejects an answer that cannot be a count. */
export async function countInboxUnread(
  path: string,
  config?: CrmRequestConfig,
): Promise<InboxUnreadCount> {
  // The sales answer has no unread count, so the list itself is fetched and counted.
  if (path === '/sales/reminders') return countSales(await listWorkbenchNotificationsApi(config));
  // Only `unreadCount` of the answer is used, so a single item per page is enough.
  const query = { page: 0, size: 1, unreadOnly: true };
  if (path === '/office/reminders') return countOf(await listOfficeRemindersApi(query, config));
  if (path === '/office/event-reminders') {
    return countOf(await listOfficeEventRemindersApi(query, config));
  }
  // Reached for an unknown path before any request is sent; as the function is async, the caller
  // sees a rejection.
  throw new Error('当前提醒入口不可用');
}

/** Marks everything in the given inboxes; each reports for itself and none rejects. */
export function markInboxesReadAll(paths: readonly string[]): Promise<InboxReadAllResult[]> {
  // The calls run at the same time, and the results keep the order of `paths`. Since each callback
  // catches its own request failure, one failed inbox does not hide the results of the others.
  return Promise.all(
    paths.map(async (path): Promise<InboxReadAllResult> => {
      const endpoint = readAllEndpoints.get(path);
      if (!endpoint) return { path, status: 'failed' };
      try {
        const answer = await requestClient.post<null | { marked?: unknown }>(
          endpoint.url,
          undefined,
          mergeRequestConfig(endpoint.config, CRM_TAKEOVER_CONFIG),
        );
        const marked = answer?.marked;
        // An answer without a usable count is a failure even though the request went through; a
        // count of 0 is a success.
        return isCount(marked) ? { marked, path, status: 'ok' } : { path, status: 'failed' };
      } catch {
        return { path, status: 'failed' };
      }
    }),
  );
}

/** Opening a reminder's record counts as reading it; a failure stays silent. */
export async function markSalesReminderRead(
  reminder: SalesReminder,
  onRead?: (updated: SalesReminder) => void,
): Promise<void> {
  // A reminder that is read, resolved or ignored sends no request, so opening it again costs
  // nothing.
  if (reminder.status !== 'UNREAD') return;
  // The failure becomes `undefined` here, which also keeps `onRead` from running below.
  const updated = await readWorkbenchNotificationApi(reminder.id, CRM_SILENT_CONFIG).catch(
    () => undefined,
  );
  if (updated) onRead?.(updated);
}

/**
 * Typed as `unknown` so that `includes` accepts whatever the service sent, even a missing status.
 */
const statuses: readonly unknown[] = ['UNREAD', 'READ', 'RESOLVED', 'IGNORED'];

function countSales(answer: unknown): InboxUnreadCount {
  // One entry with an unknown status refuses the whole list, because leaving it out could make the
  // count too low. An empty list passes and counts as 0.
  const known =
    Array.isArray(answer) &&
    answer.every((item: null | Partial<SalesReminder>) => statuses.includes(item?.status));
  if (!known) throw new Error('销售提醒暂不可用');
  const reminders = answer as SalesReminder[];
  // With 500 entries of which 3 are unread this gives a count of 3 and `partial: true`; with 499
  // it is not partial.
  return {
    count: reminders.filter((reminder) => reminder.status === 'UNREAD').length,
    partial: reminders.length >= salesLimit,
  };
}

/**
 * The service counts the whole inbox, so the result is never partial. A missing page or count
 * throws, so it cannot be mistaken for 0.
 */
function countOf(page: null | { unreadCount?: unknown }): InboxUnreadCount {
  const count = page?.unreadCount;
  if (!isCount(count)) throw new Error('提醒数量暂不可用');
  return { count, partial: false };
}

/**
 * Lets 0 through but turns away negative numbers, fractions, NaN and numeric strings such as '3'.
 */
function isCount(value: unknown): value is number {
  return Number.isSafeInteger(value) && (value as number) >= 0;
}
