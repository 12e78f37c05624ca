/*
 * Turns the codes of the figures, and the errors of the calls behind them, into the words that the
 * screens show. Codes that arrive as plain strings are looked up with an own-property check, so
 * that a name from the object prototype never passes for a label. An unknown code gives either a
 * wording that asks for it to be checked or undefined, which leaves the wording to the caller.
 * Both failure texts build on one general sentence; a write whose outcome is not definite gets
 * that sentence through failingWith, other failures go through biFailureText.
 */
import { takeOver } from '@/api/client/failure-marks';
import { failingWith, withDiagnosticId } from '@/api/failures/failure-text';
import { normalizeRequestError, safeServerMessage } from '@/api/failures/request-error';
import type { BiDimension, BiScope, BiTodoType, OfficeMetric } from '@/api/bi/bi-analytics';
import { definiteFailureStatus, localErrorMessage } from '@/api/failures/write-outcome';
import { classificationOf } from '@/records/bi-record-labels';
import type { BiClassification } from '@/records/bi-record-labels';

/**
 * A code added to one of the unions, such as BiScope, without words in its table fails to compile.
 */
type Labels<Code extends string> = Readonly<Record<Code, string>>;

export const BI_SCOPE_LABELS: Labels<BiScope> = Object.freeze({
  DEPARTMENT: '当前部门及下级',
  SELF: '本人',
  TENANT: '当前租户',
});

export const BI_DIMENSION_LABELS: Labels<BiDimension> = Object.freeze({
  NONE: '不分组',
  DAY: '业务日',
  MONTH: '业务月',
  OWNER: '当前负责人',
  STATUS: '状态 / 阶段',
  SOURCE: '来源 / 满意度 / 币种',
  PRODUCT: '产品目录',
});

/** Reminders worked out by rules, in the order in which they are counted */
export const BI_TODO_TYPE_LABELS: Labels<BiTodoType> = Object.freeze({
  CONTACT_LEAD: '联系线索',
  CONTACT_CUSTOMER: '联系客户',
  CONTACT_OPPORTUNITY: '联系商机',
  ASSIGN_LEAD: '分配线索',
  ASSIGN_CUSTOMER: '分配客户',
  POOL_RISK: '公海风险',
  CONTRACT_APPROVAL: '合同审批',
  PAYMENT_APPROVAL: '回款审批',
  INVOICE_APPROVAL: '发票审批',
  CONTRACT_EXPIRING: '合同到期',
});

/** About the user alone */
export const OFFICE_METRIC_LABELS: Labels<OfficeMetric> = Object.freeze({
  TASK_CREATED: '本人新增办公任务',
  TASK_COMPLETED: '本人完成办公任务',
  TASK_OVERDUE: '本人当前逾期任务',
  LOG_PUBLISHED: '本人工作日志',
  REPORT_SUBMITTED: '本人已提交日报/周报/月报',
  ANNOUNCEMENT_RECEIVED: '本人收到公告',
  ANNOUNCEMENT_READ: '本人已读公告',
});

/**
 * Keys are compared whole, so a condition such as `created_at < 结束日` matches only with this exact
 * spacing.
 */
const BI_DATE_BASIS_LABELS: Labels<string> = {
  business_date: '业务日期',
  completed_at: '完成时间',
  'contact.created_at': '联系人创建时间',
  'contract.order_date': '合同订购日期',
  created_at: '创建时间',
  'created_at < 结束日': '创建时间早于统计结束日',
  due_at: '截止时间',
  entered_at: '进入公海时间',
  'entered_at < 结束日': '进入公海时间早于统计结束日',
  issue_date: '开票申请日期',
  occurred_at: '跟进发生时间',
  order_date: '合同订购日期',
  payment_date: '回款实收日期',
  '最新跟进/创建日 < 起日': '最新跟进或创建日早于统计起始日',
  首个批准合同order_date: '首个批准合同订购日期',
};

/**
 * Serves reads and writes alike, hence its mention of both.
 */
const FAILED = '查询或操作未完成，请核对权限、字段及最新状态；未加载的数据不按零统计。';

export function biDateBasisLabel(basis: null | string | undefined): string {
  const text = basis?.trim() ?? '';
  if (Object.hasOwn(BI_DATE_BASIS_LABELS, text)) return BI_DATE_BASIS_LABELS[text] ?? '';
  // A Latin letter or underscore marks a raw field name, which is not shown: `signed_at` gives the
  // wording for an unverified basis, while `签收日` passes as it is. Empty text stays empty.
  return /[A-Z_]/i.test(text) ? '统计口径待核实' : text;
}

/** A status or source that the figures are narrowed to */
export const biFilterLabel = (metric: string, kind: BiClassification, code: string): string =>
  classificationOf(metric, kind, code) ?? '已设置（待核实）';

/** One group of a figure; nothing for a code that is not known. */
export function biGroupLabel(
  { dimension, metric }: { dimension: BiDimension; metric: string },
  key: string,
  nameOf: (userId: string) => string,
): string | undefined {
  // Comes before the check for an empty key, so nameOf also decides what a group without an owner
  // is called.
  if (dimension === 'OWNER') return nameOf(key);
  if (!key) return '未提供';
  // Reminder codes are recognised under whatever dimension is left, before the status and source
  // tables are asked.
  if (Object.hasOwn(BI_TODO_TYPE_LABELS, key)) return BI_TODO_TYPE_LABELS[key as BiTodoType];
  if (dimension === 'STATUS') return classificationOf(metric, 'status', key);
  return dimension === 'SOURCE' ? classificationOf(metric, 'source', key) : key;
}

/** The service's own words, where they are fit to be read. */
export function biFailureText(error: unknown): string {
  takeOver(error);
  const text = localErrorMessage(error) ? FAILED : safeServerMessage(error, FAILED);
  return withDiagnosticId(text, normalizeRequestError(error).traceId);
}

/** That the service is busy does not say whether a write took effect; where to look does. */
export const biWriteFailureText = (error: unknown): string =>
  definiteFailureStatus(error) === undefined ? failingWith(FAILED)(error) : biFailureText(error);
