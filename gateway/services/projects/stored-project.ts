import type { ProjectTask, ProjectTaskStatus } from '../../../src/api/projects/project-tasks';
import type { Project, ProjectRole, ProjectStatus } from '../../../src/api/projects/projects';
import type { LinkedProjectSource } from '../../../src/api/projects/sales-origin';

export interface StoredEntry {
  action: string;
  actorUserId: string;
  createdAt: string;
  id: string;
  reason: string;
}

interface StoredComment {
  authorUserId: string;
  content: string;
  createdAt: string;
  id: string;
}

export interface StoredAttachment {
  content: Uint8Array<ArrayBuffer>;
  createdAt: string;
  filename: string;
  id: string;
  uploadedBy: string;
}

export interface StoredTask extends Omit<ProjectTask, 'assigneeName'> {
  attachments: StoredAttachment[];
  comments: StoredComment[];
  /** Newest first */
  history: StoredEntry[];
  /** The assignee has read the reminder of this due time, or wants it again from that moment on. */
  reminder?: { quietUntil: null | string };
  /** Where a task in the recycle bin goes back to */
  statusBefore?: ProjectTaskStatus;
}

export interface StoredMember {
  role: ProjectRole;
  userId: string;
}

export interface StoredProject extends Omit<Project, 'ownerName' | 'ownerUserId'> {
  /** Newest first */
  history: StoredEntry[];
  /** One of them is the owner. */
  members: StoredMember[];
  /** The sales record that it was started from */
  origin?: LinkedProjectSource;
  /** Where an archived project, or one in the recycle bin, goes back to */
  statusBefore?: ProjectStatus;
  tasks: StoredTask[];
  tenantId: string;
}
