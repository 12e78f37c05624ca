/*
 * Serves the approvals themselves: listing and reading them, starting one for an office request or
 * a trade record, and withdrawing one. Reads by id go through the book's readable check and are
 * shaped by the answers part. Both ways of starting end in approvals.start with a published
 * workflow and a subject, and a withdrawal ends in approvals.conclude. The handlers check first
 * and change state last, so a refused call leaves the approvals as they were.
 */
import type {
  ApprovalHandoff,
  ApprovalInstance,
  ApprovalTask,
  OfficeRequestCreate,
  WorkflowDefinitionOption,
} from '../../../src/api/workflow/approvals';
import { conflict, forbidden, invalid, notFound } from '../../core/error';
import { holdsButton } from '../../core/rights';
import { textOf } from '../../core/text-of';
import type { Gateway, GatewayCall, RouteOptions } from '../../core/types';
import { isTradeKind, tradeKinds } from '../trade/stored-trade';
import { tradeBook } from '../trade/trade-book';
import { approvalAnswers } from './approval-answers';
import { approvalBook } from './approval-book';
import { subjectOf } from './approval-subject';
import { pendingTaskOf } from './stored-approval';
import { workflowBook } from './workflow-book';

const root = '/crm-workflow/v1/approvals';
/** Business records are sent for approval from their own pages. */
const readers: RouteOptions = {
  pages: ['/office/approvals', '/sales/commercial', '/sales/invoices'],
};

/** What went through while the user was still looking at an older state. */
export const changed = () => conflict('审批状态已变化，请刷新后查看。');

export function registerApprovalRecords(gateway: Gateway): void {
  const answers = gateway.part(approvalAnswers);
  const approvals = gateway.part(approvalBook);
  const trade = gateway.part(tradeBook);
  const workflows = gateway.part(workflowBook);
  // Shared by the routes that read one approval, so that its tasks and handoffs are open to the
  // same people as the approval itself.
  const asked = ({ params, user }: GatewayCall<never>) => approvals.readable(params.id, user);

  gateway.get<never, ApprovalInstance[]>(
    root,
    ({ user }) => approvals.seenBy(user).map(answers.instanceOf),
    readers,
  );

  // One node with another approver is enough to keep a workflow on offer; it drops out when the
  // user is the approver at each of its nodes, or when it has no nodes.
  gateway.get<never, WorkflowDefinitionOption[]>(
    `${root}/definition-options`,
    ({ tenantId, user }) =>
      workflows
        .ofTenant(tenantId)
        .filter(({ status }) => status === 'ACTIVE')
        // Nobody is offered to decide about their own.
        .filter(({ nodes }) => nodes.some(({ approverUserId }) => approverUserId !== user.id))
        .map(({ currentVersion, definitionCode, id, name }) => ({
          definitionCode,
          id,
          name,
          version: currentVersion ?? 1,
        })),
    readers,
  );

  gateway.get<never, ApprovalInstance>(
    `${root}/:id`,
    (call) => answers.instanceOf(asked(call)),
    readers,
  );

  gateway.get<never, ApprovalTask[]>(
    `${root}/:id/tasks`,
    (call) => {
      const approval = asked(call);
      return approval.tasks.map((task) => answers.taskOf(approval, task, call.user));
    },
    readers,
  );

  gateway.get<never, ApprovalHandoff[]>(
    `${root}/:id/handoffs`,
    (call) => answers.handoffsOf(asked(call)),
    readers,
  );

  gateway.post<Partial<OfficeRequestCreate>, ApprovalInstance>(
    root,
    ({ body, tenantId, user }) => {
      // An empty text counts as absent: without a title the request is refused, while an empty
      // businessId or summary is stored as null.
      const [businessId, summary, title] = [body.businessId, body.summary, body.title].map(textOf);
      if (body.businessType !== 'OFFICE_REQUEST')
        throw invalid({ businessType: '只受理办公申请。' });
      if (!title || title.length > 200) throw invalid({ title: '请填写200字以内的申请标题。' });
      const approval = approvals.start(workflows.published(tenantId, body.definitionCode), {
        applicantUserId: user.id,
        businessId: businessId || null,
        businessType: 'OFFICE_REQUEST',
        summary: summary || null,
        title,
      });
      return answers.instanceOf(approval);
    },
    { buttons: ['CRM_WORKFLOW_SUBMIT'] },
  );

  // No buttons are given as a route option here, because which ones count depends on the kind in
  // the path; the handler checks them itself.
  gateway.post<{ definitionCode?: string }, ApprovalInstance>(
    `${root}/sales/:kind/:id`,
    ({ body, params, tenantId, user }) => {
      const { kind } = params;
      // The kind comes from the path, so it has to be narrowed before it may serve as a key of
      // tradeKinds.
      if (!isTradeKind(kind)) throw notFound();
      const record = trade.readable(kind, params.id, user);
      // Any one of the kind's buttons is enough, but the user must also own the record.
      const writes = tradeKinds[kind].buttons.some((code) => holdsButton(user, code));
      if (!writes || record.ownerUserId !== user.id) {
        throw forbidden('只有该业务记录的负责人可以发起审批。');
      }
      // Products and visits have no subject, so they end here as not found.
      const subject = subjectOf(gateway, record);
      if (!subject) throw notFound();
      // Keeps a record to one approval. This comes before the status check, so a record already
      // decided is reported as linked and not as unsubmitted.
      if (approvals.find(record.id)) throw conflict('该业务记录已关联审批流程。');
      if (record.status !== 'PENDING_APPROVAL') throw conflict('该业务记录尚未提交审批。');
      const workflow = workflows.published(tenantId, body.definitionCode);
      return answers.instanceOf(approvals.start(workflow, subject));
    },
  );

  gateway.post<{ reason?: string }, ApprovalInstance>(
    `${root}/:id/withdraw`,
    ({ body, params, user }) => {
      // Readers who did not apply get a refusal on the next line, while those who may not read the
      // approval fail here already.
      const approval = approvals.readable(params.id, user);
      if (approval.applicantUserId !== user.id) throw forbidden();
      // No pending task means that the approval was concluded in the meantime, so the user is
      // asked to reload.
      if (!pendingTaskOf(approval)) throw changed();
      // Applying once is not enough: after the record has passed to another owner, the former one
      // can no longer end its approval.
      if (!approvals.canWithdraw(approval)) {
        throw forbidden('该业务已移交他人负责，不能撤回审批。');
      }
      return answers.instanceOf(
        approvals.conclude(approval, 'CANCELED', textOf(body.reason) || null),
      );
    },
    { buttons: ['CRM_WORKFLOW_SUBMIT'] },
  );
}
