import type { Gateway, GatewayUser } from '../../core/types';
import { approvalBook } from './approval-book';
import { pendingTaskOf } from './stored-approval';

interface PendingTask {
  approverUserId: string;
  /** The contract, payment or invoice to decide about; empty on most applications of the office */
  businessId: string;
  createdAt: string;
  id: string;
}

/** The decisions that a user is asked for. */
export function pendingTasks(gateway: Gateway) {
  const approvals = gateway.part(approvalBook);

  return { of };

  function of(user: Pick<GatewayUser, 'id' | 'tenantId'>): PendingTask[] {
    return approvals.ofTenant(user.tenantId).flatMap((approval) => {
      const task = pendingTaskOf(approval);
      if (task?.approverUserId !== user.id) return [];
      return { ...task, businessId: approval.businessId ?? '' };
    });
  }
}
