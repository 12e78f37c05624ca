import { readLocalDateTime } from '@/shared/date-time-input';

import type { ProjectTaskRow, ProjectTaskStatus, TaskDependencyCandidate } from './project-tasks';

export { toLocalDateTimeInput as toProjectDateTimeInput } from '@/shared/date-time-input';

export const MOST_PREREQUISITES = 50;

/** Why a step has to wait, as the service says it, too */
export const PROJECT_WAITS = Object.freeze({
  CANCEL: '其他任务以它为前置，请先解除依赖。',
  COMPLETE: '项目还有未完成任务，请先完成或取消。',
  START: '前置任务尚未完成。',
  TRANSFER: '还没有能接手的成员，请先在“成员”中加入。',
});

/** Statuses, roles, priorities, actions and reminder levels, in one table. */
export const PROJECT_LABELS: Readonly<Record<string, string>> = Object.freeze({
  ACTIVE: '进行中',
  ARCHIVE: '归档',
  ARCHIVED: '已归档',
  CANCEL: '取消',
  CANCELLED: '已取消',
  COMPLETE: '完成',
  COMPLETED: '已完成',
  DOING: '进行中',
  DONE: '已完成',
  DUE_SOON: '即将到期',
  HIGH: '高',
  LOW: '低',
  MANAGER: '项目管理员',
  MEMBER: '成员',
  NORMAL: '普通',
  ON_HOLD: '已暂停',
  OVERDUE: '已逾期',
  OWNER: '负责人',
  PAUSE: '暂停',
  PLANNING: '筹备中',
  REOPEN: '重新打开',
  RESTORE: '恢复',
  RESUME: '继续',
  START: '开始',
  TODO: '待开始',
  TRANSFER: '转交负责人',
  TRASH: '移入回收站',
  TRASHED: '回收站',
  URGENT: '紧急',
  VIEWER: '只读成员',
});

const LANES = ['TODO', 'DOING', 'DONE', 'CANCELLED', 'TRASHED'] as const;

/** A code without a label comes back as it is. */
export function projectLabel(code: string): string {
  return (Object.hasOwn(PROJECT_LABELS, code) && PROJECT_LABELS[code]) || code;
}

/** On the clock of the device, on which these times are typed as well. */
export function formatProjectDateTime(instant: null | string | undefined): string {
  const moment = new Date(instant || Number.NaN);
  if (Number.isNaN(moment.getTime())) return '无';
  const [hours, minutes] = [moment.getHours(), moment.getMinutes()].map((part) =>
    String(part).padStart(2, '0'),
  );
  return `${moment.getFullYear()}年${moment.getMonth() + 1}月${moment.getDate()}日 ${hours}:${minutes}`;
}

/** Throws for a day or an hour that does not exist. */
export function fromProjectDateTimeInput(typed: null | string | undefined): null | string {
  if (!typed) return null;
  const isInput = typed.length === 'YYYY-MM-DDTHH:mm'.length;
  const moment = isInput ? readLocalDateTime(typed) : Date.parse(typed);
  if (Number.isNaN(moment)) throw new Error('请核对起止时刻。');
  return new Date(moment).toISOString();
}

export interface TaskLane {
  rows: ProjectTaskRow[];
  status: ProjectTaskStatus;
}

/** The recycle bin has a lane only while something lies in it. */
export function groupTasksByStatus(rows: readonly ProjectTaskRow[]): TaskLane[] {
  return LANES.map((status) => ({
    rows: rows.filter(({ task }) => task.status === status),
    status,
  })).filter((lane) => lane.status !== 'TRASHED' || lane.rows.length > 0);
}

/** The tasks that may come before another one: none that waits for it already, through whatever others. */
export function filterDependencyCandidates<T extends TaskDependencyCandidate>(
  candidates: readonly T[],
  taskId?: string,
): readonly T[] {
  if (!taskId) return candidates;
  const known = new Map(candidates.map((candidate) => [candidate.id, candidate]));
  return candidates.filter(({ id }) => !waitsFor(id));

  function waitsFor(start: string): boolean {
    const visited = new Set<string>();
    const open = [start];
    for (let id = open.pop(); id !== undefined; id = open.pop()) {
      if (id === taskId) return true;
      if (visited.has(id)) continue;
      visited.add(id);
      open.push(...(known.get(id)?.dependencies ?? []));
    }
    return false;
  }
}
