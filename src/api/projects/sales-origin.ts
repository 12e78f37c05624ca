import { panelRequestClient } from '../request';
import type { FollowUpSubjectType } from '../sales/follow-up-operations';
import type { ProjectDirectoryEntry } from './projects';

/** The sales record that a project is started from. */
export interface LinkedProjectSource {
  id: string;
  type: FollowUpSubjectType;
}

/** What the service proposes for a project about the record. */
export interface SalesOriginPreview {
  /** Of the analysis whose next steps became tasks; empty without one. */
  analysisId: string;
  projectDescription: string;
  taskTitles: string[];
  /** Belong to the titles when there are as many. */
  tasks?: { goal: string }[];
}

export interface SalesOriginStart {
  analysisId: string;
  confirmed: true;
  /** The user unless given */
  ownerUserId?: string;
  project: { description: string; name: string; requestId: string };
  source: LinkedProjectSource;
  /** One for each title */
  taskDetails: { dueAt: null | string; goal: string }[];
  taskTitles: string[];
}

/** How far a task is that was started from a sales record. */
export interface SalesOriginProgressItem {
  assignee?: null | string;
  completedAt?: null | string;
  completedBy?: null | string;
  completionNote?: null | string;
  dueAt?: null | string;
  goal?: null | string;
  projectName: string;
  status: 'BLOCKED' | 'CANCELLED' | 'DOING' | 'DONE' | 'TODO';
  taskId: string;
  title: string;
}

const path = '/v1/projects/sales-origin';
const projects = { baseURL: '/crm-project' };
const about = ({ id, type }: LinkedProjectSource) => ({ ...projects, params: { type, id } });

export function previewSalesOriginProjectApi(
  source: LinkedProjectSource,
): Promise<SalesOriginPreview> {
  return panelRequestClient.get(`${path}/preview`, about(source));
}

/** Those who can own the project */
export function listSalesOriginDirectoryApi(): Promise<ProjectDirectoryEntry[]> {
  return panelRequestClient.get('/v1/projects/directory', projects);
}

export function startSalesOriginProjectApi(body: SalesOriginStart): Promise<unknown> {
  return panelRequestClient.post(path, body, projects);
}

/** None while the answer is no list */
export async function getSalesOriginProgressApi(
  source: LinkedProjectSource,
): Promise<SalesOriginProgressItem[]> {
  const answer: unknown = await panelRequestClient.get(`${path}/progress`, about(source));
  return Array.isArray(answer) ? answer : [];
}
