/*
 * Turns stored approvals, tasks and handoffs into the answers that pages read. User ids get
 * display names from the directory, and the pending task decides who is shown as current approver
 * and what the reader may do. Nothing is changed here; the flags tell the page what to offer.
 */
import type {
  ApprovalHandoff,
  ApprovalInstance,
  ApprovalTask,
} from '../../../src/api/workflow/approvals';
import { directory } from '../../core/directory';
import { holdsButton, isAdministrator } from '../../core/rights';
import type { Gateway, GatewayUser } from '../../core/types';
import { approvalBook } from './approval-book';
import { pendingTaskOf } from './stored-approval';
import type { StoredApproval, StoredTask } from './stored-approval';

const decides = (user: GatewayUser) => holdsButton(user, 'CRM_WORKFLOW_DECIDE');

/** Whoever sees the tenant's pending tasks and may give them to somebody else. */
export const reassigns = (user: GatewayUser) => isAdministrator(user) && decides(user);

/** Applications and tasks as the pages read them, with names and with what the reader may do. */
export function approvalAnswers(gateway: Gateway) {
  const { nameOf } = gateway.part(directory);
  const { canWithdraw, isOwn } = gateway.part(approvalBook);

  // The functions below are declarations, so they can be returned before the place where they are
  // written.
  return { handoffsOf, instanceOf, listedTaskOf, taskOf };

  function instanceOf(approval: StoredApproval): ApprovalInstance {
    // Takes out what must stay internal; the remaining members are spread into the answer. A new
    // internal member of StoredApproval has to be taken out here as well, or it will be sent
    // along.
    const { handoffs: _handoffs, nodes: _nodes, tasks: _tasks, tenantId: _, ...rest } = approval;
    const { rootDepartmentId: _root, ...facts } = rest;
    // Once nothing is pending, the answer has no approver name and a null node order.
    const task = pendingTaskOf(approval);
    return {
      ...facts,
      applicantDisplayName: nameOf(approval.applicantUserId),
      canWithdraw: canWithdraw(approval),
      createdAt: approval.submittedAt,
      currentApproverDisplayName: task && nameOf(task.approverUserId),
      currentNodeOrder: task?.nodeOrder ?? null,
    };
  }

  function taskOf(approval: StoredApproval, task: StoredTask, user: GatewayUser): ApprovalTask {
    // Compares by identity, so the task has to be the very object held by the approval; a copy
    // would never count as pending.
    const pending = task === pendingTaskOf(approval);
    // An approver who has come to own the record in question may still transfer the task but not
    // decide it, which is why canDecide asks for more than canTransfer. An administrator who is
    // not the approver can get canReassign alone.
    const asked = pending && task.approverUserId === user.id && decides(user);
    return {
      ...task,
      approvalInstanceId: approval.id,
      approverDisplayName: nameOf(task.approverUserId),
      canDecide: asked && !isOwn(approval, user.id),
      canReassign: pending && reassigns(user),
      canTransfer: asked,
    };
  }

  function listedTaskOf(approval: StoredApproval, task: StoredTask, user: GatewayUser) {
    const { applicantUserId, businessType, handoffs, submittedAt, title } = approval;
    // Spreads the task answer and adds facts of its application, so a list needs no second lookup.
    // The last matching handoff counts as the latest, which relies on handoffs being kept in order
    // of time; a task never handed on has no kind.
    return {
      ...taskOf(approval, task, user),
      applicantDisplayName: nameOf(applicantUserId),
      applicantUserId,
      approvalTitle: title,
      businessType,
      lastHandoffKind: handoffs.filter(({ taskId }) => taskId === task.id).at(-1)?.kind,
      submittedAt,
    };
  }

  function handoffsOf({ handoffs }: StoredApproval): ApprovalHandoff[] {
    // The operator's id is replaced by a name, while the ids of giver and receiver stay beside
    // their names.
    return handoffs.map(({ operatorUserId, ...handoff }) => ({
      ...handoff,
      fromDisplayName: nameOf(handoff.fromUserId),
      operatorDisplayName: nameOf(operatorUserId),
      toDisplayName: nameOf(handoff.toUserId),
    }));
  }
}
