import { businessNodeName } from '@/api/office/business-schedule-rules';
import type { BusinessNode, BusinessNodeType } from '@/api/sales/calendar-nodes';
import { formatSalesDateTime } from '@/shared/shanghai-time';
import {
  recordEntityLabel,
  REMINDER_ITEM_TYPE_LABELS,
  reminderItemTypeLabel,
} from '@/shared/reminder-items';

const types: readonly BusinessNodeType[] = [
  'FOLLOW_UP_DUE',
  'CUSTOMER_VISIT_DUE',
  'PAYMENT_PLAN_DUE',
  'CONTRACT_EXPIRING',
];

export const NODE_TYPE_OPTIONS = types.map((value) => ({
  label: REMINDER_ITEM_TYPE_LABELS[value],
  value,
}));

/** The record's name; where it has none that can be read, its kind. */
export const businessNodeTitle = (node: BusinessNode): string =>
  businessNodeName(node) || `${recordEntityLabel(node.source.entityType)} · 名称暂不可用`;

/** What is to be done, or should have been done by now. */
export const businessNodeKind = ({ dueAt, dueDate, source }: BusinessNode): string =>
  reminderItemTypeLabel(source.type, dueAt ?? dueDate ?? undefined);

export function businessNodeTimeText(
  { dueAt, dueDate, timeBasis }: BusinessNode,
  format = formatSalesDateTime,
): string {
  if (timeBasis === 'BUSINESS_DATE') return dueDate || '未指定日期';
  return dueAt ? format(dueAt) : '未指定时间';
}

/** Nobody else's records are shown, whatever the service sends. */
export function isOwnNodeList(
  { items, scope }: { items: readonly BusinessNode[]; scope: string },
  userId: string,
): boolean {
  return scope === 'SELF' && items.every(({ ownerUserId }) => ownerUserId === userId);
}
