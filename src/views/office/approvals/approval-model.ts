/*
 * Works out what the user may do with an approval and how approvals are arranged. Rights join two
 * sources: the grant from the office menu, and the state and flags of the task that the
 * application waits at. Other functions merge tasks and hand-offs into a timeline, sort lists,
 * settle the chosen workflow and link to the business record. Nothing is remembered between calls,
 * and lists that are passed in are copied before sorting.
 */
import type {
  ApprovalBusinessType,
  ApprovalHandoff,
  ApprovalInstance,
  ApprovalTask,
  WorkflowDefinitionOption,
} from '@/api/workflow/approvals';
import { hasOfficeMenuButton } from '@/framework/access/office-menu-policy';
import { isMyCurrentApprovalStep, isMyPendingApplication } from '@/shared/approval-states';

export const APPROVALS_PATH = '/office/approvals';

/** What the user's grant allows on the approvals page. */
export interface ApprovalAbilities {
  decide: boolean;
  submit: boolean;
}

export interface ApprovalRights {
  approve: boolean;
  reassign: boolean;
  reject: boolean;
  transfer: boolean;
  withdraw: boolean;
}

/**
 * Both kinds share one list, so `key` carries the kind as a prefix: a hand-off and a task with the
 * id 5 become `handoff-5` and `task-5`.
 */
export type TimelineEntry =
  | { handoff: ApprovalHandoff; key: string; kind: 'handoff' }
  | { key: string; kind: 'task'; task: ApprovalTask };

type Instance = ApprovalInstance | null | undefined;

export const approvalAbilities = (): ApprovalAbilities => ({
  decide: hasOfficeMenuButton(APPROVALS_PATH, 'CRM_WORKFLOW_DECIDE'),
  submit: hasOfficeMenuButton(APPROVALS_PATH, 'CRM_WORKFLOW_SUBMIT'),
});

/** The task that the application waits at. */
export function currentApprovalTask(
  instance: Instance,
  tasks: readonly ApprovalTask[],
): ApprovalTask | undefined {
  // A closed application has no current task, even if one of its tasks is still marked as pending.
  if (instance?.status !== 'PENDING') return undefined;
  return tasks.find(
    ({ nodeOrder, status }) => status === 'PENDING' && nodeOrder === instance.currentNodeOrder,
  );
}

/** Whoever can decide has no need to reassign, not even as an administrator. */
export function approvalRights(
  instance: Instance,
  tasks: readonly ApprovalTask[],
  selfId: string,
  { decide, submit }: ApprovalAbilities,
): ApprovalRights {
  // Without a user id there is neither a task nor an application of one's own, so each right comes
  // out false.
  const task = selfId ? currentApprovalTask(instance, tasks) : undefined;
  // The flag on the task decides whenever it is true or false. The comparison with the user's id
  // steps in only where it is null or absent.
  const asked = Boolean(
    instance && task && (task.canDecide ?? isMyCurrentApprovalStep(task, instance, selfId)),
  );
  const decides = asked && decide;
  const own = Boolean(instance && selfId && isMyPendingApplication(instance, selfId));
  // Missing flags are read differently: reassigning and transferring need an explicit true, while
  // withdrawing is ruled out only by an explicit false. A user who may decide the task gets
  // `approve` and `reject` but not `reassign`, even with `canReassign` set.
  return {
    approve: decides,
    reassign: !decides && decide && task?.canReassign === true,
    reject: decides,
    transfer: decide && task?.canTransfer === true,
    withdraw: own && submit && instance?.canWithdraw !== false,
  };
}

/** What was chosen, as long as it is offered. Nothing is chosen for the user but the only one. */
export function chosenWorkflow(
  offered: readonly Pick<WorkflowDefinitionOption, 'definitionCode'>[],
  chosen: string,
): string {
  const codes = offered.map(({ definitionCode }) => definitionCode);
  // A choice that is no longer offered is dropped: with A and B on offer, C gives an empty string,
  // but with A alone it gives A.
  if (codes.includes(chosen)) return chosen;
  return codes.length === 1 ? (codes[0] ?? '') : '';
}

/** Whether the row of a task that waits for the user may promise a decision */
export const canDecideTask = (
  { canDecide }: ApprovalTask,
  { decide }: Pick<ApprovalAbilities, 'decide'>,
): boolean => decide && canDecide !== false;

