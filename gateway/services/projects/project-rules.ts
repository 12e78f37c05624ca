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
  { status, tasks }: StoredProject,
  role: ProjectRole,
  { inherits, successors }: { inherits: boolean; successors: boolean },
): string[] {
  const kept = isKept(status) ? [] : ['EDIT', 'MEMBERS'];
  const steps = [
    ...(role === 'OWNER' ? ownerSteps[status] : []),
    ...(inherits ? ['TRANSFER'] : []),
  ];
  return [
    ...(manages(role) ? kept : []),
    'TASKS',
    'STATISTICS',
    'HISTORY',
    ...steps.filter(
      (step) =>
        (step !== 'COMPLETE' || !tasks.some(isUnfinished)) && (step !== 'TRANSFER' || successors),
    ),
  ];
}

/** Over or put away: nobody plans it any more. */
export const isKept = (status: ProjectStatus) =>
  ['ARCHIVED', 'COMPLETED', 'TRASHED'].includes(status);

/** Every prerequisite has to be done before a task is started or completed. */
export function isBlocked({ tasks }: StoredProject, { dependencies }: StoredTask): boolean {
  return dependencies.some((id) => tasks.find((task) => task.id === id)?.status !== 'DONE');
}

/** Others that wait for a task keep it in place. */
export function isAwaited({ tasks }: StoredProject, { id }: StoredTask): boolean {
  return tasks.some((other) => isUnfinished(other) && other.dependencies.includes(id));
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
  const awaited = isAwaited(project, task);
  const trash = managed && !awaited ? ['TRASH'] : [];
  if (task.status === 'DONE') return [...notes, 'REOPEN'];
  if (task.status === 'CANCELLED') return [...notes, 'REOPEN', ...trash];
  const next = task.status === 'TODO' ? 'START' : 'COMPLETE';
  const steps = [...(isBlocked(project, task) ? [] : [next]), ...(awaited ? [] : ['CANCEL'])];
  return ['EDIT', ...notes, ...steps, ...trash];
}
