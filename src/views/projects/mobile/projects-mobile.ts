/*
 * Turns projects and their tasks into what the mobile lists need: the conditions to filter by and
 * the cards to show. Conditions depend on the reader's role and the members of the project, while
 * cards are built from one row each. Blank names and titles get a substitute text, so a card is
 * never without a title.
 */
import { projectLabel } from '@/api/projects/project-rules';
import type { ProjectTaskRow, ProjectTaskStatus } from '@/api/projects/project-tasks';
import type { ProjectRecord, ProjectScope } from '@/api/projects/projects';
import type { CardTag } from '@/components/mobile/card';
import type { ListCondition } from '@/records/mobile/list';
import type { RecordCard } from '@/records/mobile/list/record-card';
import { textOrDash } from '@/shared/display-format';
import { formatShanghaiDateTime } from '@/shared/shanghai-time';

import {
  isProjectManagerRole,
  NAMELESS,
  PROJECT_OWNED_OPTIONS,
  PROJECT_SCOPE_OPTIONS,
  projectPlanText,
  taskAssigneeOptions,
  taskStatusOptions,
} from '../project-options';
import { projectStatusEntry, taskStatusEntry } from '../project-statuses';
import { progressText, taskDependencyText } from '../tasks/task-progress';

export interface ProjectFilters {
  /** Projects are not asked for by the tiers of sales records. */
  dataScope?: never;
  owned: 'ALL' | 'OWNED';
  scope: ProjectScope;
}

/**
 * Here an empty string stands for no restriction, unlike the project filters, where each field
 * always holds one of its named values.
 */
export interface TaskFilters {
  /** Everybody while empty */
  assignee: string;
  dataScope?: never;
  /** The one task that a link shows */
  id: string;
  /** All but the recycle bin while empty */
  status: '' | ProjectTaskStatus;
}

export const PROJECT_CONDITIONS: readonly ListCondition<ProjectFilters>[] = [
  {
    key: 'scope',
    label: '范围',
    none: 'ACTIVE',
    options: PROJECT_SCOPE_OPTIONS,
    prefix: '范围',
  },
  { key: 'owned', label: '负责人', none: 'ALL', options: PROJECT_OWNED_OPTIONS },
];

/** What the tasks of a project can be asked for */
export function taskConditions(
  context: Pick<ProjectRecord, 'members' | 'role'> | undefined,
  assignee: string,
): ListCondition<TaskFilters>[] {
  // Without a context this is an empty list, so the assignee condition then appears only if
  // somebody is already asked for.
  const members = taskAssigneeOptions(context);
  // Somebody who has left the project since can still be asked for.
  const unknown = assignee && !members.some(({ value }) => value === assignee);
  // With assignee '2009' and 林若溪 as the only working member, the options are 林若溪 and 姓名暂不可用, the
  // latter keeping the value '2009'. An empty assignee adds nothing.
  const people = unknown ? [...members, { label: NAMELESS, value: assignee }] : members;
  return [
    {
      key: 'status',
      label: '状态',
      options: taskStatusOptions(isProjectManagerRole(context)),
    },
    ...(people.length > 0
      ? [{ key: 'assignee', label: '负责人', options: people, prefix: '负责人' } as const]
      : []),
  ];
}

/**
 * A project without a role for the reader shows a dash there, and a name of mere spaces becomes
 * 项目.
 */
export function projectCard({ project, role }: ProjectRecord): RecordCard {
  const { name, ownerName, status, updatedAt } = project;
  return {
    fields: [
      { label: '负责人', value: textOrDash(ownerName?.trim()) },
      { label: '我的角色', value: role ? projectLabel(role) : '—' },
      { label: '计划日期', numeric: true, value: projectPlanText(project) },
      { label: '更新时间', numeric: true, value: formatShanghaiDateTime(updatedAt) },
    ],
    status: projectStatusEntry(status),
    tags: [],
    title: name.trim() || '项目',
  };
}

/**
 * A missing priority is turned into an empty string before its label is looked up. The same
 * priority is shown twice when it is pressing: as a field and as a tag.
 */
export function taskCard(row: ProjectTaskRow): RecordCard {
  const { assigneeName, dueAt, priority, status, title } = row.task;
  return {
    fields: [
      { label: '负责人', value: textOrDash(assigneeName?.trim()) },
      { label: '优先级', value: textOrDash(projectLabel(priority?.trim() ?? '')) },
      { label: '到期时刻', numeric: true, value: formatShanghaiDateTime(dueAt) },
      { label: '依赖情况', value: taskDependencyText(row) },
    ],
    status: taskStatusEntry(status),
    tags: taskTags(priority, row.blocked),
    title: title.trim() || '项目任务',
  };
}

function taskTags(priority: string, blocked: boolean): CardTag[] {
  const tones: Readonly<Record<string, CardTag['tone']>> = { HIGH: 'warning', URGENT: 'danger' };
  // Only HIGH and URGENT have a tone, and without one there is no tag. An URGENT task that is
  // blocked gets two tags, danger first and then warning; a NORMAL one that is not blocked gets
  // none.
  const tone = tones[priority];
  return [
    ...(tone ? [{ label: projectLabel(priority), tone }] : []),
    ...(blocked ? [{ label: progressText({ blocked }), tone: 'warning' } as const] : []),
  ];
}

/** What an address may name as a project */
export const isProjectId = (text: string): boolean => /^[\da-f-]{36}$/i.test(text);
