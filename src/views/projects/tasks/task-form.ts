/*
 * Carries a task between its stored shape and the form a user edits, and judges the form before it
 * is saved. A stored row becomes a form through taskFormOf, taskFaults checks what was typed, and
 * taskFieldsOf turns the result into the fields of a write. holdsFields later compares a stored
 * task with such fields, for a write whose outcome is unknown. The dependency list is copied in
 * both directions, so editing the form leaves the stored task as it was.
 */
import {
  fromProjectDateTimeInput,
  MOST_PREREQUISITES,
  toProjectDateTimeInput,
} from '@/api/projects/project-rules';
import type { ProjectTask, ProjectTaskRow, ProjectTaskWrite } from '@/api/projects/project-tasks';
import type { ProjectMember, ProjectRecord } from '@/api/projects/projects';
import { sameContent } from '@/shared/same-content';

import { isProjectManagerRole, workingMembers } from '../project-options';

/** Both times are what a date-time field shows, or empty. */
export interface TaskForm extends Omit<
  ProjectTaskWrite,
  'dueAt' | 'expectedProjectVersion' | 'expectedVersion' | 'startAt'
> {
  dueAt: string;
  startAt: string;
}

export const emptyTaskForm = (): TaskForm => ({
  assigneeUserId: '',
  dependencies: [],
  description: '',
  dueAt: '',
  priority: 'NORMAL',
  reminderHours: 0,
  startAt: '',
  title: '',
});

export function taskFormOf({ task }: ProjectTaskRow): TaskForm {
  const { assigneeUserId, dependencies, description, priority, reminderHours, title } = task;
  return {
    assigneeUserId,
    dependencies: [...dependencies],
    description,
    dueAt: toProjectDateTimeInput(task.dueAt),
    priority,
    reminderHours,
    startAt: toProjectDateTimeInput(task.startAt),
    title,
  };
}

/** What keeps a task from being saved, by field */
export function taskFaults(form: TaskForm): Record<string, string> {
  const { assigneeUserId, dependencies, dueAt, reminderHours, startAt, title } = form;
  const [start, due] = [instantOf(startAt), instantOf(dueAt)];
  // Spreading false, null or undefined adds no key, so a form without faults gives an empty
  // object, which is what the caller tests for. The two dueAt texts cannot meet: the order check
  // needs both instants, the format check needs one to be undefined. Instants are compared as
  // text, which relies on fromProjectDateTimeInput giving both in one uniform format.
  return {
    ...(!title.trim() && { title: '请填写任务名称' }),
    ...(!assigneeUserId && { assigneeUserId: '请选择负责人' }),
    ...((start === undefined || due === undefined) && { dueAt: '起止时刻格式无效' }),
    ...(start && due && start > due && { dueAt: '到期时刻不能早于计划开始时刻' }),
    ...(!dueAt && reminderHours > 0 && { reminderHours: '设置提前提醒时需要到期时刻' }),
    ...(dependencies.length > MOST_PREREQUISITES && {
      dependencies: `前置依赖最多${MOST_PREREQUISITES}项`,
    }),
  };
}

/** The same in one sentence for the whole form */
export function incompleteText(faults: Record<string, string>): string {
  // The first match decides the sentence. What falls through to the last one is a due time before
  // the start or a reminder without a due time.
  if (faults.title || faults.assigneeUserId) return '请填写任务名称和负责人。';
  // Matches the message of taskFaults word for word, so the two texts have to change together.
  if (faults.dueAt === '起止时刻格式无效') return '起止时刻无效，请核对。';
  if (faults.dependencies) return `${faults.dependencies}。`;
  return '请核对起止时刻，设置提前提醒时需要到期时刻。';
}

export type TaskFields = Omit<ProjectTaskWrite, 'expectedProjectVersion' | 'expectedVersion'>;

export function taskFieldsOf(form: TaskForm, task?: ProjectTask): TaskFields {
  return {
    ...form,
    dependencies: [...form.dependencies],
    dueAt: instantToSend(form.dueAt, task?.dueAt),
    startAt: instantToSend(form.startAt, task?.startAt),
  };
}

/** Whether a stored task says what was sent */
export function holdsFields(task: ProjectTask, sent: TaskFields): boolean {
  // Reduces both sides to comparable values. Dependencies are sorted because their order carries
  // no meaning here, and times become milliseconds, so 09:00+08:00 equals 01:00Z. A missing time
  // parses to NaN and becomes 0, the same on both sides.
  const facts = ({ dependencies, dueAt, startAt, title, ...fields }: TaskFields) => ({
    assigneeUserId: fields.assigneeUserId,
    dependencies: [...dependencies].sort(),
    description: fields.description,
    dueAt: Date.parse(dueAt ?? '') || 0,
    priority: fields.priority,
    reminderHours: fields.reminderHours,
    startAt: Date.parse(startAt ?? '') || 0,
    title: title.trim(),
  });
  return sameContent(facts(task), facts(sent));
}

/** Those who can be given tasks, and who has this one; whoever does not run the project only their own. */
export function assigneesOf(
  context: ProjectRecord | undefined,
  ownId: string | undefined,
  task?: ProjectTask,
): ProjectMember[] {
  // A member without an active flag counts as active. The present assignee stays in the list
  // though inactive, so a manager can change other fields without reassigning the task.
  const working = workingMembers(context).filter(
    ({ active, userId }) => active !== false || userId === task?.assigneeUserId,
  );
  return isProjectManagerRole(context) ? working : working.filter(({ userId }) => userId === ownId);
}

/** A time that nobody touched goes back as it came, seconds included. */
function instantToSend(typed: string, stored?: null | string): null | string {
  // The comparison is made on the shown text, so typing the same value again also counts as
  // untouched.
  return stored && toProjectDateTimeInput(stored) === typed
    ? stored
    : fromProjectDateTimeInput(typed);
}

/** Nothing for what is no time */
function instantOf(typed: string): null | string | undefined {
  // A failed conversion becomes undefined, which taskFaults keeps apart from null: null passes as
  // no time given, undefined is reported as a bad format.
  try {
    return fromProjectDateTimeInput(typed);
  } catch {
    return undefined;
  }
}
