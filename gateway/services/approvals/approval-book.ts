import type { SalesApprovalKind } from '../../../src/api/workflow/approvals';
import { conflict, notFound } from '../../core/error';
import { isAdministrator } from '../../core/rights';
import type { Gateway, GatewayUser } from '../../core/types';
import { notificationBook } from '../notifications';
import type { AnyTrade, TradeOf } from '../trade/stored-trade';
import { tradeBook } from '../trade/trade-book';
import { seedApprovals } from './approval-seed';
import { approvers } from './approvers';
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
  const people = gateway.part(approvers);
  const approvals = new Map(
    seedApprovals(gateway).map((approval) => [approval.id, approval] as const),
  );
  trade.readers.push(isAskedAbout);

  return {
    canWithdraw,
    conclude,
    find,
    handedOver,
    isOwn,
    mayDecide,
    ofTask,
    ofTenant,
    readable,
    recordOf,
    seenBy,
    start,
    tellApprover,
  };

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

  /** Nobody decides unseen: whoever is asked about a payment or an invoice reads its contract, too. */
  function isAskedAbout({ id }: AnyTrade, user: GatewayUser): boolean {
    return [...approvals.values()]
      .filter(({ tasks }) => tasks.some(({ approverUserId }) => approverUserId === user.id))
      .map(recordOf)
      .some((record) => record?.id === id || contractOf(record)?.id === id);
  }

  /** Of a payment or an invoice */
  function contractOf(record?: TradeOf<SalesApprovalKind>): TradeOf<'contracts'> | undefined {
    return record && 'contractId' in record.fields
      ? trade.find('contracts', record.fields.contractId)
      : undefined;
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
    if (approval.nodes.length === 0) {
      throw conflict('这个流程只由您本人审批，请选择其他流程。');
    }
    appointStandIn(approval);
    if (!mayDecide(pendingTaskOf(approval)?.approverUserId ?? '', approval)) {
      throw conflict('流程的审批人已离职或不能再审批，请联系管理员调整流程。');
    }
    approvals.set(approval.id, approval);
    tellApprover(approval, subject.applicantUserId);
    return approval;
  }

  /** Applied for by the user, or about a record that is the user's by now */
  function isOwn(approval: StoredApproval, userId: string): boolean {
    return [approval.applicantUserId, recordOf(approval)?.ownerUserId].includes(userId);
  }

  /** Not once the record is somebody else's: it would be refused for good. */
  function canWithdraw(approval: StoredApproval): boolean {
    const owner = recordOf(approval)?.ownerUserId ?? approval.applicantUserId;
    return pendingTaskOf(approval) !== undefined && owner === approval.applicantUserId;
  }

  function mayDecide(userId: string, approval: StoredApproval): boolean {
    return people.decides(userId) && !isOwn(approval, userId);
  }

  /** An administrator decides for somebody who no longer can. Answers whether one took over. */
  function appointStandIn(approval: StoredApproval): boolean {
    const task = pendingTaskOf(approval);
    if (!task || mayDecide(task.approverUserId, approval)) return false;
    const administrators = people.administratorsOf(approval.tenantId);
    const standIn = administrators.find((userId) => mayDecide(userId, approval));
    task.approverUserId = standIn ?? task.approverUserId;
    return standIn !== undefined;
  }

  /** Whoever got the record that they were asked about decides no longer. */
  function handedOver(recordId: string, from: string): void {
    const approval = find(recordId);
    if (approval && appointStandIn(approval)) tellApprover(approval, from);
  }

  function tellApprover(approval: StoredApproval, by: string): void {
    tell(approval, by, [pendingTaskOf(approval)?.approverUserId ?? null], '待您审批');
  }

  function tell(
    { id, title }: StoredApproval,
    by: string,
    concerned: (null | string)[],
    what: string,
  ): void {
    gateway.part(notificationBook).tell(by, concerned, {
      category: 'TASK',
      targetPath: `/office/approvals?instanceId=${id}`,
      title: `${what}：${title}`,
    });
  }

  /** Decides about the pending task, or takes it back. */
  function conclude(
    approval: StoredApproval,
    status: Exclude<StoredTask['status'], 'PENDING'>,
    comment: null | string,
  ): StoredApproval {
    const by = status === 'CANCELED' ? undefined : pendingTaskOf(approval)?.approverUserId;
    settle(approval, status, { at: gateway.clock.iso(), comment });
    const record = recordOf(approval);
    if (by && pendingTaskOf(approval)) {
      appointStandIn(approval);
      tellApprover(approval, by);
    } else if (by) {
      // Its contract may be somebody else's by now, who alone can register a refused payment anew.
      const owners = [record, contractOf(record)].map((known) => known?.ownerUserId ?? null);
      const concerned = [approval.applicantUserId, ...owners];
      tell(approval, by, concerned, status === 'APPROVED' ? '审批已通过' : '审批被驳回');
    }
    if (record?.status === 'PENDING_APPROVAL' && !pendingTaskOf(approval)) {
      // No second approval can start, so a withdrawn one leaves its record refused as well.
      const result = approval.status === 'APPROVED' ? 'APPROVED' : 'REJECTED';
      trade.setStatus(record, result, comment ?? undefined);
    }
    return approval;
  }
}
