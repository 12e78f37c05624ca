import type { ApprovalInstanceStatus, ApprovalTaskStatus } from '@/shared/approval-states';

import { encodePathSegment } from '../path-segment';
import {
  CRM_CREATION_CONFIG,
  mergeRequestConfig,
  requestClient,
  type CrmRequestConfig,
} from '../request';

export type { ApprovalInstanceStatus, ApprovalTaskStatus } from '@/shared/approval-states';

type Optional<T> = null | T | undefined;

export type ApprovalBusinessType = 'CONTRACT' | 'INVOICE' | 'OFFICE_REQUEST' | 'PAYMENT';
/** The kinds of business records that can be approved. */
export type SalesApprovalKind = 'contracts' | 'invoices' | 'payments';

/** One run of a workflow. */
export interface ApprovalInstance {
  applicantDisplayName?: Optional<string>;
  applicantUserId: string;
  /** The record to approve; a free reference on office requests */
  businessId?: Optional<string>;
  businessType: ApprovalBusinessType;
  /** Whether its applicant still may; not once the record is somebody else's */
  canWithdraw?: Optional<boolean>;
  completedAt?: Optional<string>;
  createdAt: string;
  currentApproverDisplayName?: Optional<string>;
  /** None once it has ended */
  currentNodeOrder?: Optional<number>;
  definitionCode: string;
  definitionVersion: number;
  id: string;
  status: ApprovalInstanceStatus;
  submittedAt: string;
  summary?: Optional<string>;
  title: string;
}

/** `TRANSFER`: the approver passes a task on; `REASSIGN`: an administrator moves it. */
export type HandoffKind = 'REASSIGN' | 'TRANSFER';

/** One node's task; it stays the same when it is handed to somebody else. */
export interface ApprovalTask {
  approvalInstanceId: string;
  approverDisplayName?: Optional<string>;
  approverUserId: string;
  canDecide?: Optional<boolean>;
  canReassign?: Optional<boolean>;
  canTransfer?: Optional<boolean>;
  createdAt: string;
  decidedAt?: Optional<string>;
  decisionComment?: Optional<string>;
  id: string;
  nodeName: string;
  nodeOrder: number;
  status: ApprovalTaskStatus;

  /** These stand in the lists of tasks only. */
  applicantDisplayName?: Optional<string>;
  applicantUserId?: string;
  approvalTitle?: Optional<string>;
  businessType?: ApprovalBusinessType;
  lastHandoffKind?: Optional<HandoffKind>;
  submittedAt?: Optional<string>;
}

export interface ApprovalHandoff {
  fromDisplayName?: Optional<string>;
  fromUserId: string;
  id: string;
  kind: HandoffKind;
  nodeName: string;
  nodeOrder: number;
  occurredAt: string;
  operatorDisplayName?: Optional<string>;
  operatorRole: 'APPROVER' | 'SYSTEM_ADMIN' | 'TENANT_ADMIN';
  reason: string;
  taskId: string;
  toDisplayName?: Optional<string>;
  toUserId: string;
}

export interface HandoffCandidate {
  departmentName?: Optional<string>;
  displayName?: Optional<string>;
  userId: string;
}

export interface HandoffCandidateList {
  candidates: HandoffCandidate[];
  currentApproverDisplayName?: Optional<string>;
  currentApproverUserId: string;
  taskId: string;
}

export interface HandoffCommand {
  /** Whom the user saw as the approver */
  expectedApproverUserId: string;
  reason: string;
  requestId: string;
  targetUserId: string;
}

export interface OfficeRequestCreate {
  businessId?: string;
  businessType: 'OFFICE_REQUEST';
  definitionCode: string;
  /** A repeated key starts no second application. */
  idempotencyKey: string;
  summary?: string;
  title: string;
}

export interface ApprovalDecisionCommand {
  comment?: string;
  requestId: string;
}

export interface ApprovalWithdrawCommand {
  reason?: string;
  requestId: string;
}

/** A published workflow that applications can be started on. */
export interface WorkflowDefinitionOption {
  definitionCode: string;
  id: string;
  name: string;
  version: number;
}

