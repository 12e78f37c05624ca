import { encodePathSegment } from '../path-segment';
import { mergeRequestConfig, projectRequestClient } from '../request';
import type { CrmRequestConfig } from '../request';
import type { Page, ProjectHistoryEntry } from './projects';

export type ProjectTaskStatus = 'CANCELLED' | 'DOING' | 'DONE' | 'TODO' | 'TRASHED';
export type ProjectTaskPriority = 'HIGH' | 'LOW' | 'NORMAL' | 'URGENT';
type ProjectReminderLevel = 'DUE_SOON' | 'OVERDUE';

export interface ProjectTask {
  assigneeName: string;
  /** A member of the project who does not only read */
  assigneeUserId: string;
  /** Tasks of the same project that have to be done before */
  dependencies: string[];
  description: string;
  dueAt: null | string;
  id: string;
  priority: ProjectTaskPriority;
  /** How long before its due time the assignee is reminded */
  reminderHours: number;
  startAt: null | string;
  status: ProjectTaskStatus;
  title: string;
  updatedAt: string;
  version: number;
}

/** A task as the reader may use it. */
export interface ProjectTaskRow {
  /** What the reader may do with it now. */
  actions: string[];
  /** Something has to be done before it. */
  blocked: boolean;
  projectVersion: number;
  task: ProjectTask;
}

export type TaskDependencyCandidate = Pick<ProjectTask, 'dependencies' | 'id' | 'status' | 'title'>;

export interface ProjectTaskComment {
  canDelete: boolean;
  comment: { content: string; createdAt: string; id: string; name: string };
}

export interface ProjectTaskAttachment {
  canDelete: boolean;
  createdAt: string;
  filename: string;
  id: string;
  size: number;
  uploadedName: string;
}

/** One of the reader's own tasks that falls due or is overdue */
export interface ProjectTaskReminder {
  level: ProjectReminderLevel;
  record: ProjectTaskRow;
}

export interface ProjectTaskQuery {
  /** Everybody unless given */
  assignee?: string;
  keyword: string;
  page: number;
  size: number;
  /** All but the recycle bin unless given */
  status?: ProjectTaskStatus;
}

export interface ProjectTaskWrite extends Pick<
  ProjectTask,
  | 'assigneeUserId'
  | 'dependencies'
  | 'description'
  | 'dueAt'
  | 'priority'
  | 'reminderHours'
  | 'startAt'
  | 'title'
> {
  expectedProjectVersion: number;
  /** Of the task that is changed */
  expectedVersion?: number;
}

/** Ten megabytes take far longer than other calls. */
const TRANSFER_TIMEOUT = 180_000;
const SNOOZE_MS = 60 * 60 * 1000;

const root = '/v1/projects';
const inProject = (projectId: string) => `${root}/${encodePathSegment(projectId)}`;
const taskPath = (taskId: string) => `${root}/tasks/${encodePathSegment(taskId)}`;
const attachmentPath = (id: string) => `${root}/attachments/${encodePathSegment(id)}`;

export function listProjectTasksApi(
  projectId: string,
  query: ProjectTaskQuery,
  options?: CrmRequestConfig,
): Promise<Page<ProjectTaskRow>> {
  return projectRequestClient.get(
    `${inProject(projectId)}/tasks`,
    mergeRequestConfig({ params: query }, options),
  );
}

export function getProjectTaskApi(
  taskId: string,
  options?: CrmRequestConfig,
): Promise<ProjectTaskRow> {
  return projectRequestClient.get(taskPath(taskId), options);
}

/** Every task of the project, with what it depends on itself */
export function listProjectDependenciesApi(projectId: string): Promise<TaskDependencyCandidate[]> {
  return projectRequestClient.get(`${inProject(projectId)}/dependencies`);
}

export function saveProjectTaskApi(
  projectId: string,
  body: ProjectTaskWrite,
  taskId?: string,
): Promise<ProjectTaskRow> {
  return taskId
    ? projectRequestClient.put(taskPath(taskId), body)
    : projectRequestClient.post(`${inProject(projectId)}/tasks`, body);
}

export function runProjectTaskActionApi(
  row: ProjectTaskRow,
  action: string,
  reason: string,
): Promise<unknown> {
  return projectRequestClient.post(
    `${taskPath(row.task.id)}/actions/${encodePathSegment(action)}`,
    { expectedProjectVersion: row.projectVersion, expectedVersion: row.task.version, reason },
  );
}

export function listTaskCommentsApi(taskId: string): Promise<ProjectTaskComment[]> {
  return projectRequestClient.get(`${taskPath(taskId)}/comments`);
}

export function addTaskCommentApi(
  taskId: string,
  expectedProjectVersion: number,
  content: string,
): Promise<unknown> {
  return projectRequestClient.post(`${taskPath(taskId)}/comments`, {
    content,
    expectedProjectVersion,
  });
}

export function deleteTaskCommentApi(
  taskId: string,
  commentId: string,
  expectedProjectVersion: number,
): Promise<unknown> {
  return projectRequestClient.delete(
    `${taskPath(taskId)}/comments/${encodePathSegment(commentId)}`,
    { params: { expectedProjectVersion } },
  );
}

export function listTaskAttachmentsApi(taskId: string): Promise<ProjectTaskAttachment[]> {
  return projectRequestClient.get(`${taskPath(taskId)}/attachments`);
}

export function uploadTaskAttachmentApi(row: ProjectTaskRow, file: File): Promise<unknown> {
  const form = new FormData();
  form.append('file', file);
  return projectRequestClient.post(`${taskPath(row.task.id)}/attachments`, form, {
    params: versionsOf(row),
    timeout: TRANSFER_TIMEOUT,
  });
}

export function deleteTaskAttachmentApi(
  row: ProjectTaskRow,
  attachmentId: string,
): Promise<unknown> {
  return projectRequestClient.delete(attachmentPath(attachmentId), { params: versionsOf(row) });
}

export function downloadTaskAttachmentApi(attachmentId: string): Promise<ArrayBuffer> {
  return projectRequestClient.get(`${attachmentPath(attachmentId)}/download`, {
    responseType: 'arraybuffer',
    timeout: TRANSFER_TIMEOUT,
  });
}

export function listTaskHistoryApi(taskId: string): Promise<ProjectHistoryEntry[]> {
  return projectRequestClient.get(`${taskPath(taskId)}/history`);
}

/** The reader's own tasks in the project of which they are reminded now */
export function listProjectRemindersApi(
  projectId: string,
  query: { page: number; size: number },
): Promise<Page<ProjectTaskReminder>> {
  return projectRequestClient.get(`${inProject(projectId)}/reminders`, { params: query });
}

/** Read for good, or to come back in an hour */
export function answerTaskReminderApi(
  row: ProjectTaskRow,
  acknowledged: boolean,
): Promise<unknown> {
  const later = new Date(Date.now() + SNOOZE_MS).toISOString();
  return projectRequestClient.post(`${taskPath(row.task.id)}/reminder`, {
    acknowledged,
    expectedTaskVersion: row.task.version,
    snoozeUntil: acknowledged ? null : later,
  });
}

const versionsOf = ({ projectVersion, task }: ProjectTaskRow) => ({
  expectedProjectVersion: projectVersion,
  expectedTaskVersion: task.version,
});
