/*
 * Gives the approval insight views their words, their links and small helpers for the list. Types
 * and scopes are turned into labels through fixed tables, and a type with an id is turned into the
 * page of its record. The helpers keep no state.
 */
import type {
  ApprovalInsightItem,
  ApprovalInsightSnapshot,
  ApprovalInsightType,
} from '@/api/agent/approval-insights';
import type { AgentScope } from '@/api/agent/sales-reports';
import { entityRecordRoute } from '@/shared/reminder-items';
import type { PageLocation, RecordEntityType } from '@/shared/reminder-items';

export const APPROVAL_INSIGHT_TYPE_LABELS: Readonly<Record<ApprovalInsightType, string>> =
  Object.freeze({ CONTRACT: '合同', INVOICE: '发票', OFFICE: '办公', PAYMENT: '回款' });

export const AGENT_SCOPE_LABELS: Readonly<Record<AgentScope, string>> = Object.freeze({
  SELF: '本人范围',
  TENANT: '本租户范围',
});

export const APPROVAL_SCOPES = (['SELF', 'TENANT'] as const).map((value) => ({
  label: AGENT_SCOPE_LABELS[value],
  value,
}));

/**
 * The names used for insights differ from those of the records: PAYMENT, for example, leads to
 * PAYMENT_RECEIPT.
 */
const RECORD_TYPES: Readonly<Record<ApprovalInsightType, RecordEntityType>> = {
  CONTRACT: 'CONTRACT',
  INVOICE: 'INVOICE_APPLICATION',
  OFFICE: 'OFFICE_APPROVAL',
  PAYMENT: 'PAYMENT_RECEIPT',
};

export const TRUNCATED_TEXT = '返回结果已截断，数量以本次返回记录为准。';

/** The page that shows the record with its approval; whether the user may open it is another question. */
export function approvalInsightLink(type: string, entityId: string): null | PageLocation {
  // The type is any string here, so only the table's own keys count: 'LEAVE' gives null, and so
  // does an inherited name such as 'toString'.
  return Object.hasOwn(RECORD_TYPES, type)
    ? entityRecordRoute(RECORD_TYPES[type as ApprovalInsightType], entityId)
    : null;
}

/** Half an answer is none. */
export const isInsightSnapshot = ({ counts, items }: ApprovalInsightSnapshot): boolean =>
  Array.isArray(items) && typeof counts === 'object';

/** Those of one kind; without one, all of them. */
export const filterApprovalInsights = (
  items: readonly ApprovalInsightItem[],
  type: '' | ApprovalInsightType,
): ApprovalInsightItem[] => items.filter((item) => !type || item.type === type);

/**
 * The type is part of the key, so equal ids of two types stay apart.
 */
export const approvalInsightKey = ({ entityId, type }: { entityId: string; type: string }) =>
  `${type}:${entityId}`;

/** Whole hours, never less than none */
export function formatWaitingHours(seconds: unknown): string {
  // 7199 seconds are 1.99 hours and give 1; -5 gives -1, which is raised to 0; undefined becomes
  // NaN and also ends as 0.
  const hours = Math.floor(Number(seconds) / 3600);
  return `${Number.isFinite(hours) ? Math.max(0, hours) : 0} 小时`;
}