const workflow: CrmRequestConfig = { baseURL: '/crm-workflow' };
const approvals = '/v1/approvals';
const tasks = '/v1/approval-tasks';
const approvalPath = (id: string) => `${approvals}/${encodePathSegment(id)}`;
const taskPath = (id: string) => `${tasks}/${encodePathSegment(id)}`;

const read = <T>(path: string, options?: CrmRequestConfig, params?: object): Promise<T> =>
  requestClient.get(path, mergeRequestConfig(params ? { ...workflow, params } : workflow, options));
const write = <T>(path: string, body: object): Promise<T> =>
  requestClient.post(path, body, workflow);

/** Every application that the user may see. */
export function listApprovalsApi(options?: CrmRequestConfig): Promise<ApprovalInstance[]> {
  return read(approvals, options);
}

/** Of one status, or of all without it. */
export function listApprovalTasksApi(
  status?: ApprovalTaskStatus | CrmRequestConfig,
  options?: CrmRequestConfig,
): Promise<ApprovalTask[]> {
  return typeof status === 'string' ? read(tasks, options, { status }) : read(tasks, status);
}

export function listTenantPendingApprovalTasksApi(
  options?: CrmRequestConfig,
): Promise<ApprovalTask[]> {
  return read(tasks, options, { scope: 'TENANT', status: 'PENDING' });
}

/** Whether the user sees the tenant's pending tasks and may reassign them. */
export function getApprovalTaskCapabilitiesApi(
  options?: CrmRequestConfig,
): Promise<{ canReassign: boolean }> {
  return read(`${tasks}/capabilities`, options);
}

export function getApprovalDefinitionOptionsApi(
  options?: CrmRequestConfig,
): Promise<WorkflowDefinitionOption[]> {
  return read(`${approvals}/definition-options`, options);
}

export function getApprovalApi(id: string, options?: CrmRequestConfig): Promise<ApprovalInstance> {
  return read(approvalPath(id), options);
}

export function listApprovalInstanceTasksApi(
  id: string,
  options?: CrmRequestConfig,
): Promise<ApprovalTask[]> {
  return read(`${approvalPath(id)}/tasks`, options);
}

export function listApprovalHandoffsApi(
  id: string,
  options?: CrmRequestConfig,
): Promise<ApprovalHandoff[]> {
  return read(`${approvalPath(id)}/handoffs`, options);
}

export function createApprovalApi(body: OfficeRequestCreate): Promise<ApprovalInstance> {
  return requestClient.post(approvals, body, mergeRequestConfig(workflow, CRM_CREATION_CONFIG));
}

export function withdrawApprovalApi(
  id: string,
  body: ApprovalWithdrawCommand,
): Promise<ApprovalInstance> {
  return write(`${approvalPath(id)}/withdraw`, body);
}

/** Answers the application as it is after the decision. */
export function decideApprovalTaskApi(
  taskId: string,
  approve: boolean,
  body: ApprovalDecisionCommand,
): Promise<ApprovalInstance> {
  return write(`${taskPath(taskId)}/${approve ? 'approve' : 'reject'}`, body);
}

/** Has a submitted business record approved; without a request id, so look before a second try. */
export function startSalesApprovalApi(
  kind: SalesApprovalKind,
  recordId: string,
  definitionCode: string,
): Promise<unknown> {
  const path = `${approvals}/sales/${kind}/${encodePathSegment(recordId)}`;
  return write(path, { definitionCode });
}

export function listHandoffCandidatesApi(
  taskId: string,
  kind: HandoffKind,
): Promise<HandoffCandidateList> {
  return read(`${taskPath(taskId)}/handoff-candidates`, undefined, { kind });
}

export function transferApprovalTaskApi(taskId: string, body: HandoffCommand): Promise<unknown> {
  return write(`${taskPath(taskId)}/transfer`, body);
}

export function reassignApprovalTaskApi(taskId: string, body: HandoffCommand): Promise<unknown> {
  return write(`${taskPath(taskId)}/reassign`, body);
}

/** Whether a hand-off of that request id took effect. */
export function getHandoffRequestApi(requestId: string): Promise<{ found: boolean }> {
  return read(`${tasks}/handoff-requests/${encodePathSegment(requestId)}`);
}
