import { projectLabel } from '@/api/projects/policy';
import type { ProjectTaskRow, ProjectTaskStatus } from '@/api/projects/project-tasks';
import type { ProjectRecord, ProjectScope } from '@/api/projects/projects';
import type { CardTag } from '@/components/mobile/card';
import type { ListCondition } from '@/records/list-page';
import type { RecordCard } from '@/records/list-page/record-card';
import { textOrDash } from '@/shared/display-format';
import { formatShanghaiDateTime } from '@/shared/shanghai-time';

import { projectStatusEntry, taskStatusEntry } from '../project-statuses';

const NAMELESS = '姓名暂不可用';

export interface ProjectFilters {
  /** Projects are not asked for by the tiers of sales records. */
  dataScope?: never;
  owned: 'ALL' | 'OWNED';
  scope: ProjectScope;
}

export interface TaskFilters {
  /** Everybody while empty */
  assignee: string;
  dataScope?: never;
  /** All but the recycle bin while empty */
  status: '' | ProjectTaskStatus;
}

export const PROJECT_CONDITIONS: readonly ListCondition<ProjectFilters>[] = [
  {
    key: 'scope',
    label: '范围',
    none: 'ACTIVE',
    options: [
      { label: '当前项目', value: 'ACTIVE' },
      { label: '归档项目', value: 'ARCHIVED' },
      { label: '我的项目回收站', value: 'TRASHED' },
    ],
    prefix: '范围',
  },
  {
    key: 'owned',
    label: '负责人',
    none: 'ALL',
    options: [
      { label: '我参与的', value: 'ALL' },
      { label: '我负责的', value: 'OWNED' },
    ],
  },
];

/** What the tasks of a project can be asked for; the recycle bin is for those who run it. */
export function taskConditions(
  context: Pick<ProjectRecord, 'members' | 'role'> | undefined,
  assignee: string,
): ListCondition<TaskFilters>[] {
  const managed = context?.role === 'OWNER' || context?.role === 'MANAGER';
  const statuses = ['TODO', 'DOING', 'DONE', 'CANCELLED', ...(managed ? ['TRASHED'] : [])];
  const members = (context?.members ?? [])
    .filter(({ role }) => role !== 'VIEWER')
    .map(({ name, userId }) => ({ label: name.trim() || NAMELESS, value: userId }));
  // Somebody who has left the project since can still be asked for.
  const unknown = assignee && !members.some(({ value }) => value === assignee);
  const people = unknown ? [...members, { label: NAMELESS, value: assignee }] : members;
  return [
    {
      key: 'status',
      label: '状态',
      options: statuses.map((value) => ({ label: projectLabel(value), value })),
    },
    ...(people.length > 0
      ? [{ key: 'assignee', label: '负责人', options: people, prefix: '负责人' } as const]
      : []),
  ];
}

export function projectCard({ project, role }: ProjectRecord): RecordCard {
  const { endDate, name, ownerName, startDate, status, updatedAt } = project;
  return {
    fields: [
      { label: '负责人', value: textOrDash(ownerName?.trim()) },
      { label: '我的角色', value: role ? projectLabel(role) : '—' },
      {
        label: '计划日期',
        numeric: true,
        value: `${startDate?.trim() || '未定'} 至 ${endDate?.trim() || '未定'}`,
      },
      { label: '更新时间', numeric: true, value: formatShanghaiDateTime(updatedAt) },
    ],
    status: projectStatusEntry(status),
    tags: [],
    title: name.trim() || '项目',
  };
}

export function taskCard({ blocked, task }: ProjectTaskRow): RecordCard {
  const { assigneeName, dependencies, dueAt, priority, status, title } = task;
  const count = Array.isArray(dependencies) ? dependencies.length : 0;
  return {
    fields: [
      { label: '负责人', value: textOrDash(assigneeName?.trim()) },
      { label: '优先级', value: textOrDash(projectLabel(priority?.trim() ?? '')) },
      { label: '到期时刻', numeric: true, value: formatShanghaiDateTime(dueAt) },
      { label: '依赖情况', value: `${blocked ? '前置未完成' : '可推进'}（${count}项）` },
    ],
    status: taskStatusEntry(status),
    tags: taskTags(priority, blocked),
    title: title.trim() || '项目任务',
  };
}

function taskTags(priority: string, blocked: boolean): CardTag[] {
  const tones: Readonly<Record<string, CardTag['tone']>> = { HIGH: 'warning', URGENT: 'danger' };
  const tone = tones[priority];
  return [
    ...(tone ? [{ label: projectLabel(priority), tone }] : []),
    ...(blocked ? [{ label: '前置未完成', tone: 'warning' } as const] : []),
  ];
}

/** What an address may name as a project */
export const isProjectId = (text: string): boolean => /^[\da-f-]{36}$/i.test(text);
