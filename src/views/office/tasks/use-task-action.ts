/*
 * Drives the dialog that completes, cancels or hands on one office task. Opening it reads the task
 * anew with its subtask counts, plus the possible receivers for a handover, and the dialog gets a
 * task only when nothing rules the action out. Confirming checks the input and the identity, then
 * submits a command with the revision that was read. A 409 refusal leads to another read, whose
 * revision the next confirmation sends. The page empties the dialog through one call, which also
 * drops reads and writes under way.
 */
import { ref, shallowRef } from 'vue';

import {
  cancelOfficeTaskApi,
  completeOfficeTaskApi,
  delegateOfficeTaskApi,
  listDelegationMembersApi,
  listOfficeSubtasksApi,
} from '@/api/office/office-tasks';
import type { DelegationMember, OfficeTask } from '@/api/office/office-tasks';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { usePendingWrite } from '@/records/writes/use-pending-write';
import type { Identified } from '@/records/writes/use-pending-write';
import { useStep } from '@/records/use-step';

import {
  CANCEL_REASON_FAULT,
  canMaintainOfficeTask,
  DELEGATE_FAULT,
  describeOfficeTaskFailure,
  describeOfficeTaskWrite,
  OPEN_SUBTASKS_TEXT,
  PARENT_DELEGATION_TEXT,
  SUBTASK_DELEGATION_TEXT,
} from './task-rules';

export type TaskActionKind = 'cancel' | 'complete' | 'delegate';

/**
 * Holds the fields of all three kinds at once; send() passes on those that the kind needs.
 */
interface TaskCommand {
  expectedRevision: number;
  id: string;
  kind: TaskActionKind;
  reason: string;
  targetUserId: string;
}

export type TaskAction = ReturnType<typeof useTaskAction>;

