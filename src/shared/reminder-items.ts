/*
 * Turns reminder and record codes into the Chinese labels and colours shown to people, and turns
 * the record behind a reminder into the page that opens it. Item and record labels go through one
 * own-key lookup that gives an empty text for an unknown code, so callers may pass raw strings.
 * Routes come from a table keyed by record kind, and none is built unless `asUuid` yields an id.
 * DESKTOP_LINK stands outside both tables, so the label and the route each branch on it.
 */
import { desktopLinkPath } from './desktop-link-path';
import { asUuid } from './random';
import { shanghaiDayOf, shanghaiToday } from './shanghai-time';

export type ReminderItemType =
  | 'AUTOMATIC_POOL_RECYCLED'
  | 'AUTOMATIC_POOL_WARNING'
  | 'CONTRACT_APPROVAL_PENDING'
  | 'CONTRACT_EXPIRING'
  | 'CUSTOMER_POOL_AGING'
  | 'CUSTOMER_VISIT_DUE'
  | 'FOLLOW_UP_DUE'
  | 'INVOICE_APPROVAL_PENDING'
  | 'PAYMENT_APPROVAL_PENDING'
  | 'PAYMENT_PLAN_DUE';

export type ReminderSeverity = 'CRITICAL' | 'INFO' | 'WARNING';
export type ReminderStatus = 'IGNORED' | 'READ' | 'RESOLVED' | 'UNREAD';

/** The records that a reminder or a to-do can open. */
export type RecordEntityType =
  | 'CONTRACT'
  | 'CUSTOMER'
  | 'CUSTOMER_VISIT'
  | 'INVOICE_APPLICATION'
  | 'LEAD'
  | 'OFFICE_APPROVAL'
  | 'OPPORTUNITY'
  | 'PAYMENT_PLAN'
  | 'PAYMENT_RECEIPT';

export interface PageLocation {
  path: string;
  query?: Record<string, string>;
}

export const REMINDER_ITEM_TYPE_LABELS: Readonly<Record<ReminderItemType, string>> = Object.freeze({
  CONTRACT_APPROVAL_PENDING: '合同待审批',
  CONTRACT_EXPIRING: '合同即将到期',
  AUTOMATIC_POOL_WARNING: '客户即将自动进入公海',
  AUTOMATIC_POOL_RECYCLED: '客户已自动进入公海',
  CUSTOMER_POOL_AGING: '公海客户待认领',
  CUSTOMER_VISIT_DUE: '回访即将到期',
  FOLLOW_UP_DUE: '跟进即将到期',
  INVOICE_APPROVAL_PENDING: '发票待审批',
  PAYMENT_APPROVAL_PENDING: '回款待审批',
  PAYMENT_PLAN_DUE: '回款计划到期',
});

/**
 * The keys also decide which kinds count as dated: adding one here changes `isDatedReminder` as
 * well as the late wording.
 */
const OVERDUE_LABELS: Readonly<Partial<Record<ReminderItemType, string>>> = {
  CONTRACT_EXPIRING: '合同已到期',
  CUSTOMER_VISIT_DUE: '回访已逾期',
  FOLLOW_UP_DUE: '跟进已逾期',
  PAYMENT_PLAN_DUE: '回款计划已逾期',
};

/** Whether it can be late; an approval or what the pool took only waits. */
export const isDatedReminder = (itemType: string): boolean =>
  Object.hasOwn(OVERDUE_LABELS, itemType);

export const REMINDER_SEVERITY_LABELS: Readonly<Record<ReminderSeverity, string>> = Object.freeze({
  CRITICAL: '紧急',
  INFO: '提示',
  WARNING: '关注',
});

export const REMINDER_SEVERITY_COLORS: Readonly<Record<ReminderSeverity, string>> = Object.freeze({
  CRITICAL: 'red',
  INFO: 'blue',
  WARNING: 'orange',
});

export const REMINDER_STATUS_LABELS: Readonly<Record<ReminderStatus, string>> = Object.freeze({
  IGNORED: '已忽略',
  READ: '已读',
  RESOLVED: '已解决',
  UNREAD: '未读',
});

