import { takeOver } from '@/api/client/failure-marks';
import type {
  OfficeSubtaskPage,
  OfficeTask,
  OfficeTaskPayload,
  OfficeTaskPriority,
  OfficeTaskStatus,
} from '@/api/office/office-tasks';
import {
  definiteFailureStatus,
  describeSentAgain,
  describeWriteFailure,
  localErrorMessage,
} from '@/api/failures/write-outcome';
import type { CrmEnumEntry, SemanticTone } from '@/shared/crm-enum';
import { readLocalDateTime, toLocalDateTimeInput } from '@/shared/date-time-input';
import { OFFICE_TASK_STATUS_LABELS } from '@/shared/approval-states';
import { formatSalesDateTime, formatShanghaiDate, shanghaiToday } from '@/shared/shanghai-time';

export const OFFICE_TASKS_PATH = '/office/tasks';

/** The due time is an input value, `YYYY-MM-DDTHH:mm`, or empty. */
export interface OfficeTaskForm {
  description: string;
  dueAt: string;
  priority: OfficeTaskPriority;
  title: string;
}

export const OFFICE_TASK_PRIORITY_LABELS: Readonly<Record<OfficeTaskPriority, string>> =
  Object.freeze({ LOW: '低', NORMAL: '普通', HIGH: '高' });

const STATUS_TONES: Readonly<Record<OfficeTaskStatus, SemanticTone>> = {
  OPEN: 'info',
  COMPLETED: 'success',
  CANCELLED: 'neutral',
};

export const OFFICE_TASK_FIELD_LABELS = Object.freeze({
  title: '任务标题',
  priority: '优先级',
  dueAt: '截止时间',
  description: '说明',
});

export const DUE_TIME_FAULT = '请选择有效截止时间';
export const CANCEL_REASON_FAULT = '取消原因须为 1–1000 个字符';
export const DELEGATE_FAULT = '请选择已验证的部门成员';
export const OPEN_SUBTASKS_TEXT = '请先完成或取消全部子任务';
export const PARENT_DELEGATION_TEXT = '含子任务的任务暂不能委派';
export const SUBTASK_DELEGATION_TEXT = '子任务不能单独委派';

/** Somebody closed the task while it was being changed. */
export const TASK_CLOSED_TEXT = '任务已完成或已取消，不能再修改；您填写的内容仍在，可以复制。';
/** The task above a new subtask is another version by now. */
export const PARENT_CHANGED_TEXT = '父任务刚有变更，已载入最新版本。您填写的内容仍在，请再次保存。';

export type TaskFaults = Partial<Record<keyof OfficeTaskForm, string>>;

export const emptyTaskForm = (): OfficeTaskForm => ({
  description: '',
  dueAt: '',
  priority: 'NORMAL',
  title: '',
});

/** What the owner of an open task does with it */
export const TASK_ACTIONS = [
  { key: 'edit', label: '编辑' },
  { key: 'delegate', label: '委派' },
  { key: 'complete', label: '完成' },
  { key: 'cancel', label: '取消' },
] as const;

/** Why an action is not to be had; empty when it is. */
export type OfficeTaskActionBlockers = Record<'cancel' | 'complete' | 'delegate', string>;

/** Without the page of its subtasks the task counts as one that has none; the service knows better. */
export function officeTaskActionBlockers(
  { parentTaskId }: Pick<OfficeTask, 'parentTaskId'>,
  subtasks?: Pick<OfficeSubtaskPage, 'openCount' | 'total'>,
): OfficeTaskActionBlockers {
  if (parentTaskId) return { cancel: '', complete: '', delegate: SUBTASK_DELEGATION_TEXT };
  const { openCount = 0, total = 0 } = subtasks ?? {};
  return {
    cancel: openCount > 0 ? OPEN_SUBTASKS_TEXT : '',
    complete: openCount > 0 ? '处理完全部子任务后才能完成或取消父任务' : '',
    delegate: total > 0 ? PARENT_DELEGATION_TEXT : '',
  };
}

/** The same as commands; what has to wait says for what. */
export function taskCommands(task: OfficeTask, subtasks?: OfficeSubtaskPage) {
  const blockers = { edit: '', ...officeTaskActionBlockers(task, subtasks) };
  return TASK_ACTIONS.map((action) => {
    const hint = blockers[action.key];
    return { ...action, disabled: hint !== '', hint: hint || undefined };
  });
}

