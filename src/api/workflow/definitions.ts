import { encodePathSegment } from '../path-segment';
import { requestClient, type CrmRequestConfig } from '../request';

export type WorkflowDefinitionStatus = 'ACTIVE' | 'DRAFT' | 'RETIRED';

/** The nodes are worked through in their order. */
export interface WorkflowNode {
  approverUserId: string;
  nodeName: string;
}

export interface WorkflowDefinition {
  /** The latest published version; none while it was never published */
  currentVersion?: null | number;
  definitionCode: string;
  id: string;
  name: string;
  nodes: WorkflowNode[];
  /** Every write names the one that the user saw. */
  revision: number;
  /** Approvers are members of this department or of one below it. */
  rootDepartmentId: string;
  status: WorkflowDefinitionStatus;
  /** Who can't approve any more. Administrators decide for them; a draft with one is not published. */
  unavailableApprovers?: Pick<WorkflowDirectoryMember, 'displayName' | 'userId'>[];
  updatedAt: string;
}

export type WorkflowDefinitionCreate = Pick<
  WorkflowDefinition,
  'definitionCode' | 'name' | 'nodes' | 'rootDepartmentId'
>;

/** The code stays as it was created. */
export interface WorkflowDefinitionUpdate extends Omit<WorkflowDefinitionCreate, 'definitionCode'> {
  expectedRevision: number;
}

export type WorkflowDefinitionAction = 'activate' | 'retire';

export interface WorkflowDirectoryDepartment {
  departmentId: string;
  name: string;
}

export interface WorkflowDirectoryMember {
  departmentId: string;
  displayName: string;
  userId: string;
}

/** One page of the members; the next one starts after `nextCursor`, the last record's user id. */
export interface WorkflowMemberPage {
  complete: boolean;
  nextCursor?: null | string;
  records: WorkflowDirectoryMember[];
  snapshotAt?: string;
}

export const MEMBER_PAGE_SIZE = 100;

const workflow: CrmRequestConfig = { baseURL: '/crm-workflow' };
const root = '/v1/workflow-definitions';
const definitionPath = (id: string) => `${root}/${encodePathSegment(id)}`;

export function listWorkflowDefinitionsApi(): Promise<WorkflowDefinition[]> {
  return requestClient.get(root, workflow);
}

export function getWorkflowDefinitionApi(id: string): Promise<WorkflowDefinition> {
  return requestClient.get(definitionPath(id), workflow);
}

export function createWorkflowDefinitionApi(
  body: WorkflowDefinitionCreate,
): Promise<WorkflowDefinition> {
  return requestClient.post(root, body, workflow);
}

export function updateWorkflowDefinitionApi(
  id: string,
  body: WorkflowDefinitionUpdate,
): Promise<WorkflowDefinition> {
  return requestClient.put(definitionPath(id), body, workflow);
}

export function runWorkflowDefinitionActionApi(
  { id, revision }: Pick<WorkflowDefinition, 'id' | 'revision'>,
  action: WorkflowDefinitionAction,
): Promise<WorkflowDefinition> {
  const body = { expectedRevision: revision };
  return requestClient.post(`${definitionPath(id)}/${action}`, body, workflow);
}

export function listWorkflowDirectoryDepartmentsApi(): Promise<WorkflowDirectoryDepartment[]> {
  return requestClient.get('/v1/workflow-directory/departments', workflow);
}

export function listWorkflowDirectoryMembersApi(
  rootDepartmentId: string,
  afterUserId?: string,
): Promise<WorkflowMemberPage> {
  const params = { limit: MEMBER_PAGE_SIZE, rootDepartmentId, ...(afterUserId && { afterUserId }) };
  return requestClient.get('/v1/workflow-directory/members', { ...workflow, params });
}
