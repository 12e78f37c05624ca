import {
  getOfficeTaskApi,
  listOfficeSubtasksApi,
  listOfficeTasksApi,
} from '@/api/office/office-tasks';
import type { OfficeTask, OfficeTaskPayload } from '@/api/office/office-tasks';
import { definiteFailureStatus } from '@/api/failures/write-outcome';

/** A write whose answer got lost */
export interface SentTask {
  at: number;
  /** The task as it was before, unless a new one was sent */
  before?: OfficeTask;
  fields: OfficeTaskPayload;
  parentId?: string;
}

/** Clocks of devices and services differ by a little. */
const CLOCK_SLACK = 60_000;
const newest = { page: 0, size: 50 };

/** The task as it is stored, if the write took effect; one that says anything else is another. */
export async function findWrittenTask(sent: SentTask): Promise<OfficeTask | undefined> {
  const { at, before, fields } = sent;
  if (before) {
    const found = await getOfficeTaskApi(before.id);
    return found.revision > before.revision && holds(found, fields) ? found : undefined;
  }
  const items = await createdLately(sent);
  return items.find(
    (task) => Date.parse(task.updatedAt) >= at - CLOCK_SLACK && holds(task, fields),
  );
}

/** Whether a task was handed to somebody: it may be closed to the user by then. */
export async function wasHandedOn(id: string, targetUserId: string): Promise<boolean> {
  try {
    return (await getOfficeTaskApi(id)).ownerUserId === targetUserId;
  } catch (error) {
    if (definiteFailureStatus(error) === 404) return true;
    throw error;
  }
}

async function createdLately({ parentId }: SentTask): Promise<OfficeTask[]> {
  const { items } = parentId
    ? await listOfficeSubtasksApi(parentId, newest)
    : await listOfficeTasksApi({ ...newest, status: 'OPEN' });
  return parentId ? items : items.filter(({ parentTaskId }) => !parentTaskId);
}

function holds(task: OfficeTask, { description, dueAt, priority, title }: OfficeTaskPayload) {
  return (
    task.title === title &&
    task.priority === priority &&
    (task.description ?? '') === description &&
    Date.parse(task.dueAt || '0') === Date.parse(dueAt || '0')
  );
}
