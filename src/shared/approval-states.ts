/**
 * Holds the states of approvals with their labels, and two checks that compare states and ids to
 * tell what a user may do. Both require a pending instance, so nothing is offered once it is
 * decided or withdrawn.
 */
export type ApprovalInstanceStatus = 'APPROVED' | 'PENDING' | 'REJECTED' | 'WITHDRAWN';
export type ApprovalTaskStatus = 'APPROVED' | 'CANCELED' | 'PENDING' | 'REJECTED';

export const APPROVAL_INSTANCE_STATUS_LABELS: Readonly<Record<ApprovalInstanceStatus, string>> =
  Object.freeze({
    APPROVED: '已通过',
    PENDING: '审批中',
    REJECTED: '已驳回',
    WITHDRAWN: '已撤回',
  });

export const APPROVAL_TASK_STATUS_LABELS: Readonly<Record<ApprovalTaskStatus, string>> =
  Object.freeze({
    APPROVED: '已通过',
    CANCELED: '已取消',
    PENDING: '待审批',
    REJECTED: '已驳回',
  });

/**
 * Spelled `CANCELLED` here, but `CANCELED` for approval tasks; the keys are not interchangeable.
 */
export const OFFICE_TASK_STATUS_LABELS = Object.freeze({
  OPEN: '进行中',
  COMPLETED: '已完成',
  CANCELLED: '已取消',
});

interface ApplicationState {
  applicantUserId: string;
  /**
   * Without a number here no step is current, since `nodeOrder` is compared strictly.
   */
  currentNodeOrder?: null | number;
  id: string;
  status: ApprovalInstanceStatus;
}

interface ApprovalStep {
  approvalInstanceId: string;
  approverUserId: string;
  nodeOrder: number;
  status: ApprovalTaskStatus;
}

/** Whether the user may withdraw the application. */
export function isMyPendingApplication(
  instance: Pick<ApplicationState, 'applicantUserId' | 'status'>,
  userId: string,
): boolean {
  return instance.status === 'PENDING' && instance.applicantUserId === userId;
}

/** Whether it is the user's turn to decide. */
export function isMyCurrentApprovalStep(
  task: ApprovalStep,
  instance: Omit<ApplicationState, 'applicantUserId'>,
  userId: string,
): boolean {
  // The ids are compared as well, because step 2 of one instance would otherwise match step 2 of
  // another.
  return (
    task.approvalInstanceId === instance.id &&
    task.status === 'PENDING' &&
    instance.status === 'PENDING' &&
    task.approverUserId === userId &&
    task.nodeOrder === instance.currentNodeOrder
  );
}
