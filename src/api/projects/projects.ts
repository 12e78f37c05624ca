import { encodePathSegment } from '../path-segment';
import { mergeRequestConfig, projectRequestClient } from '../request';
import type { CrmRequestConfig } from '../request';

export type ProjectStatus =
  'ACTIVE' | 'ARCHIVED' | 'COMPLETED' | 'ON_HOLD' | 'PLANNING' | 'TRASHED';
export type ProjectRole = 'MANAGER' | 'MEMBER' | 'OWNER' | 'VIEWER';
/** `ACTIVE` stands for every project that is neither archived nor in the recycle bin. */
export type ProjectScope = 'ACTIVE' | 'ARCHIVED' | 'TRASHED';

export interface Project {
  description: string;
  endDate: null | string;
  id: string;
  name: string;
  ownerName: string;
  ownerUserId: string;
  startDate: null | string;
  status: ProjectStatus;
  updatedAt: string;
  /** Moves with the project's data, members and status. */
  version: number;
}

export interface ProjectMember {
  /** False for who has left the enterprise: named, but given nothing more. */
  active?: boolean;
  department: string;
  /** False for who cannot take a project over */
  leads?: boolean;
  name: string;
  role: ProjectRole;
  userId: string;
}

/** A project as the reader may use it. */
export interface ProjectRecord {
  /** What the reader may do with it now. */
  actions: string[];
  members: ProjectMember[];
  project: Project;
  /** Of the reader */
  role: ProjectRole;
}

/** A colleague who can join a project. */
export interface ProjectDirectoryEntry {
  departmentName: string;
  displayName: string;
  userId: string;
}

export interface ProjectMemberStatistics {
  /** False for somebody who has left the project. */
  currentMember: boolean;
  done: number;
  name: string;
  overdue: number;
  total: number;
  userId: string;
}

/** Counts over all tasks of a project. */
export interface ProjectStatistics {
  blocked: number;
  cancelled: number;
  /** Per cent of the tasks that are neither cancelled nor in the recycle bin */
  completionRate: number;
  doing: number;
  done: number;
  members: ProjectMemberStatistics[];
  overdue: number;
  todo: number;
  total: number;
}

export interface ProjectHistoryEntry {
  action: string;
  actorName: string;
  createdAt: string;
  id: string;
  reason: string;
}

export interface Page<T> {
  items: T[];
  /** Over all pages */
  total: number;
}

export interface ProjectQuery {
  keyword: string;
  /** Only those that the reader owns; the choices are not asked for it. */
  owned?: boolean;
  page: number;
  scope: ProjectScope;
  size: number;
}

export interface ProjectWrite {
  description: string;
  endDate: null | string;
  /** Of the project that is changed */
  expectedVersion?: number;
  /** Of a new project, whose members join later */
  members?: never[];
  name: string;
  /** Of a new project */
  requestId?: string;
  startDate: null | string;
}

const root = '/v1/projects';
const projectPath = (id: string) => `${root}/${encodePathSegment(id)}`;

/** The projects that the reader takes part in; with `choices` those whose tasks can be looked at. */
export function listProjectsApi(
  query: ProjectQuery,
  choices = false,
  options?: CrmRequestConfig,
): Promise<Page<ProjectRecord>> {
  const path = choices ? `${root}/choices` : root;
  return projectRequestClient.get(path, mergeRequestConfig({ params: query }, options));
}

export function listProjectDirectoryApi(): Promise<ProjectDirectoryEntry[]> {
  return projectRequestClient.get(`${root}/directory`);
}

/** With `context` as those see it who only have the page of its tasks. */
export function getProjectApi(
  projectId: string,
  context = false,
  options?: CrmRequestConfig,
): Promise<ProjectRecord> {
  const path = projectPath(projectId);
  return projectRequestClient.get(
    context ? `${path}/context` : path,
    mergeRequestConfig({}, options),
  );
}

export function saveProjectApi(body: ProjectWrite, projectId?: string): Promise<ProjectRecord> {
  return projectId
    ? projectRequestClient.put(projectPath(projectId), body)
    : projectRequestClient.post(root, body);
}

export function saveProjectMemberApi(
  projectId: string,
  expectedVersion: number,
  userId: string,
  role: ProjectRole,
  remove = false,
): Promise<unknown> {
  const path = `${projectPath(projectId)}/members`;
  const body = { expectedVersion, role, userId };
  return remove
    ? projectRequestClient.post(`${path}/remove`, body)
    : projectRequestClient.put(path, body);
}

/** The target is the new owner of a project that is handed over. */
export function runProjectActionApi(
  projectId: string,
  action: string,
  expectedVersion: number,
  reason: string,
  targetUserId?: string,
): Promise<unknown> {
  return projectRequestClient.post(
    `${projectPath(projectId)}/actions/${encodePathSegment(action)}`,
    { expectedVersion, reason, targetUserId },
  );
}

export function getProjectStatisticsApi(
  projectId: string,
  taskStatistics = false,
): Promise<ProjectStatistics> {
  const kind = taskStatistics ? 'task-statistics' : 'statistics';
  return projectRequestClient.get(`${projectPath(projectId)}/${kind}`);
}

export function listProjectHistoryApi(projectId: string): Promise<ProjectHistoryEntry[]> {
  return projectRequestClient.get(`${projectPath(projectId)}/history`);
}
