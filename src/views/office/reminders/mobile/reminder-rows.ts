import type {
  EventReminder,
  InboxReadAllResult,
  SalesReminder,
  TaskReminder,
} from '@/api/reminder-inboxes';
import { accessibleLocation, allowedDestination } from '@/framework/access/palisk-routes';
import { hasMenuPermission } from '@/framework/access/menu-permission';
import type { NavigationSnapshot } from '@/framework/access/navigation-grant';
import type { CrmRoute } from '@/framework/types';
import type { CardTag } from '@/components/mobile/card';
import { formatShanghaiDateTime } from '@/shared/shanghai-time';
import {
  REMINDER_ITEM_TYPE_LABELS,
  REMINDER_SEVERITY_LABELS,
  REMINDER_STATUS_LABELS,
  reminderItemRoute,
  reminderItemTypeLabel,
} from '@/shared/reminder-items';
import type { PageLocation } from '@/shared/reminder-items';
import { phoneWorkplace } from '@/shared/phone-links';
import { officeTaskRoute, TASK_REMINDER_KIND_LABELS } from '@/shared/task-reminders';

export const SALES_INBOX = '/sales/reminders';
export const TASK_INBOX = '/office/reminders';
export const EVENT_INBOX = '/office/event-reminders';

export type ReminderEntry =
  | { inbox: typeof EVENT_INBOX; row: EventReminder }
  | { inbox: typeof SALES_INBOX; row: SalesReminder }
  | { inbox: typeof TASK_INBOX; row: TaskReminder };
export type ReminderInboxPath = ReminderEntry['inbox'];

/** What one row shows and offers, whatever it is about. */
export interface NoticeRowModel {
  canGo: boolean;
  description: string;
  id: string;
  ignorable: boolean;
  meta: string;
  tags: CardTag[];
  title: string;
  unread: boolean;
}

interface ReminderRowModel extends NoticeRowModel {
  inbox: ReminderInboxPath;
  location: null | PageLocation;
}

interface Reader {
  routes: readonly CrmRoute[];
  userId: string;
}

export const PHONE_INBOX_TITLES: Readonly<Record<string, string>> = Object.freeze({
  [SALES_INBOX]: '我的提醒',
  [TASK_INBOX]: '任务提醒',
  [EVENT_INBOX]: '日程提醒',
});

const {
  AUTOMATIC_POOL_RECYCLED,
  AUTOMATIC_POOL_WARNING,
  CONTRACT_APPROVAL_PENDING,
  CONTRACT_EXPIRING,
  CUSTOMER_POOL_AGING,
  CUSTOMER_VISIT_DUE,
  FOLLOW_UP_DUE,
  INVOICE_APPROVAL_PENDING,
  PAYMENT_APPROVAL_PENDING,
  PAYMENT_PLAN_DUE,
} = REMINDER_ITEM_TYPE_LABELS;

export const REMINDER_COVERAGE_NOTE = `提醒由系统定时生成，覆盖：${[
  CONTRACT_APPROVAL_PENDING,
  CONTRACT_EXPIRING,
  PAYMENT_APPROVAL_PENDING,
  PAYMENT_PLAN_DUE,
  INVOICE_APPROVAL_PENDING,
  FOLLOW_UP_DUE,
  CUSTOMER_VISIT_DUE,
  AUTOMATIC_POOL_WARNING,
  AUTOMATIC_POOL_RECYCLED,
  CUSTOMER_POOL_AGING,
].join('、')}。`;

const severityTones: Readonly<Record<string, CardTag['tone']>> = {
  CRITICAL: 'danger',
  WARNING: 'warning',
};

export function canMarkInbox(inbox: string, grant: NavigationSnapshot | null | undefined): boolean {
  return inbox === SALES_INBOX || hasMenuPermission(grant, inbox, 'CRM_REMINDER_ACK');
}

export function reminderRow(entry: ReminderEntry, reader: Reader): ReminderRowModel {
  if (entry.inbox === EVENT_INBOX) return eventReminderRow(entry.row, reader);
  return entry.inbox === TASK_INBOX
    ? taskReminderRow(entry.row, reader)
    : salesReminderRow(entry.row, reader);
}

function salesReminderRow(reminder: SalesReminder, { routes }: Reader): ReminderRowModel {
  const { dueAt, id, itemType, reference, severity, status } = reminder;
  const opens = (path: string) => allowedDestination(path, routes);
  const location = accessibleLocation(phoneWorkplace(reminderItemRoute(reminder), opens), routes);
  const statusLabel = REMINDER_STATUS_LABELS[status];
  return {
    canGo: location !== null && status !== 'RESOLVED',
    description: reference,
    id,
    ignorable: status === 'UNREAD' || status === 'READ',
    inbox: SALES_INBOX,
    location,
    meta: dueAt ? `到期 ${formatShanghaiDateTime(dueAt)}` : '',
    tags: [
      {
        label: REMINDER_SEVERITY_LABELS[severity] ?? REMINDER_SEVERITY_LABELS.INFO,
        tone: severityTones[severity] ?? 'info',
      },
      ...(status !== 'UNREAD' && statusLabel ? [{ label: statusLabel }] : []),
    ],
    title: reminderItemTypeLabel(itemType, dueAt) || '提醒',
    unread: status === 'UNREAD',
  };
}

function taskReminderRow(reminder: TaskReminder, { routes }: Reader): ReminderRowModel {
  const { dueAt, id, kind, readAt, taskId, title } = reminder;
  const location = accessibleLocation(officeTaskRoute(taskId), routes);
  const late = kind === 'OVERDUE';
  return {
    canGo: location !== null,
    description: title,
    id,
    ignorable: false,
    inbox: TASK_INBOX,
    location,
    meta: `截止 ${formatShanghaiDateTime(dueAt)}`,
    tags: [{ label: TASK_REMINDER_KIND_LABELS[kind] ?? '提醒', tone: late ? 'danger' : 'warning' }],
    title: late ? '任务已逾期' : '任务 24 小时内到期',
    unread: !readAt,
  };
}

function eventReminderRow(reminder: EventReminder, { routes, userId }: Reader): ReminderRowModel {
  const { eventId, id, ownerUserId, readAt, startAt, title } = reminder;
  const shared: Record<string, string> = ownerUserId === userId ? {} : { shared: '1' };
  const location = accessibleLocation(
    { path: '/office/calendar', query: { eventId, ...shared } },
    routes,
  );
  return {
    canGo: location !== null,
    description: title,
    id,
    ignorable: false,
    inbox: EVENT_INBOX,
    location,
    meta: `开始 ${formatShanghaiDateTime(startAt)}`,
    tags: [{ label: '开始前提醒', tone: 'info' }],
    title: '日程即将开始',
    unread: !readAt,
  };
}

export function summarizeReadAll(results: readonly InboxReadAllResult[]): {
  failed: string[];
  marked: number;
} {
  return {
    failed: results.filter(({ status }) => status === 'failed').map(({ path }) => path),
    marked: results.reduce((sum, result) => sum + (result.status === 'ok' ? result.marked : 0), 0),
  };
}

const titlesOf = (paths: readonly string[]) =>
  paths.map((path) => PHONE_INBOX_TITLES[path] ?? '').join('、');

export function readAllFailureMessage(failed: readonly string[]): string {
  return `${titlesOf(failed)}未能标为已读`;
}

export function readAllFailureDetail(
  attempted: readonly string[],
  failed: readonly string[],
): string {
  const done = attempted.filter((path) => !failed.includes(path));
  return `${done.length > 0 ? `${titlesOf(done)}已标为已读；` : ''}其余仍为未读，请稍后重试。`;
}
