import type { ApprovalInstance } from '@/api/workflow/approvals';
import { APPROVAL_INSTANCE_STATUS_LABELS } from '@/shared/office-ui';

export type DecisionKind = 'approve' | 'reject' | 'withdraw';

export const DECISION_LIMIT = 500;

/** What a decision did to the application. */
export const decidedText = ({ status }: Pick<ApprovalInstance, 'status'>): string =>
  status === 'PENDING'
    ? '当前节点已通过，申请继续等待下一节点'
    : `申请${APPROVAL_INSTANCE_STATUS_LABELS[status]}`;
