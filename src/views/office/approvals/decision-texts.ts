import type { ApprovalInstance } from '@/api/workflow/approvals';
import { APPROVAL_INSTANCE_STATUS_LABELS } from '@/shared/approval-states';

export type DecisionKind = 'approve' | 'reject' | 'withdraw';

export const DECISION_LIMIT = 500;

/** What can't be undone by withdrawing an application; the empty text where nothing is lost. */
export function withdrawalWarning({ businessType }: Pick<ApprovalInstance, 'businessType'>) {
  if (businessType === 'OFFICE_REQUEST') return '';
  const noun = { CONTRACT: '这份合同', INVOICE: '这份发票申请', PAYMENT: '这笔回款' }[businessType];
  return `撤回不能恢复：${noun}不能再修改，也不能再次提交审批。`;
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
