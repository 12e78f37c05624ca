import { fromProjectDateTimeInput, toProjectDateTimeInput } from '@/api/projects/project-rules';
import type { SalesOriginStart } from '@/api/projects/sales-origin';
import { localInputToIso } from '@/shared/date-time-input';
import { filledLines } from '@/shared/filled-lines';

const MOST_TASKS = 5;
const LONGEST_TITLE = 200;

/** What a task is for, and when it is due as a date-time field shows it */
export interface TaskDetail {
  due: string;
  goal: string;
}

/** A project as it is typed: its first tasks one in a line, with a detail for each of them. */
export interface ProjectPlan {
  description: string;
  details: TaskDetail[];
  name: string;
  /** The user while empty */
  ownerUserId: string;
  tasks: string;
}

export const emptyPlan = (): ProjectPlan => ({
  description: '',
  details: [],
  name: '',
  ownerUserId: '',
  tasks: '',
});

export const taskLines = filledLines;

/** The details go with their lines: a line of the same text keeps its own, a reworded one its place's. */
export function carryDetails(
  lines: readonly string[],
  before: readonly string[],
  details: readonly TaskDetail[],
): TaskDetail[] {
  return lines.map((line, index) => {
    const same = before.indexOf(line);
    const place = lines.length === before.length ? index : -1;
    return { due: '', goal: '', ...details[same === -1 ? place : same] };
  });
}

/** A record may have several projects; by the same name they are hard to tell apart. */
export const nameHint = ({ name }: ProjectPlan, started: readonly string[]): string =>
  started.includes(name.trim()) ? '已有同名的跟进项目，请核对是否需要另建。' : '';

export const dueHint = ({ due }: TaskDetail): string =>
  Date.parse(localInputToIso(due) ?? '') < Date.now() ? '到期时间已过，请核对。' : '';

/** What keeps the project from being started */
export function planFault({ name, tasks }: ProjectPlan): string {
  const lines = taskLines(tasks);
  if (!name.trim()) return '请填写项目名称。';
  if (lines.length < 1 || lines.length > MOST_TASKS) return '请填写一至五项初始任务。';
  return lines.some(({ length }) => length > LONGEST_TITLE) ? '每项任务最多200字。' : '';
}

type Content = Omit<SalesOriginStart, 'analysisId' | 'confirmed' | 'project' | 'source'> & {
  project: Omit<SalesOriginStart['project'], 'requestId'>;
};

export const planContent = (plan: ProjectPlan): Content => ({
  ...(plan.ownerUserId && { ownerUserId: plan.ownerUserId }),
  project: { description: plan.description.trim(), name: plan.name.trim() },
  taskDetails: plan.details.map(({ due, goal }) => ({
    dueAt: fromProjectDateTimeInput(due),
    goal: goal.trim(),
  })),
  taskTitles: taskLines(plan.tasks),
});

/** A request that is still open, as it was typed */
export const planOf = ({
  ownerUserId,
  project,
  taskDetails,
  taskTitles,
}: Content): ProjectPlan => ({
  description: project.description,
  details: taskDetails.map(({ dueAt, goal }) => ({ due: toProjectDateTimeInput(dueAt), goal })),
  name: project.name,
  ownerUserId: ownerUserId ?? '',
  tasks: taskTitles.join('\n'),
});
