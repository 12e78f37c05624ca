/*
 * Holds the choices and texts that describe projects and their tasks. The helpers accept an
 * undefined context, which counts as a reader without a role in a project without members.
 */
import { projectLabel } from '@/api/projects/project-rules';
import type { Project, ProjectMember, ProjectRecord } from '@/api/projects/projects';

// What projects and their tasks can be asked for, and what both faces tell of them

export const PROJECT_SCOPE_OPTIONS = [
  { label: '当前项目', value: 'ACTIVE' },
  { label: '归档项目', value: 'ARCHIVED' },
  { label: '我的项目回收站', value: 'TRASHED' },
] as const;

export const PROJECT_OWNED_OPTIONS = [
  { label: '我参与的', value: 'ALL' },
  { label: '我负责的', value: 'OWNED' },
] as const;

type Context = Pick<ProjectRecord, 'members' | 'role'> | undefined;

export const isProjectManagerRole = (context: Context): boolean =>
  context?.role === 'OWNER' || context?.role === 'MANAGER';

/** The recycle bin is for those who run the project. */
export const taskStatusOptions = (withTrash: boolean) =>
  ['TODO', 'DOING', 'DONE', 'CANCELLED', ...(withTrash ? ['TRASHED'] : [])].map((value) => ({
    label: projectLabel(value),
    value,
  }));

/**
 * Viewers are left out because this list feeds the choice of assignees.
 */
export const workingMembers = (context: Context): ProjectMember[] =>
  (context?.members ?? []).filter(({ role }) => role !== 'VIEWER');

export const NAMELESS = '姓名暂不可用';

/**
 * Members without a usable name stay selectable by their user id, so several may share the same
 * label.
 */
export const taskAssigneeOptions = (context: Context) =>
  workingMembers(context).map(({ name, userId }) => ({
    label: name.trim() || NAMELESS,
    value: userId,
  }));

/**
 * Each date falls back on its own: a start of '2030-01-02' without an end gives '2030-01-02 至 未定'.
 */
export const projectPlanText = ({
  endDate,
  startDate,
}: Pick<Project, 'endDate' | 'startDate'>): string =>
  `${startDate?.trim() || '未定'} 至 ${endDate?.trim() || '未定'}`;