/**
 * Stricter than the check for deciding: a missing `canReassign` means no, a missing `canDecide`
 * does not.
 */
export const canReassignTask = (task: ApprovalTask, { decide }: ApprovalAbilities): boolean =>
  decide && task.canReassign === true;

/** Those of one node stand together: first how its task changed hands, then the task. */
export function approvalTimeline(
  tasks: readonly ApprovalTask[],
  handoffs: readonly ApprovalHandoff[],
): TimelineEntry[] {
  // Sorted once for all nodes; the filter below keeps that order within each node.
  const moves = byTime(handoffs);
  // Taken from both lists, so a hand-off shows even if no task of its node is listed. Tasks at
  // nodes 1 and 2 with a hand-off at node 2 give task, hand-off, task.
  const nodes = new Set([...tasks, ...handoffs].map(({ nodeOrder }) => nodeOrder));
  return [...nodes]
    .sort((one, other) => one - other)
    .flatMap((node): TimelineEntry[] => [
      ...moves
        .filter(({ nodeOrder }) => nodeOrder === node)
        .map((handoff) => ({ handoff, key: `handoff-${handoff.id}`, kind: 'handoff' as const })),
      ...tasks
        .filter(({ nodeOrder }) => nodeOrder === node)
        .map((task) => ({ key: `task-${task.id}`, kind: 'task' as const, task })),
    ]);
}

export const byTime = (handoffs: readonly ApprovalHandoff[]): ApprovalHandoff[] =>
  [...handoffs].sort((one, other) => timeOf(one.occurredAt) - timeOf(other.occurredAt));

interface RecordPlace {
  label: string;
  path: string;
  tab?: string;
}

const RECORD_PLACES: Readonly<Partial<Record<ApprovalBusinessType, RecordPlace>>> = {
  CONTRACT: { label: '查看合同', path: '/sales/commercial', tab: 'contracts' },
  INVOICE: { label: '查看发票申请', path: '/sales/invoices' },
  PAYMENT: { label: '查看回款', path: '/sales/commercial', tab: 'payments' },
};

/** The business record to approve; applications of the office have no page of their own. */
export function approvalRecordLink({ businessId, businessType }: ApprovalInstance) {
  const entityId = businessId?.trim();
  const place = RECORD_PLACES[businessType];
  // A blank id or a kind of business without a place yields no link at all.
  if (!entityId || !place) return undefined;
  const { label, path, tab } = place;
  // `tab` is in the query only where the place has one: contract 7 gives `entityId` 7 and `tab`
  // contracts, an invoice just its `entityId`.
  return { label, location: { path, query: { entityId, ...(tab && { tab }) } } };
}

/** Tasks of a detail know neither applicant nor title; a hand-off needs both. */
export function withApplication(task: ApprovalTask, instance: ApprovalInstance): ApprovalTask {
  const { applicantDisplayName, applicantUserId, businessType, submittedAt, title } = instance;
  return {
    ...task,
    applicantDisplayName,
    applicantUserId,
    approvalTitle: title,
    businessType,
    submittedAt,
  };
}

/**
 * Missing and unreadable times count as 0, since `NaN` could not be compared. Such items rank as
 * the oldest.
 */
const timeOf = (value: null | string | undefined): number => Date.parse(value ?? '') || 0;

/**
 * Equal times are settled by id, ascending in both directions, so the order does not hang on how
 * the items arrived. Ids compare as text: `10` comes before `9`.
 */
const sorted =
  <T extends { id: string }>(timeText: (item: T) => null | string | undefined, sign: -1 | 1) =>
  (items: readonly T[]): T[] =>
    [...items].sort(
      (one, other) =>
        sign * (timeOf(timeText(one)) - timeOf(timeText(other))) || (one.id < other.id ? -1 : 1),
    );

export const oldestSubmittedFirst = sorted<ApprovalTask>(
  ({ createdAt, submittedAt }) => submittedAt ?? createdAt,
  1,
);
/**
 * Falls back to the time of creation. A task without any readable time comes last here, but first
 * in `oldestSubmittedFirst`.
 */
export const recentlyHandledFirst = sorted<ApprovalTask>(
  ({ createdAt, decidedAt }) => decidedAt ?? createdAt,
  -1,
);
export const newestSubmittedFirst = sorted<ApprovalInstance>(({ submittedAt }) => submittedAt, -1);
