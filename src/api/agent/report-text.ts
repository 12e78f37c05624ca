import { REMINDER_ITEM_TYPE_LABELS } from '@/shared/reminder-items';

import { SALES_TODO_TYPE_LABELS } from '../sales/todo-rules';

/** The codes in the texts and the evidence of sales reports */
const REPORT_METRIC_LABELS: Readonly<Record<string, string>> = Object.freeze({
  ...REMINDER_ITEM_TYPE_LABELS,
  ...SALES_TODO_TYPE_LABELS,
  // Both stand in one report: what its author decides, and what others decide for its author.
  CONTRACT_APPROVAL: '待我审批的合同',
  INVOICE_APPROVAL: '待我审批的发票',
  PAYMENT_APPROVAL: '待我审批的回款',
  CONTRACT_APPROVAL_PENDING: '我提交的待审批合同',
  INVOICE_APPROVAL_PENDING: '我提交的待审批发票',
  PAYMENT_APPROVAL_PENDING: '我提交的待审批回款',
  CONTRACT_AMOUNT: '合同金额',
  CONTRACT_COUNT: '合同数量',
  FOLLOWED_CUSTOMER_COUNT: '已跟进客户数',
  FOLLOW_UP_COUNT: '跟进次数',
  NEW_CONTACT_COUNT: '新增联系人数',
  NEW_CUSTOMER_COUNT: '新增客户数',
  PAYMENT_AMOUNT: '回款金额',
});

const EVIDENCE_SOURCE_LABELS: Readonly<Record<string, string>> = Object.freeze({
  SALES_APPROVAL: '销售审批',
  SALES_METRIC: '销售指标',
  TODO_SNAPSHOT: '十类待办快照',
  WORKBENCH_COUNT: '补充规则快照',
});

/** Where a fact comes from, and what it is; codes that are not known stay. */
export function describeEvidence(sourceType: string, sourceKey: string): string {
  return `${labelOf(EVIDENCE_SOURCE_LABELS, sourceType)} · ${labelOf(REPORT_METRIC_LABELS, sourceKey)}`;
}

/** The text of a sales report in words; a code that is not known stays. */
export function localizeReportText(text: string): string {
  return text
    .replaceAll(/^范围：SELF$/gm, '范围：本人')
    .replaceAll(/^范围：TENANT$/gm, '范围：本租户')
    .replaceAll(
      /^- ([A-Z_]+)(?=：)/gm,
      (_, code: string) => `- ${labelOf(REPORT_METRIC_LABELS, code)}`,
    )
    .replaceAll(/，完成率 (?=，|$)/gm, '，完成率 —');
}

function labelOf(labels: Readonly<Record<string, string>>, code: string): string {
  return (Object.hasOwn(labels, code) && labels[code]) || code;
}
