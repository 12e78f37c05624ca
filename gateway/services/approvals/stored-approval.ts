/*
 * Keeps the state of an application as it moves through the nodes of its workflow, one task at a
 * time. newApproval copies the nodes and opens the first task; settle closes the pending one and
 * then either opens the next or ends the application. The number of tasks so far is also the index
 * of the next node, so a task added or removed elsewhere would shift the rest.
 */
import type {
  ApprovalBusinessType,
  ApprovalHandoff,
  ApprovalInstanceStatus,
  ApprovalTaskStatus,
} from '../../../src/api/workflow/approvals';
import type { WorkflowNode } from '../../../src/api/workflow/definitions';
import { seedId } from '../../core/seed';
import type { StoredWorkflow } from './workflow-book';

export interface StoredTask {
  approverUserId: string;
  createdAt: string;
  decidedAt: null | string;
  decisionComment: null | string;
  id: string;
  nodeName: string;
  nodeOrder: number;
  status: ApprovalTaskStatus;
}

interface StoredHandoff extends Omit<
  ApprovalHandoff,
  'fromDisplayName' | 'operatorDisplayName' | 'toDisplayName'
> {
  operatorUserId: string;
}

export interface StoredApproval {
  applicantUserId: string;
  businessId: null | string;
  businessType: ApprovalBusinessType;
  completedAt: null | string;
  definitionCode: string;
  definitionVersion: number;
  handoffs: StoredHandoff[];
  id: string;
  /** As the workflow was when the application began. */
  nodes: readonly WorkflowNode[];
  rootDepartmentId: string;
  status: ApprovalInstanceStatus;
  submittedAt: string;
  summary: null | string;
  tasks: StoredTask[];
  tenantId: string;
  title: string;
}

export type ApprovalSubject = Pick<
  StoredApproval,
  'applicantUserId' | 'businessId' | 'businessType' | 'summary' | 'title'
>;

/** An application at the first node of its workflow. Nobody decides about their own: those nodes go. */
export function newApproval(
  workflow: StoredWorkflow,
  subject: ApprovalSubject,
  { at, id }: { at: string; id: string },
): StoredApproval {
  const approval: StoredApproval = {
    ...subject,
    completedAt: null,
    definitionCode: workflow.definitionCode,
    definitionVersion: workflow.currentVersion ?? 1,
    handoffs: [],
    id,
    nodes: workflow.nodes
      .filter(({ approverUserId }) => approverUserId !== subject.applicantUserId)
      .map((node) => ({ ...node })),
    rootDepartmentId: workflow.rootDepartmentId,
    status: 'PENDING',
    submittedAt: at,
    tasks: [],
    tenantId: workflow.tenantId,
  };
  // Tasks are still empty, so this opens nodes[0]. If A, B and C approve and B applies, A and C
  // remain and A is asked first.
  openNextNode(approval, at);
  return approval;
}

/**
 * An ended application has no pending task, whatever its tasks say.
 */
export const pendingTaskOf = ({ status, tasks }: StoredApproval): StoredTask | undefined =>
  status === 'PENDING' ? tasks.find((task) => task.status === 'PENDING') : undefined;

/** Settles the pending task; an approved one leads on to the next node, if there is one. */
export function settle(
  approval: StoredApproval,
  status: Exclude<ApprovalTaskStatus, 'PENDING'>,
  { at, comment }: { at: string; comment: null | string },
): void {
  const task = pendingTaskOf(approval);
  // Once the application has ended, a further call changes nothing, so its outcome and completedAt
  // stand.
  if (!task) return;
  // Said by the applicant, not by who was asked.
  const decisionComment = status === 'CANCELED' && comment ? `撤回原因：${comment}` : comment;
  Object.assign(task, { decidedAt: at, decisionComment, status });
  // With two nodes, the first approval finds 1 < 2 and goes on; the second finds 2 < 2 false and
  // ends the application as approved. Any other status ends it at whatever node it stands.
  if (status === 'APPROVED' && approval.tasks.length < approval.nodes.length) {
    openNextNode(approval, at);
    return;
  }
  // A canceled task makes a withdrawn application; other statuses are the same for both.
  approval.status = status === 'CANCELED' ? 'WITHDRAWN' : status;
  approval.completedAt = at;
}

/**
 * Nodes count from 0 but nodeOrder from 1: the second task takes nodes[1] and gets nodeOrder 2.
 */
function openNextNode({ id, nodes, tasks }: StoredApproval, at: string) {
  const node = nodes[tasks.length];
  if (!node) return;
  tasks.push({
    ...node,
    createdAt: at,
    decidedAt: null,
    decisionComment: null,
    id: seedId(`task ${id}`, tasks.length + 1),
    nodeOrder: tasks.length + 1,
    status: 'PENDING',
  });
}
