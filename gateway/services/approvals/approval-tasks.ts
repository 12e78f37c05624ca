/*
 * Serves the tasks within approvals: listing them, deciding them, and handing them to somebody
 * else. Commands load the approval together with its task, check the right of the user, then the
 * input, and change state last. A decision goes through approvals.conclude, whereas a handoff is
 * written here: an entry in the approval's handoffs, then the new approver on the task. Those
 * entries are read again by expectOwn, which tells former holders from strangers.
 */
import type {
  ApprovalInstance,
  ApprovalTask,
  HandoffCandidateList,
  HandoffCommand,
  HandoffKind,
} from '../../../src/api/workflow/approvals';
import { asked } from '../../core/asked';
import { directory } from '../../core/directory';
import { forbidden, invalid } from '../../core/error';
import { findReceipt } from '../../core/receipt-answer';
import { textOf } from '../../core/text-of';
import type { Gateway, GatewayUser } from '../../core/types';
import { approvalAnswers, reassigns } from './approval-answers';
import { approvalBook } from './approval-book';
import { changed } from './approval-records';
import { approvers } from './approvers';
import { pendingTaskOf } from './stored-approval';
import type { StoredApproval, StoredTask } from './stored-approval';

const root = '/crm-workflow/v1/approval-tasks';
const readers = { pages: ['/office/approvals'] };
const deciders = { buttons: ['CRM_WORKFLOW_DECIDE'] };

export function registerApprovalTasks(gateway: Gateway): void {
  const answers = gateway.part(approvalAnswers);
  const approvals = gateway.part(approvalBook);
  const colleagues = gateway.part(directory);
  const people = gateway.part(approvers);

  /** One's own tasks, or with the scope `TENANT` those of everybody; the latest first. */
  gateway.get<never, ApprovalTask[]>(
    root,
    ({ query, user }) => {
      // The tenant's scope drops the filter by approver, so it needs the right to reassign; what
      // seenBy returns remains the outer limit.
      const ofTenant = query.get('scope') === 'TENANT';
      if (ofTenant && !reassigns(user)) throw forbidden();
      return approvals
        .seenBy(user)
        .flatMap((approval) =>
          approval.tasks
            .filter(({ approverUserId }) => ofTenant || approverUserId === user.id)
            .filter(({ status }) => asked(query).is('status', status))
            .map((task) => answers.listedTaskOf(approval, task, user)),
        )
        .sort((one, other) => lastChangeOf(other).localeCompare(lastChangeOf(one)));
    },
    readers,
  );

  gateway.get(`${root}/capabilities`, ({ user }) => ({ canReassign: reassigns(user) }), readers);

  gateway.get(
    `${root}/handoff-requests/:requestId`,
    ({ params: { requestId }, user }) => {
      // Accepts a receipt of either kind of handoff, so a caller unsure whether its request got
      // through can ask without naming the kind.
      const path = /\/(?:reassign|transfer)$/;
      return { found: findReceipt(gateway, user, { path, requestId }) !== undefined };
    },
    readers,
  );

  for (const decision of ['approve', 'reject'] as const) {
    gateway.post<{ comment?: string }, ApprovalInstance>(
      `${root}/:id/${decision}`,
      ({ body, params, user }) => {
        const { approval, task } = approvals.ofTask(params.id, user);
        const comment = textOf(body.comment);
        // Comes before the check of the comment, so a task that has moved on gives a conflict even
        // when the comment is missing.
        expectOwn(approval, task, user);
        // Holding the task is not enough: a record may pass to its approver while the approval is
        // running, and nobody decides about their own.
        if (approvals.isOwn(approval, user.id)) {
          throw forbidden('不能审批本人负责的业务，请转交其他同事。');
        }
        // A reason is optional for approving and required for rejecting.
        if (comment.length > 500 || (decision === 'reject' && !comment)) {
          throw invalid({ comment: '请填写不超过500字的理由。' });
        }
        const status = decision === 'approve' ? 'APPROVED' : 'REJECTED';
        return answers.instanceOf(approvals.conclude(approval, status, comment || null));
      },
      deciders,
    );
  }

  gateway.get<never, HandoffCandidateList>(
    `${root}/:id/handoff-candidates`,
    ({ params, query, user }) => {
      const { approval, task } = approvals.ofTask(params.id, user);
      // Whatever is not REASSIGN is treated as TRANSFER, including a missing kind.
      const kind = query.get('kind') === 'REASSIGN' ? 'REASSIGN' : 'TRANSFER';
      // The same check as before the handoff itself, so the list is refused to those who could not
      // use it.
      expectRight(kind, approval, task, user);
      return {
        candidates: candidatesOf(kind, approval, task, user).map((member) => ({
          departmentName: colleagues.departmentName(member.departmentId),
          displayName: member.displayName,
          userId: member.userId,
        })),
        currentApproverDisplayName: colleagues.nameOf(task.approverUserId),
        currentApproverUserId: task.approverUserId,
        taskId: task.id,
      };
    },
    deciders,
  );

  // The lower-case kind becomes the end of the path, which the lookup of handoff requests matches;
  // the two have to stay in step.
  for (const kind of ['TRANSFER', 'REASSIGN'] as const) {
    gateway.post<Partial<HandoffCommand>, ApprovalTask>(
      `${root}/:id/${kind.toLowerCase()}`,
      ({ body, params, user }) => {
        const { approval, task } = approvals.ofTask(params.id, user);
        expectRight(kind, approval, task, user);
        // Guards against an outdated screen: if the user still sees A as the approver but the task
        // is with B by now, the handoff is refused and B keeps it.
        if (body.expectedApproverUserId !== task.approverUserId) throw changed();
        const reason = textOf(body.reason);
        // Spreading counts code points and not UTF-16 units, so one rare character that takes two
        // units counts as 1 and is too short.
        if ([...reason].length < 2 || [...reason].length > 500) {
          throw invalid({ reason: '请填写 2–500 字的原因。' });
        }
        // The candidates are worked out anew, so somebody who left the list after it was shown can
        // no longer be chosen.
        const target = candidatesOf(kind, approval, task, user).find(
          ({ userId }) => userId === body.targetUserId,
        );
        if (!target) throw invalid({ targetUserId: '所选人员已不符合本节点的审批规则。' });
        // Has to come before the task gets its new approver, or fromUserId would name the
        // receiver.
        approval.handoffs.push({
          fromUserId: task.approverUserId,
          id: crypto.randomUUID(),
          kind,
          nodeName: task.nodeName,
          nodeOrder: task.nodeOrder,
          occurredAt: gateway.clock.iso(),
          operatorRole: kind === 'TRANSFER' ? 'APPROVER' : 'TENANT_ADMIN',
          operatorUserId: user.id,
          reason,
          taskId: task.id,
          toUserId: target.userId,
        });
        task.approverUserId = target.userId;
        // The notice follows the change, when the task already names the person to be told.
        approvals.tellApprover(approval, user.id);
        return answers.taskOf(approval, task, user);
      },
      deciders,
    );
  }

  /** Who may decide, under the workflow's root; a task is only passed on within the department. */
  function candidatesOf(
    kind: HandoffKind,
    approval: StoredApproval,
    task: StoredTask,
    user: GatewayUser,
  ) {
    // The department of the user who acts, which for a transfer is the approver's own. A
    // reassignment ignores it and leaves out just the current approver.
    const own = colleagues.member(user.id)?.departmentId;
    return people
      .under(approval.rootDepartmentId)
      .filter(({ userId }) => !approvals.isOwn(approval, userId))
      .filter(({ departmentId, userId }) =>
        kind === 'TRANSFER'
          ? departmentId === own && userId !== user.id
          : userId !== task.approverUserId,
      );
  }
}

