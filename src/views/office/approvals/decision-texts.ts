import type { ApprovalInstance } from '@/api/workflow/approvals';
import { APPROVAL_INSTANCE_STATUS_LABELS } from '@/shared/approval-states';

export type DecisionKind = 'approve' | 'reject' | 'withdraw';

export const DECISION_LIMIT = 500;

/** What can't be undone once an application ends without approval; the empty text where nothing is lost. */
export function finalWarning(
  kind: DecisionKind,
  { businessType }: Pick<ApprovalInstance, 'businessType'>,
): string {
  if (kind === 'approve' || businessType === 'OFFICE_REQUEST') return '';
  const noun = { CONTRACT: '这份合同', INVOICE: '这份发票申请', PAYMENT: '这笔回款' }[businessType];
  const step = kind === 'reject' ? '驳回' : '撤回';
  return `${step}不能恢复：${noun}不能再修改，也不能再次提交审批。`;
}

/** What a decision did to the application. */
export function decidedText(answer: Partial<ApprovalInstance> | undefined): string {
  const status = answer?.status;
  // `{}` tells that it was decided, not what that came to.
  if (!status) return '审批结果已确认';
  return status === 'PENDING'
    ? '当前节点已通过，申请继续等待下一节点'
    : `申请${APPROVAL_INSTANCE_STATUS_LABELS[status]}`;
}
