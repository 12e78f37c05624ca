/*
 * Turns the codes that arrive with the records behind a figure into words. A status or source is
 * looked up in two steps, first the table for its record type, then the code within that table.
 * The label functions for types, statuses and sources fall back to a fixed text, while the
 * classification lookup returns undefined and leaves the fallback to its caller.
 */
import { CONTENT_PERIOD_LABELS, CONTENT_STATUS_LABELS } from '@/api/office/office-content-rules';
import { tradeStatusOptions, VISIT_SATISFACTION_LABELS } from '@/api/sales/trade-rules';
import type { BusinessRecordKind } from '@/api/sales/trade-records';
import { CONFIG_ENTITY_LABELS } from '@/shared/configuration-rules';
import { crmEnumLabels } from '@/shared/crm-enum';
import { OFFICE_TASK_STATUS_LABELS } from '@/shared/approval-states';

import { ACTIVITY_TYPE_OPTIONS } from './sales/follow-up-labels';
import { OPPORTUNITY_STAGE_LABELS } from './sales/opportunity-stages';

// What the records behind a figure are, in words; the figures send codes.

type Labels = Readonly<Record<string, string>>;

/**
 * Turns an option list into a lookup by value: { label: 'A', value: 'X' } becomes { X: 'A' }. Of
 * two options with the same value the later label wins.
 */
const labelsOf = (options: readonly { label: string; value: string }[]): Labels =>
  Object.fromEntries(options.map(({ label, value }) => [value, label]));
const tradeStatuses = (kind: BusinessRecordKind) => labelsOf(tradeStatusOptions(kind));

const TYPE_LABELS: Labels = {
  ...CONFIG_ENTITY_LABELS,
  FOLLOW_UP: '跟进记录',
  OFFICE_DOCUMENT: '办公文档',
  OFFICE_TASK: '办公任务',
};

const STATUS_LABELS: Readonly<Record<string, Labels>> = {
  CONTACT: { ACTIVE: '正常', INACTIVE: '已停用' },
  CONTRACT: tradeStatuses('contracts'),
  CUSTOMER: crmEnumLabels('customerStatus'),
  // What it is about
  FOLLOW_UP: CONFIG_ENTITY_LABELS,
  INVOICE: tradeStatuses('invoices'),
  LEAD: crmEnumLabels('leadStatus'),
  OFFICE_DOCUMENT: CONTENT_STATUS_LABELS,
  OFFICE_TASK: OFFICE_TASK_STATUS_LABELS,
  OPPORTUNITY: OPPORTUNITY_STAGE_LABELS,
  PAYMENT: tradeStatuses('payments'),
  VISIT: tradeStatuses('visits'),
};

/**
 * A type with a row here shows only the codes of that row. Types without one let a currency code
 * through in `wordFor`, so adding a row for a type also ends that.
 */
const SOURCE_LABELS: Readonly<Record<string, Labels>> = {
  CUSTOMER: { RECYCLED: '自动回收', RELEASED: '主动退回' },
  FOLLOW_UP: labelsOf(ACTIVITY_TYPE_OPTIONS),
  LEAD: crmEnumLabels('leadSource'),
  OFFICE_DOCUMENT: { ...CONTENT_PERIOD_LABELS, ANNOUNCEMENT: '公告', LOG: '工作日志' },
  VISIT: VISIT_SATISFACTION_LABELS,
};

/** The kind of record that a metric counts, by the first word of its code */
const COUNTED: Labels = {
  ANNOUNCEMENT: 'OFFICE_DOCUMENT',
  FOLLOW: 'FOLLOW_UP',
  FOLLOWED: 'FOLLOW_UP',
  LOG: 'OFFICE_DOCUMENT',
  POOL: 'CUSTOMER',
  REPORT: 'OFFICE_DOCUMENT',
  TASK: 'OFFICE_TASK',
};

export type BiClassification = 'source' | 'status';

export const biEntityTypeLabel = (type: string): string =>
  wordIn(TYPE_LABELS, type) ?? '业务类型待核实';

/**
 * An empty status reads as not provided, an unknown one as still to be verified, so missing data
 * and a new code stay distinguishable.
 */
export const biStatusLabel = (type: string, status: string): string =>
  status ? (wordFor('status', type, status) ?? '状态待核实') : '未提供';

export const biSourceLabel = (type: string, source: string): string =>
  source ? (wordFor('source', type, source) ?? '分类待核实') : '未提供';

/** Nothing for a code that is not known. */
export function classificationOf(
  metric: string,
  kind: BiClassification,
  code: string,
): string | undefined {
  // Only the part before the first underscore counts: a metric 'POOL_SIZE' gives 'POOL', which
  // COUNTED maps to 'CUSTOMER'. A word that COUNTED lacks, such as 'LEAD', is taken as the record
  // type itself.
  const [word = ''] = metric.split('_');
  return wordFor(kind, wordIn(COUNTED, word) ?? word, code);
}

function wordFor(kind: BiClassification, type: string, code: string): string | undefined {
  const labels = wordIn(kind === 'status' ? STATUS_LABELS : SOURCE_LABELS, type);
  const known = labels && wordIn(labels, code);
  // What is traded is told apart by its currency.
  return known ?? (kind === 'source' && !labels && /^[A-Z]{3}$/.test(code) ? code : undefined);
}

/**
 * Own keys only, because a code such as 'constructor' would otherwise find a member inherited from
 * Object.prototype instead of nothing.
 */
function wordIn<T>(table: Readonly<Record<string, T>>, key: string): T | undefined {
  return Object.hasOwn(table, key) ? table[key] : undefined;
}
