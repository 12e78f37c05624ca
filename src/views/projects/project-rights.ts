/*
 * Decides which buttons and menu entries a user gets for a project or a task. An action is offered
 * when the record's own `actions` list it and the menu grant holds the matching code; some steps
 * that are not in `actions` are shown disabled with a hint instead. Menus join fixed entries,
 * waiting steps and available steps, in that order. `tookStep` stands apart and searches the
 * history for a step of the signed-in user.
 */
import type { ProjectTaskRow } from '@/api/projects/project-tasks';
import type { ProjectHistoryEntry, ProjectRecord } from '@/api/projects/projects';
import { PROJECT_WAITS, projectLabel } from '@/api/projects/project-rules';
import { hasMenuPermission } from '@/framework/access/menu-permission';
import { navigationSnapshot } from '@/framework/access/navigation-grant';
import { isNameOf } from '@/framework/auth/user-identity';
import { useUserStore } from '@/framework/stores';
import { EDIT_ACTION, VIEW_ACTION } from '@/records/desktop/records-page';
import type { ListAction } from '@/records/desktop/records-page';

export const PROJECTS_PATH = '/projects/list';
export const PROJECT_TASKS_PATH = '/projects/tasks';

/**
 * These have a button or menu entry of their own, or none at all, so `stepsOf` drops them;
 * otherwise they would show up again among the steps.
 */
const ENTRIES = ['EDIT', 'MEMBERS', 'TASKS', 'STATISTICS', 'HISTORY'];
const TASK_ENTRIES = ['EDIT', 'ATTACHMENT_WRITE', 'COMMENT_WRITE'];

/** Follows the grant, also when it is read again */
export const holds = (path: string, code?: string): boolean =>
  hasMenuPermission(navigationSnapshot.value, path, code);

/** Both the role in the project and the grant of the menu have to allow it. */
export function mayActOnProject({ actions }: ProjectRecord, action: string): boolean {
  // EDIT and MEMBERS ask for CRM_PROJECT_MANAGE; anything else, such as ARCHIVE or TRANSFER, asks
  // for CRM_PROJECT_LIFECYCLE.
  const manages = action === 'EDIT' || action === 'MEMBERS';
  const code = manages ? 'CRM_PROJECT_MANAGE' : 'CRM_PROJECT_LIFECYCLE';
  return actions.includes(action) && holds(PROJECTS_PATH, code);
}

export function mayActOnTask({ actions }: ProjectTaskRow, action: string): boolean {
  const codes: Readonly<Record<string, string>> = {
    ATTACHMENT_WRITE: 'CRM_PROJECT_ATTACHMENT_WRITE',
    COMMENT_WRITE: 'CRM_PROJECT_COMMENT',
  };
  // An action without a code of its own, such as EDIT or START, falls back to
  // CRM_PROJECT_TASK_WRITE.
  return (
    actions.includes(action) && holds(PROJECT_TASKS_PATH, codes[action] ?? 'CRM_PROJECT_TASK_WRITE')
  );
}

/** The buttons in the row of a project */
export const projectActions = (record: ProjectRecord): ListAction[] =>
  mayActOnProject(record, 'EDIT') ? [VIEW_ACTION, EDIT_ACTION] : [VIEW_ACTION];

/** The menu behind them, with the steps that the service lets the user take now */
export const projectMenu = (record: ProjectRecord): ListAction[] => [
  ...(holds(PROJECT_TASKS_PATH) ? [{ key: 'TASKS', label: '任务', looks: true }] : []),
  ...(mayActOnProject(record, 'MEMBERS') ? [{ key: 'MEMBERS', label: '成员' }] : []),
  { key: 'STATISTICS', label: '统计', looks: true },
  { key: 'HISTORY', label: '管理历史', looks: true },
  ...projectWaits(record),
  ...projectSteps(record),
];

/** What the owner cannot do yet says why. */
function projectWaits({ actions, project: { status }, role }: ProjectRecord): ListAction[] {
  // `mayActOnProject` cannot be used here: it demands that the action is listed, and a waiting
  // step is one that is not. So the role and the grant are checked directly.
  if (role !== 'OWNER' || !holds(PROJECTS_PATH, 'CRM_PROJECT_LIFECYCLE')) return [];
  // An ACTIVE project whose actions lack both steps shows COMPLETE and TRANSFER as waiting; a
  // PLANNING one shows TRANSFER at most.
  return [
    ...(status === 'ACTIVE' ? waiting(actions, 'COMPLETE') : []),
    ...(['ACTIVE', 'ON_HOLD', 'PLANNING'].includes(status) ? waiting(actions, 'TRANSFER') : []),
  ];
}

/** What the user may now change about the status */
export const projectSteps = (record: ProjectRecord): ListAction[] =>
  stepsOf(record.actions, ENTRIES, (action) => mayActOnProject(record, action));

export const taskActions = (row: ProjectTaskRow): ListAction[] =>
  mayActOnTask(row, 'EDIT') ? [VIEW_ACTION, EDIT_ACTION] : [VIEW_ACTION];

export const taskMenu = (row: ProjectTaskRow): ListAction[] => [
  { key: 'COMMENTS', label: '评论', looks: true },
  { key: 'FILES', label: '附件', looks: true },
  { key: 'HISTORY', label: '管理历史', looks: true },
  ...taskWaits(row),
  ...taskSteps(row),
];

function taskWaits(row: ProjectTaskRow): ListAction[] {
  const { actions, blocked, task } = row;
  // The right to edit stands in for the right to the steps, which are themselves absent from
  // `actions` while they wait.
  if (!mayActOnTask(row, 'EDIT')) return [];
  const next = task.status === 'TODO' ? 'START' : 'COMPLETE';
  return [
    ...(blocked ? waiting(actions, next, PROJECT_WAITS.START) : []),
    ...waiting(actions, 'CANCEL'),
  ];
}

/**
 * Gives nothing once the action is listed, so a step does not appear both disabled here and
 * enabled through `stepsOf`.
 */
const waiting = (
  actions: readonly string[],
  key: keyof typeof PROJECT_WAITS,
  hint: string = PROJECT_WAITS[key],
): ListAction[] =>
  actions.includes(key) ? [] : [{ disabled: true, hint, key, label: projectLabel(key) }];

export const taskSteps = (row: ProjectTaskRow): ListAction[] =>
  stepsOf(row.actions, TASK_ENTRIES, (action) => mayActOnTask(row, action));

function stepsOf(
  actions: readonly string[],
  entries: readonly string[],
  allowed: (action: string) => boolean,
): ListAction[] {
  // Keeps the order of `actions` and marks TRASH alone as dangerous.
  return actions
    .filter((action) => !entries.includes(action) && allowed(action))
    .map((key) => ({ danger: key === 'TRASH', key, label: projectLabel(key) }));
}

/**
 * Whether the signed-in user has taken a step since a record was as it is given: its status alone
 * could be a colleague's doing.
 */
export function tookStep(
  history: readonly ProjectHistoryEntry[],
  step: string,
  since: string,
): boolean {
  const { userInfo } = useUserStore();
  // 'TASK_START' counts as 'START', so project and task histories can both be searched. The entry
  // has to be strictly later than `since`; a date that cannot be parsed becomes NaN, compares as
  // false and so never counts.
  return history.some(
    ({ action, actorName, createdAt }) =>
      action.replace(/^TASK_/, '') === step &&
      isNameOf(userInfo, actorName) &&
      Date.parse(createdAt) > Date.parse(since),
  );
}
