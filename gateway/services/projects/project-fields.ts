/*
 * Checks the sent fields of a project or a task and returns a new object with only the known ones,
 * so anything else that was sent is dropped. The first problem throws invalid under the name of
 * its field, so one call reports one problem. Missing or empty dates and instants come out as
 * null, and the order of start and end is compared only when both are given.
 */
import {
  filterDependencyCandidates,
  MOST_PREREQUISITES,
} from '../../../src/api/projects/project-rules';
import type {
  ProjectTaskPriority,
  ProjectTaskWrite,
} from '../../../src/api/projects/project-tasks';
import type { ProjectWrite } from '../../../src/api/projects/projects';
import { isDateText } from '../../../src/shared/date-range';
import { invalid } from '../../core/error';
import { textOf } from '../../core/text-of';
import type { StoredProject, StoredTask } from './stored-project';

/**
 * Typed as unknown so that includes accepts whatever was sent, while satisfies still makes the
 * compiler reject an entry that is no ProjectTaskPriority.
 */
const priorities: readonly unknown[] = [
  'HIGH',
  'LOW',
  'NORMAL',
  'URGENT',
] satisfies ProjectTaskPriority[];

/** What a project may hold */
export function checkedProject(sent: Partial<ProjectWrite>) {
  const startDate = checkedDate(sent.startDate, 'startDate');
  const endDate = checkedDate(sent.endDate, 'endDate');
  if (startDate && endDate && startDate > endDate) {
    throw invalid({ endDate: '计划结束日期不能早于计划开始日期。' });
  }
  return {
    description: checkedText(sent.description, 'description', 4000),
    endDate,
    name: checkedName(sent.name, 'name', '项目名称'),
    startDate,
  };
}

/** What a task of the project may hold; without a task it is about a new one. */
export function checkedTask(
  { members, tasks }: StoredProject,
  sent: Partial<ProjectTaskWrite>,
  task?: StoredTask,
) {
  // These defaults replace only undefined; a null priority or null reminderHours stays null and
  // fails its check below.
  const { assigneeUserId = '', priority = 'NORMAL', reminderHours = 0 } = sent;
  const assignee = members.find(({ userId }) => userId === assigneeUserId);
  if (!assignee || assignee.role === 'VIEWER') {
    throw invalid({ assigneeUserId: '请选择可承担任务的项目成员。' });
  }
  if (!priorities.includes(priority)) throw invalid({ priority: '优先级无效。' });
  const startAt = checkedInstant(sent.startAt, 'startAt');
  const dueAt = checkedInstant(sent.dueAt, 'dueAt');
  if (startAt && dueAt && startAt > dueAt) {
    throw invalid({ dueAt: '到期时刻不能早于计划开始时刻。' });
  }
  // Zero hours pass without a dueAt, while 24 hours without one are refused, since there is
  // nothing to count back from.
  const known = Number.isInteger(reminderHours) && reminderHours >= 0 && reminderHours <= 720;
  if (!known || (reminderHours > 0 && !dueAt)) {
    throw invalid({ reminderHours: '设置提前提醒时需要到期时刻，最多提前720小时。' });
  }
  // Repeated ids are merged first, so they neither count towards MOST_PREREQUISITES nor get stored
  // twice.
  const dependencies = [...new Set(sent.dependencies ?? [])];
  const present = tasks.filter(({ status }) => status !== 'TRASHED');
  const free = filterDependencyCandidates(present, task?.id).map(({ id }) => id);
  // One that the task had already may have ended in the recycle bin since.
  const given = [...free, ...(task?.dependencies ?? [])];
  if (dependencies.length > MOST_PREREQUISITES || !dependencies.every((id) => given.includes(id))) {
    throw invalid({ dependencies: '前置任务须在同一项目内，不能循环，最多50项。' });
  }
  return {
    assigneeUserId,
    dependencies,
    description: checkedText(sent.description, 'description', 4000),
    dueAt,
    priority,
    reminderHours,
    startAt,
    title: checkedName(sent.title, 'title', '任务名称'),
  };
}

/**
 * Anything but a string becomes an empty text instead of an error. The length is measured as sent,
 * with surrounding spaces included.
 */
export function checkedText(sent: unknown, field: string, most: number): string {
  const text = typeof sent === 'string' ? sent : '';
  if (text.length > most) throw invalid({ [field]: `最多${most}字。` });
  return text;
}

function checkedName(sent: unknown, field: string, label: string): string {
  const name = textOf(sent);
  if (!name || name.length > 200) throw invalid({ [field]: `${label}须为1至200字。` });
  return name;
}

function checkedDate(sent: null | string | undefined, field: string): null | string {
  if (!sent) return null;
  if (!isDateText(sent)) throw invalid({ [field]: '日期无效。' });
  return sent;
}

function checkedInstant(sent: null | string | undefined, field: string): null | string {
  if (!sent) return null;
  const moment = Date.parse(sent);
  if (Number.isNaN(moment)) throw invalid({ [field]: '时刻无效。' });
  // One UTC format for all instants lets checkedTask compare them as plain strings:
  // 2024-05-01T09:00+08:00 becomes 2024-05-01T01:00:00.000Z.
  return new Date(moment).toISOString();
}
