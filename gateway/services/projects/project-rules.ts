import type { ProjectRole, ProjectStatus } from '../../../src/api/projects/projects';
import type { StoredProject, StoredTask } from './stored-project';

/** Where a step of its owner leads a project; back to where it was before is no fixed place. */
export const PROJECT_STEPS: Readonly<Record<string, ProjectStatus>> = {
  ARCHIVE: 'ARCHIVED',
  COMPLETE: 'COMPLETED',
  PAUSE: 'ON_HOLD',
  REOPEN: 'ACTIVE',
  RESUME: 'ACTIVE',
  START: 'ACTIVE',
  TRASH: 'TRASHED',
};

const ownerSteps: Readonly<Record<ProjectStatus, readonly string[]>> = {
  ACTIVE: ['PAUSE', 'COMPLETE', 'TRANSFER', 'TRASH'],
  ARCHIVED: ['RESTORE'],
  COMPLETED: ['REOPEN', 'ARCHIVE', 'TRASH'],
  ON_HOLD: ['RESUME', 'ARCHIVE', 'TRANSFER', 'TRASH'],
  PLANNING: ['START', 'ARCHIVE', 'TRANSFER', 'TRASH'],
  TRASHED: ['RESTORE'],
};

export const manages = (role: ProjectRole | undefined): boolean =>
  role === 'OWNER' || role === 'MANAGER';

/** The tasks of any other project can only be read. */
export const isUnderWay = ({ status }: StoredProject): boolean =>
  status === 'ACTIVE' || status === 'PLANNING';

export const isUnfinished = ({ status }: StoredTask): boolean =>
  status === 'TODO' || status === 'DOING';

/** Who inherits a project finds its next owner, also once it is over or put away. */
export function projectActions(
  { status }: StoredProject,
  role: ProjectRole,
  inherits: boolean,
): string[] {
  const kept = isKept(status) ? [] : ['EDIT', 'MEMBERS'];
  return [
    ...(manages(role) ? kept : []),
    'TASKS',
    'STATISTICS',
    'HISTORY',
    ...(role === 'OWNER' ? ownerSteps[status] : []),
    ...(inherits ? ['TRANSFER'] : []),
  ];
}

/** Over or put away: nobody plans it any more. */
export const isKept = (status: ProjectStatus) =>
  ['ARCHIVED', 'COMPLETED', 'TRASHED'].includes(status);

/** Every prerequisite has to be done before a task is started or completed. */
export function isBlocked({ tasks }: StoredProject, { dependencies }: StoredTask): boolean {
  return dependencies.some((id) => tasks.find((task) => task.id === id)?.status !== 'DONE');
}

export function taskActions(
  project: StoredProject,
  task: StoredTask,
  { role, userId }: { role: ProjectRole; userId: string },
): string[] {
  if (!isUnderWay(project) || role === 'VIEWER') return [];
  const managed = manages(role);
  if (task.status === 'TRASHED') return managed ? ['RESTORE'] : [];
  if (!managed && task.assigneeUserId !== userId) return ['COMMENT_WRITE'];
  const notes = ['COMMENT_WRITE', 'ATTACHMENT_WRITE'];
  const trash = managed ? ['TRASH'] : [];
  if (task.status === 'DONE') return [...notes, 'REOPEN'];
  if (task.status === 'CANCELLED') return [...notes, 'REOPEN', ...trash];
  const next = task.status === 'TODO' ? 'START' : 'COMPLETE';
  return ['EDIT', ...notes, ...(isBlocked(project, task) ? [] : [next]), 'CANCEL', ...trash];
}
