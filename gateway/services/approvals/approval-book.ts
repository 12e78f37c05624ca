import type { SalesApprovalKind } from '../../../src/api/workflow/approvals';
import { notFound } from '../../core/error';
import { isAdministrator } from '../../core/rights';
import type { Gateway, GatewayUser } from '../../core/types';
import type { TradeOf } from '../trade/stored-trade';
import { tradeBook } from '../trade/trade-book';
import { seedApprovals } from './approval-seed';
import { newApproval, pendingTaskOf, settle } from './stored-approval';
import type { ApprovalSubject, StoredApproval, StoredTask } from './stored-approval';
import type { StoredWorkflow } from './workflow-book';

const approvedKinds = {
  CONTRACT: 'contracts',
  INVOICE: 'invoices',
  PAYMENT: 'payments',
} as const satisfies Readonly<Record<string, SalesApprovalKind>>;

/** Every application with its tasks. The result of one on a business record is written back there. */
export function approvalBook(gateway: Gateway) {
  const trade = gateway.part(tradeBook);
  const approvals = new Map(
    seedApprovals(gateway).map((approval) => [approval.id, approval] as const),
  );

  return { conclude, find, ofTask, ofTenant, readable, recordOf, seenBy, start };

  /** The latest first. */
  function ofTenant(tenantId: null | string): StoredApproval[] {
    return [...approvals.values()]
      .filter((approval) => approval.tenantId === tenantId)
      .sort((one, other) => other.submittedAt.localeCompare(one.submittedAt));
  }

  function seenBy(user: GatewayUser): StoredApproval[] {
    const records = readableRecords(user);
    return ofTenant(user.tenantId).filter((approval) => canRead(approval, user, records));
  }

  /** An application that the user may see; any other does not exist for the call. */
  function readable(id: string | undefined, user: GatewayUser): StoredApproval {
    const approval = approvals.get(id ?? '');
    if (!approval || !canRead(approval, user, readableRecords(user))) throw notFound();
    return approval;
  }

  function ofTask(taskId: string | undefined, user: GatewayUser) {
    for (const approval of approvals.values()) {
      const task = approval.tasks.find(({ id }) => id === taskId);
      if (task) return { approval: readable(approval.id, user), task };
    }
    throw notFound();
  }

  /** Whoever applied, holds or held one of its tasks, leads the tenant, or may open its record. */
  function canRead(
    { applicantUserId, businessId, handoffs, tasks, tenantId }: StoredApproval,
    user: GatewayUser,
    records: ReadonlySet<string>,
  ): boolean {
    if (tenantId !== user.tenantId) return false;
    const people = [
      applicantUserId,
      ...tasks.map(({ approverUserId }) => approverUserId),
      ...handoffs.map(({ fromUserId }) => fromUserId),
    ];
    return isAdministrator(user) || people.includes(user.id) || records.has(businessId ?? '');
  }

  function readableRecords(user: GatewayUser): ReadonlySet<string> {
    const kinds = Object.values(approvedKinds);
    return new Set(kinds.flatMap((kind) => trade.seenBy(user, kind).map(({ id }) => id)));
  }

  function find(recordId: string): StoredApproval | undefined {
    return [...approvals.values()].find(({ businessId }) => businessId === recordId);
  }

  /** The contract, payment or invoice that is applied for */
  function recordOf({
    businessId,
    businessType,
  }: StoredApproval): TradeOf<SalesApprovalKind> | undefined {
    return businessType === 'OFFICE_REQUEST'
      ? undefined
      : trade.find<SalesApprovalKind>(approvedKinds[businessType], businessId);
  }

  function start(workflow: StoredWorkflow, subject: ApprovalSubject): StoredApproval {
    const began = { at: gateway.clock.iso(), id: crypto.randomUUID() };
    const approval = newApproval(workflow, subject, began);
    approvals.set(approval.id, approval);
    return approval;
  }

  /** Decides about the pending task, or takes it back. */
  function conclude(
    approval: StoredApproval,
    status: Exclude<StoredTask['status'], 'PENDING'>,
    comment: null | string,
  ): StoredApproval {
    settle(approval, status, { at: gateway.clock.iso(), comment });
    const record = recordOf(approval);
    if (record?.status === 'PENDING_APPROVAL' && !pendingTaskOf(approval)) {
      // No second approval can start, so a withdrawn one leaves its record refused as well.
      const result = approval.status === 'APPROVED' ? 'APPROVED' : 'REJECTED';
      trade.setStatus(record, result, comment ?? undefined);
    }
    return approval;
  }
}
