/*
 * Holds the phone's side of the task rules: filter options, card texts, validation, the payload
 * and subtask progress. Validation and payload both read the due time as Shanghai wall-clock time,
 * while the checks on the words come from the rules shared with the desktop. The payload builder
 * does not validate, so callers run the validation first.
 */
import type {
  OfficeTask,
  OfficeTaskPayload,
  OfficeTaskPriority,
  OfficeTaskStatus,
} from '@/api/office/office-tasks';
import type { CardField } from '@/components/mobile/card';
import { toShanghaiDateTimeInput } from '@/shared/date-time-input';
import { OFFICE_TASK_STATUS_LABELS } from '@/shared/approval-states';
import {
  formatShanghaiDateTime,
  parseShanghaiDateTime,
  shanghaiLocalToIso,
} from '@/shared/shanghai-time';

import { DUE_TIME_FAULT, OFFICE_TASK_PRIORITY_LABELS, taskWordFaults } from '../task-rules';
import type { OfficeTaskForm, TaskFaults } from '../task-rules';

// The phone's tasks run on the clocks of Shanghai, whatever the device says.

export interface TaskFilters {
  /** Tasks have none. */
  dataScope?: undefined;
  priority: '' | OfficeTaskPriority;
  status: OfficeTaskStatus;
}

/**
 * The order here is the order of the options built below.
 */
const statuses: readonly OfficeTaskStatus[] = ['OPEN', 'COMPLETED', 'CANCELLED'];
const priorities: readonly OfficeTaskPriority[] = ['HIGH', 'NORMAL', 'LOW'];

export const OFFICE_TASK_STATUS_OPTIONS = Object.freeze(
  statuses.map((value) => ({ label: OFFICE_TASK_STATUS_LABELS[value], value })),
);
export const OFFICE_TASK_PRIORITY_OPTIONS = Object.freeze(
  priorities.map((value) => ({ label: OFFICE_TASK_PRIORITY_LABELS[value], value })),
);

export const defaultOfficeTaskFilters = (): TaskFilters => ({ priority: '', status: 'OPEN' });

export function officeTaskDueText(dueAt: OfficeTask['dueAt']): string {
  return dueAt ? formatShanghaiDateTime(dueAt) : '未设定';
}

export function officeTaskCardFields({ dueAt, priority }: OfficeTask): CardField[] {
  return [
    { label: '优先级', value: OFFICE_TASK_PRIORITY_LABELS[priority] },
    { label: '截止时间', numeric: true, value: officeTaskDueText(dueAt) },
  ];
}

/** What is wrong, by field. */
export function validateOfficeTaskFields(form: OfficeTaskForm): TaskFaults {
  // An empty due time is allowed and counts as 0; only text that cannot be parsed gives NaN and
  // with it the fault.
  const due = form.dueAt ? parseShanghaiDateTime(form.dueAt) : 0;
  return { ...taskWordFaults(form), ...(Number.isNaN(due) && { dueAt: DUE_TIME_FAULT }) };
}

export function buildShanghaiOfficeTaskPayload(
  form: OfficeTaskForm,
  task?: OfficeTask,
): OfficeTaskPayload {
  const { description, dueAt, priority, title } = form;
  // The input shows minutes only. A stored 01:30:20Z appears as 09:30, and while that text is
  // unchanged the stored instant is sent back, so the 20 seconds survive.
  const untouched = task?.dueAt && toShanghaiDateTimeInput(task.dueAt) === dueAt;
  return {
    description,
    dueAt: untouched ? (task.dueAt ?? null) : shanghaiLocalToIso(dueAt),
    priority,
    title: title.trim(),
  };
}

export function subtaskProgressText(total: number, open: number): string {
  return `共 ${total} 项，进行中 ${open} 项`;
}

/** Whole percent; cancelled ones are done as well. */
export function subtaskProgressPercent(total: number, open: number): number {
  // With 3 subtasks and 1 open, 2 of 3 give 67; a total of 0 gives 0 instead of a division by
  // zero.
  return total > 0 ? Math.round(((total - open) / total) * 100) : 0;
}