const recordPages: Readonly<Record<RecordEntityType, (id: string) => PageLocation>> = {
  CONTRACT: (entityId) => commercial({ entityId, tab: 'contracts' }),
  CUSTOMER: (entityId) => ({ path: '/sales/customers', query: { entityId } }),
  CUSTOMER_VISIT: (entityId) => ({ path: '/sales/visits', query: { entityId } }),
  INVOICE_APPLICATION: (entityId) => ({ path: '/sales/invoices', query: { entityId } }),
  LEAD: (entityId) => ({ path: '/sales/leads', query: { entityId } }),
  // The parameter name becomes the query key through the shorthand, so renaming it changes the
  // address the page receives.
  OFFICE_APPROVAL: (instanceId) => ({ path: '/office/approvals', query: { instanceId } }),
  OPPORTUNITY: (entityId) => ({ path: '/sales/opportunities', query: { entityId } }),
  // Shares the contracts tab with CONTRACT, but under its own key, so that a plan's id is not read
  // as a contract's.
  PAYMENT_PLAN: (paymentPlanId) => commercial({ paymentPlanId, tab: 'contracts' }),
  PAYMENT_RECEIPT: (entityId) => commercial({ entityId, tab: 'payments' }),
};

const RECORD_LABELS: Readonly<Partial<Record<RecordEntityType, string>>> = {
  CONTRACT: '合同',
  CUSTOMER: '客户',
  CUSTOMER_VISIT: '客户回访',
  LEAD: '线索',
  OPPORTUNITY: '商机',
  PAYMENT_PLAN: '回款计划',
};

/** The kind of a record behind a calendar event or a business node. */
export function recordEntityLabel(entityType: string): string {
  // A kind without an entry, such as INVOICE_APPLICATION, gets the general word just as an unknown
  // one does.
  return textOf(RECORD_LABELS, entityType) || '业务记录';
}

/**
 * The name of what a reminder is about; empty for an unknown kind, never its code. What fell due on
 * an earlier day is overdue, as on the home page.
 */
export function reminderItemTypeLabel(itemType: string, dueAt?: string): string {
  if (itemType === 'DESKTOP_LINK') return '电脑端页面';
  const dueDay = shanghaiDayOf(dueAt);
  // Day texts of the form 2024-05-01 sort by date, so a plain text comparison is enough. The empty
  // day must be ruled out first, because it sorts before every date and would count as late.
  // Something due earlier today is not late yet.
  const late = dueDay !== '' && dueDay < shanghaiToday();
  // A late CONTRACT_APPROVAL_PENDING has no overdue wording, so the empty text lets its ordinary
  // label through.
  return (late && textOf(OVERDUE_LABELS, itemType)) || textOf(REMINDER_ITEM_TYPE_LABELS, itemType);
}

export function reminderScopeLabel(scope: null | string | undefined): string {
  if (scope === 'TENANT') return '本租户范围';
  // A missing or unknown scope reads as the person's own.
  return scope === 'DEPT' ? '本部门范围' : '本人范围';
}

/** The page that shows a record; whether the user may open it is another question. */
export function entityRecordRoute(
  entityType: null | string | undefined,
  entityId: null | string | undefined,
): null | PageLocation {
  const id = asUuid(entityId);
  // The own-key check keeps inherited names such as `toString` from being called as page builders,
  // and it is what makes the cast below hold.
  if (!id || !entityType || !Object.hasOwn(recordPages, entityType)) return null;
  return recordPages[entityType as RecordEntityType](id);
}

/** Where a sales reminder leads. */
export function reminderItemRoute(reminder: {
  entityId?: string;
  entityType?: string;
  itemType: string;
  linkPath?: string;
}): null | PageLocation {
  if (reminder.itemType !== 'DESKTOP_LINK') {
    return entityRecordRoute(reminder.entityType, reminder.entityId);
  }
  const path = desktopLinkPath(reminder);
  return path === null ? null : { path };
}

function commercial(query: Record<string, string>): PageLocation {
  return { path: '/sales/commercial', query };
}

function textOf(labels: Readonly<Partial<Record<string, string>>>, key: string): string {
  // Without the own-key check, a key such as `constructor` would return an inherited function
  // instead of a text.
  return (Object.hasOwn(labels, key) && labels[key]) || '';
}
