import { encodePathSegment } from '../path-segment';
import {
  CRM_CREATION_CONFIG,
  mergeRequestConfig,
  requestClient,
  type CrmRequestConfig,
} from '../request';

export type OfficeTaskStatus = 'CANCELLED' | 'COMPLETED' | 'OPEN';
export type OfficeTaskPriority = 'HIGH' | 'LOW' | 'NORMAL';

/** A to-do of one user. Under a task of its own it may have subtasks, which have none themselves. */
export interface OfficeTask {
  cancelReason?: null | string;
  description?: null | string;
  dueAt?: null | string;
  id: string;
  /** The only one who may change it. */
  ownerUserId: string;
  /** Of a subtask */
  parentTaskId?: null | string;
  priority: OfficeTaskPriority;
  /** Every write names the one that the user saw. */
  revision: number;
  /** Only an open task can change. */
  status: OfficeTaskStatus;
  title: string;
  updatedAt: string;
}

/** Pages are counted from 0. */
export interface OfficeTaskQuery {
  page: number;
  priority?: OfficeTaskPriority;
  size: number;
  status?: OfficeTaskStatus;
}

export interface OfficeTaskPage {
  items: OfficeTask[];
  page?: number;
  size?: number;
  /** Over all pages */
  total: number;
}

export interface OfficeSubtaskPage extends Required<OfficeTaskPage> {
  /** Of all subtasks, not only those of this page */
  openCount: number;
  /** The task itself as it is stored now */
  parent: OfficeTask;
}

/** A colleague whom a task can be handed to. */
export interface DelegationMember {
  displayName: string;
  userId: string;
}

export interface OfficeTaskPayload {
  description: string;
  dueAt: null | string;
  priority: OfficeTaskPriority;
  title: string;
}

interface Written {
  requestId: string;
}

interface WrittenOver extends Written {
  expectedRevision: number;
}

export interface OfficeTaskCreate extends OfficeTaskPayload, Written {}
export interface OfficeTaskUpdate extends OfficeTaskPayload, WrittenOver {}
export interface OfficeSubtaskCreate extends OfficeTaskCreate {
  expectedParentRevision: number;
}
export type OfficeTaskCompletion = WrittenOver;
export interface OfficeTaskCancellation extends WrittenOver {
  reason: string;
}
export interface OfficeTaskDelegation extends WrittenOver {
  targetUserId: string;
}

const path = '/v1/office-tasks';
const office: CrmRequestConfig = { baseURL: '/crm-office' };
const creating = mergeRequestConfig(office, CRM_CREATION_CONFIG);
const taskPath = (id: string) => `${path}/${encodePathSegment(id)}`;

/** The user's own tasks and subtasks, the newest first. */
export function listOfficeTasksApi(
  query: OfficeTaskQuery,
  config?: CrmRequestConfig,
): Promise<OfficeTaskPage> {
  return requestClient.get(path, mergeRequestConfig({ ...office, params: query }, config));
}

export function getOfficeTaskApi(id: string, config?: CrmRequestConfig): Promise<OfficeTask> {
  return requestClient.get(taskPath(id), mergeRequestConfig(office, config));
}

export function createOfficeTaskApi(
  body: OfficeTaskCreate,
  config?: CrmRequestConfig,
): Promise<OfficeTask> {
  return requestClient.post(path, body, mergeRequestConfig(creating, config));
}

export function updateOfficeTaskApi(id: string, body: OfficeTaskUpdate): Promise<OfficeTask> {
  return requestClient.put(taskPath(id), body, office);
}

export function completeOfficeTaskApi(id: string, body: OfficeTaskCompletion): Promise<unknown> {
  return requestClient.post(`${taskPath(id)}/complete`, body, office);
}

export function cancelOfficeTaskApi(id: string, body: OfficeTaskCancellation): Promise<unknown> {
  return requestClient.post(`${taskPath(id)}/cancel`, body, office);
}

export function listDelegationMembersApi(
  config?: CrmRequestConfig,
): Promise<{ members: DelegationMember[] }> {
  return requestClient.get(`${path}/delegation-members`, mergeRequestConfig(office, config));
}

/** The task belongs to the colleague from then on, and is closed to its former owner. */
export function delegateOfficeTaskApi(id: string, body: OfficeTaskDelegation): Promise<unknown> {
  return requestClient.post(`${taskPath(id)}/delegate`, body, office);
}

export function listOfficeSubtasksApi(
  id: string,
  query: { page: number; size: number },
  config?: CrmRequestConfig,
): Promise<OfficeSubtaskPage> {
  return requestClient.get(
    `${taskPath(id)}/subtasks`,
    mergeRequestConfig({ ...office, params: query }, config),
  );
}

export function createOfficeSubtaskApi(
  parentId: string,
  body: OfficeSubtaskCreate,
): Promise<OfficeTask> {
  return requestClient.post(`${taskPath(parentId)}/subtasks`, body, creating);
}