/** Completing, cancelling or handing on one task, which is read anew before. */
export function useTaskAction(options: {
  identityFault: () => string;
  /** The task can no longer be changed. */
  onClosed: () => void;
  onDone: (kind: TaskActionKind, parentId?: null | string) => unknown;
  selfId: () => string;
}) {
  const { onClosed, onDone, selfId } = options;
  const kind = ref<TaskActionKind>('complete');
  const open = ref(false);
  /** The name of the task, known before it is read */
  const subject = ref('');
  /** None while it is read, or when the action is not to be had */
  const task = shallowRef<OfficeTask>();
  const members = shallowRef<readonly DelegationMember[]>([]);
  const memberId = ref('');
  const reason = ref('');
  const fault = ref('');

  const reads = useStep({ describe: describeOfficeTaskFailure });
  // The write step is given the failure ref of the reads, so the dialog has one place for the
  // message of either.
  const step = useStep({ describe: describeOfficeTaskWrite, failure: reads.failure });
  const { discard, submit, unconfirmed } = usePendingWrite({
    describe: describeOfficeTaskWrite,
    // A 409 alone calls for a fresh read; any other refusal leaves the loaded task in place.
    onRefused: (error) => (definiteFailureStatus(error) === 409 ? takeUpChanges() : undefined),
    // Kind and task are read when the write has succeeded, not when it was sent, so both must stay
    // as they are until then.
    onSaved: () => onDone(kind.value, task.value?.parentTaskId),
    send,
    step,
  });

  return {
    clear,
    confirm,
    failure: reads.failure,
    fault,
    kind,
    loading: reads.busy,
    memberId,
    members,
    open,
    reason,
    saving: step.busy,
    start,
    subject,
    task,
    unconfirmed,
  };

  // Leaves kind and subject alone, since start() sets both before the dialog opens again.
  function clear() {
    reads.stop();
    step.stop();
    discard();
    open.value = false;
    task.value = undefined;
    members.value = [];
    memberId.value = '';
    reason.value = '';
    fault.value = '';
  }

  // Opens the dialog at once with the title at hand while the rest loads. Receiver, reason and
  // fault are not reset here: the page runs clear() before it starts an action.
  async function start({ id, title }: OfficeTask, wanted: TaskActionKind): Promise<void> {
    kind.value = wanted;
    subject.value = title;
    open.value = true;
    await reads.start(async (isCurrent) => {
      const delegates = wanted === 'delegate';
      // The reads run side by side, and one that fails rejects the pair, so a handover does not
      // show a task without its receivers.
      const [found, colleagues] = await Promise.all([
        readFor(id, wanted),
        delegates ? listDelegationMembersApi() : undefined,
      ]);
      // An overtaken answer must neither fill the dialog nor report a task as closed that nobody
      // is waiting for.
      if (!isCurrent()) return;
      if (!found) return onClosed();
      task.value = found;
      // The user is no receiver of their own task. For the other two kinds the list stays empty.
      members.value = (colleagues?.members ?? []).filter(({ userId }) => userId !== selfId());
    });
  }

  /** The task as it is now, or nothing once it is closed; rejects with what else is in the way. */
  async function readFor(id: string, wanted: TaskActionKind): Promise<OfficeTask | undefined> {
    // The subtask list carries the task itself as its parent, so one request gives the task and
    // its counts. One row per page is enough, as the rows are not used.
    const {
      openCount,
      parent: found,
      total,
    } = await listOfficeSubtasksApi(id, { page: 0, size: 1 });
    if (!canMaintainOfficeTask(found, selfId())) return undefined;
    // Open subtasks stand in the way of completing and cancelling, while subtasks of any state
    // prevent a handover. With a total of 3 and none open, the task can be completed but not
    // handed on.
    if (wanted !== 'delegate') {
      if (openCount > 0) throw new Error(OPEN_SUBTASKS_TEXT);
    } else if (found.parentTaskId) throw new Error(SUBTASK_DELEGATION_TEXT);
    else if (total > 0) throw new Error(PARENT_DELEGATION_TEXT);
    return found;
  }

  async function confirm(): Promise<void> {
    if (!task.value || reads.busy.value || step.busy.value) return;
    fault.value = faultOf(kind.value);
    // A complete identity gives an empty text here, which also removes the message of an earlier
    // try.
    reads.failure.value = options.identityFault();
    if (fault.value || reads.failure.value) return;
    const { id, revision: expectedRevision } = task.value;
    await submit({
      expectedRevision,
      id,
      kind: kind.value,
      reason: reason.value.trim(),
      targetUserId: memberId.value,
    });
  }

  // A receiver must be in the loaded list, not merely filled in. A reason counts after trimming:
  // three blanks give length 0 and are refused, 1000 characters pass, 1001 do not.
  function faultOf(wanted: TaskActionKind): string {
    const { length } = reason.value.trim();
    const known = members.value.some(({ userId }) => userId === memberId.value);
    if (wanted === 'delegate') return known ? '' : DELEGATE_FAULT;
    return wanted === 'complete' || (length >= 1 && length <= 1000) ? '' : CANCEL_REASON_FAULT;
  }

  /** After a conflict: the same step can be confirmed again, unless something is in its way now. */
  async function takeUpChanges(): Promise<void> {
    const before = task.value;
    if (!before) return;
    const isCurrent = step.visit();
    try {
      const fresh = await readFor(before.id, kind.value);
      // A task that is closed by now gives undefined, and confirm() does nothing without a task.
      if (isCurrent()) task.value = fresh;
    } catch (error) {
      if (!isCurrent()) return;
      task.value = undefined;
      step.failure.value = describeOfficeTaskFailure(error);
    }
  }
}

function send({ expectedRevision, id, kind, ...command }: Identified<TaskCommand>) {
  const { reason, requestId, targetUserId } = command;
  const write = { expectedRevision, requestId };
  if (kind === 'cancel') return cancelOfficeTaskApi(id, { ...write, reason });
  if (kind === 'delegate') return delegateOfficeTaskApi(id, { ...write, targetUserId });
  return completeOfficeTaskApi(id, write);
}
