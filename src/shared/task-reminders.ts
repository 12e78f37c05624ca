/*
 * Labels the kinds of task reminder and builds the address that opens a task, or null when
 * `asUuid` yields no id.
 */
import { asUuid } from './random';
import type { PageLocation } from './reminder-items';

export type TaskReminderKind = 'DUE_SOON' | 'OVERDUE';

export const TASK_REMINDER_KIND_LABELS: Readonly<Record<TaskReminderKind, string>> = Object.freeze({
  DUE_SOON: '24 小时内到期',
  OVERDUE: '已逾期',
});

export function officeTaskRoute(taskId: null | string | undefined): null | PageLocation {
  const id = asUuid(taskId);
  return id ? { path: '/office/tasks', query: { taskId: id } } : null;
}