/**
 * A transfer belongs to the approver, even one who may not decide because the business is their
 * own. A reassignment belongs to those with that right, except the applicant, who could otherwise
 * choose who judges the application.
 */
function expectRight(
  kind: HandoffKind,
  approval: StoredApproval,
  task: StoredTask,
  user: GatewayUser,
) {
  if (kind === 'TRANSFER') return expectOwn(approval, task, user);
  if (!reassigns(user) || approval.applicantUserId === user.id) throw forbidden();
  // Compares the objects and not their ids, so both sides have to come from the same stored
  // approval.
  if (task !== pendingTaskOf(approval)) throw changed();
}

/** Whoever held the task until a moment ago is told that it moved on, not that it is none of theirs. */
function expectOwn(approval: StoredApproval, task: StoredTask, { id }: GatewayUser) {
  const held = approval.handoffs.some(
    ({ fromUserId, taskId }) => taskId === task.id && fromUserId === id,
  );
  // Example: A passes the task to B. A stranger is refused as forbidden, A gets the conflict below
  // because the handoff names A, and B goes on. After B has decided, B gets the conflict too.
  if (task.approverUserId !== id && !held) throw forbidden();
  if (task.approverUserId !== id || task !== pendingTaskOf(approval)) throw changed();
}

/**
 * A decided task counts from its decision and an open one from its creation.
 */
const lastChangeOf = ({ createdAt, decidedAt }: ApprovalTask): string => decidedAt ?? createdAt;