const officeTaskStatusEntry = (status: OfficeTaskStatus): CrmEnumEntry =>
  taskStateEntry(OFFICE_TASK_STATUS_LABELS[status], STATUS_TONES[status]);

const taskStateEntry = (label: string, semantic: SemanticTone): CrmEnumEntry => ({
  description: `状态为“${label}”。`,
  known: true,
  label,
  semantic,
});

/** How an open task stands by its due time; a day ends in Shanghai. */
export function officeTaskTone(
  { dueAt, status }: Pick<OfficeTask, 'dueAt' | 'status'>,
  now: Date | number = Date.now(),
): CrmEnumEntry {
  if (status !== 'OPEN') {
    return officeTaskStatusEntry(status === 'COMPLETED' ? status : 'CANCELLED');
  }
  if (Date.parse(dueAt ?? '') < Number(now)) return taskStateEntry('已逾期', 'danger');
  return formatShanghaiDate(dueAt) === shanghaiToday(now)
    ? taskStateEntry('今天到期', 'warning')
    : officeTaskStatusEntry(status);
}

/** Whether the user may change the task at all. */
export function canMaintainOfficeTask(
  { ownerUserId, status }: Pick<OfficeTask, 'ownerUserId' | 'status'>,
  userId: string,
): boolean {
  return userId !== '' && ownerUserId === userId && status === 'OPEN';
}

/** What is wrong with the words of a task, on either face. */
export function taskWordFaults({
  description,
  title,
}: Pick<OfficeTaskForm, 'description' | 'title'>): TaskFaults {
  const { length } = title.trim();
  return {
    ...((length < 1 || length > 200) && { title: '任务标题须为 1–200 个字符' }),
    ...(description.length > 4000 && { description: '任务说明不能超过 4000 个字符' }),
  };
}

/** The same for the whole form of the desktop, whose times are those of the device. */
export function taskFormFaults(form: OfficeTaskForm): TaskFaults {
  return {
    ...taskWordFaults(form),
    ...(!Object.hasOwn(OFFICE_TASK_PRIORITY_LABELS, form.priority) && {
      priority: '请选择有效优先级',
    }),
    ...(form.dueAt && Number.isNaN(readLocalDateTime(form.dueAt)) && { dueAt: DUE_TIME_FAULT }),
  };
}

/** What the desktop sends of its form, or an error with the first thing that is wrong with it. */
export function buildOfficeTaskPayload(form: OfficeTaskForm, task?: OfficeTask): OfficeTaskPayload {
  const [fault] = Object.values(taskFormFaults(form));
  if (fault) throw new Error(fault);
  const { description, priority, title } = form;
  return { description, dueAt: dueInstant(form.dueAt, task), priority, title: title.trim() };
}

/** A due time that nobody touched goes back as it came, seconds included. */
function dueInstant(typed: string, task?: OfficeTask): null | string {
  if (task?.dueAt && toLocalDateTimeInput(task.dueAt) === typed) return task.dueAt;
  return typed ? new Date(readLocalDateTime(typed)).toISOString() : null;
}

export function taskFormOf(
  task: OfficeTask,
  toInput: (instant: OfficeTask['dueAt']) => string = toLocalDateTimeInput,
): OfficeTaskForm {
  const { description, dueAt, priority, title } = task;
  return { description: description ?? '', dueAt: toInput(dueAt), priority, title };
}

export const taskDueText = ({ dueAt }: Pick<OfficeTask, 'dueAt'>): string =>
  dueAt ? formatSalesDateTime(dueAt) : '未设定';

export function describeOfficeTaskFailure(error: unknown): string {
  takeOver(error);
  const status = definiteFailureStatus(error);
  if (status === 409) return '任务已变更或进入终态。请重新打开最新任务后操作。';
  if (status === 404) return '任务不存在或已无权访问，请刷新列表。';
  return localErrorMessage(error) ?? describeWriteFailure(error, '任务未读取，请重试。');
}

/** The same for a write. */
export function describeOfficeTaskWrite(error: unknown): string {
  const refused = [404, 409].includes(definiteFailureStatus(error) ?? 0);
  return refused || localErrorMessage(error) !== undefined
    ? describeOfficeTaskFailure(error)
    : describeSentAgain(error);
}
