/*
 * Supplies the write half of a mobile task form: it sends the model as a new task, a new subtask
 * or an edit, and finds out afterwards what became of it. Submit and amend share one path, which
 * builds the payload, remembers it for verify and then picks the endpoint. The task, parent, last
 * payload and refusal live in the closure and carry over from one attempt to the next, so each
 * open form needs its own instance.
 */
import { describeMobileSubmitFailure } from '@/api/failures/mobile-failure';
import {
  createOfficeSubtaskApi,
  createOfficeTaskApi,
  getOfficeTaskApi,
  updateOfficeTaskApi,
} from '@/api/office/office-tasks';
import type { OfficeTask } from '@/api/office/office-tasks';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import type { MobileFormOptions } from '@/components/mobile/form';
import { toShanghaiDateTimeInput } from '@/shared/date-time-input';

import { PARENT_CHANGED_TEXT, TASK_CLOSED_TEXT, taskFormOf } from '../task-rules';
import type { OfficeTaskForm } from '../task-rules';
import { findWrittenTask } from '../written-task';
import type { SentTask } from '../written-task';
import { buildShanghaiOfficeTaskPayload } from './tasks-mobile';

type TaskWrite = Pick<
  MobileFormOptions<unknown>,
  'amend' | 'describeFailure' | 'kind' | 'onConflict' | 'submit' | 'verify' | 'versioned'
>;

export const shanghaiTaskForm = (task: OfficeTask): OfficeTaskForm =>
  taskFormOf(task, toShanghaiDateTimeInput);

/** How the form writes a new task or subtask or changes one, and finds out what became of it. */
export function taskWrite(
  model: OfficeTaskForm,
  given: { parent?: OfficeTask; task?: OfficeTask },
): TaskWrite {
  // Fixed at the start, because verify may fill in task later: the form stays a 'create' even when
  // its next save goes out as an update.
  const edits = given.task !== undefined;
  let { parent, task } = given;
  let sent: SentTask | undefined;
  /** Why the task, or the one above it, no longer takes the write */
  let refusal = '';

  return {
    ...(!edits && {
      amend: { fields: Object.keys(model), submit: ({ requestId }) => send(requestId) },
    }),
    describeFailure: (error) =>
      refusal
        ? { kind: 'rejected', message: refusal }
        : describeMobileSubmitFailure(error, { versioned: task !== undefined }),
    kind: edits ? 'edit' : 'create',
    async onConflict() {
      if (!task) return;
      task = await getOfficeTaskApi(task.id);
      Object.assign(model, shanghaiTaskForm(task));
    },
    submit: ({ requestId }) => send(requestId),
    async verify() {
      const written = sent && (await findWrittenTask(sent));
      // Later saves of the form change the task that was made.
      task ??= written;
      return written ? 'saved' : 'not-saved';
    },
    versioned: edits,
  };

  async function send(requestId: string): Promise<unknown> {
    const fields = buildShanghaiOfficeTaskPayload(model, task);
    // Recorded before the request goes out, so that verify can search for the task even when the
    // answer never arrives.
    sent = { at: Date.now(), before: task, fields, parentId: parent?.id };
    refusal = '';
    try {
      return await deliver({ ...fields, requestId });
    } catch (error) {
      // Awaited before the rethrow, so that refusal is already set when describeFailure gets the
      // error.
      if (definiteFailureStatus(error) === 409) await lookAgain();
      throw error;
    }
  }

  function deliver(body: Parameters<typeof createOfficeTaskApi>[0]): Promise<unknown> {
    // The task comes before the parent: once verify has found the new subtask, another save
    // updates it instead of creating a second one.
    if (task) {
      const update = { ...body, expectedRevision: task.revision };
      return updateOfficeTaskApi(task.id, update);
    }
    if (parent) {
      const subtask = { ...body, expectedParentRevision: parent.revision };
      return createOfficeSubtaskApi(parent.id, subtask);
    }
    return createOfficeTaskApi(body);
  }

  async function lookAgain(): Promise<void> {
    const before = task ?? parent;
    if (!before) return;
    // A failed read leaves refusal empty, and the 409 itself is then described.
    const fresh = await getOfficeTaskApi(before.id).catch(() => undefined);
    if (!fresh) return;
    if (fresh.status !== 'OPEN') refusal = TASK_CLOSED_TEXT;
    else if (!task && fresh.revision !== before.revision) {
      // The next save sends this revision: if 3 was refused and the parent is now at 5, it expects
      // 5.
      parent = fresh;
      refusal = PARENT_CHANGED_TEXT;
    }
  }
}
