/*
 * Holds the one form behind new tasks, new subtasks and changes to a task. For a change or a
 * subtask, the task it belongs to is read first, and its revision goes out with the save. A write
 * that succeeds and one that is found later by look-up both end in finish(), which informs the
 * page. Beside the form lies a base copy of its fields: it shows whether anything was typed, and
 * after a 409 it helps to join the typed text with a newer version.
 */
import { computed, reactive, ref, shallowRef } from 'vue';

import {
  createOfficeSubtaskApi,
  createOfficeTaskApi,
  getOfficeTaskApi,
  updateOfficeTaskApi,
} from '@/api/office/office-tasks';
import type { OfficeTask, OfficeTaskPayload, OfficeTaskPriority } from '@/api/office/office-tasks';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { keepTyped } from '@/records/writes/keep-typed';
import { usePendingWrite } from '@/records/writes/use-pending-write';
import type { Identified } from '@/records/writes/use-pending-write';
import { useStep } from '@/records/use-step';
import { sameContent } from '@/shared/same-content';

import {
  buildOfficeTaskPayload,
  canMaintainOfficeTask,
  describeOfficeTaskFailure,
  describeOfficeTaskWrite,
  emptyTaskForm,
  OFFICE_TASK_FIELD_LABELS,
  PARENT_CHANGED_TEXT,
  TASK_CLOSED_TEXT,
  taskFormFaults,
  taskFormOf,
} from './task-rules';
import { findWrittenTask } from './written-task';

/** A task that is changed, the new subtask of a parent, or else a new task */
interface TaskWrite {
  fields: OfficeTaskPayload;
  /** The id that another browser may send it under, too */
  givenId?: string;
  parent?: OfficeTask;
  task?: OfficeTask;
}

export type TaskForm = ReturnType<typeof useTaskForm>;

const PARENT_CLOSED_TEXT = '父任务已结束或不可操作，请刷新后重试';

/** The form of a new task, a new subtask or a task to change. */
export function useTaskForm(options: {
  identityFault: () => string;
  /** The task can no longer be changed. */
  onClosed: () => void;
  /** With the id of the task above the saved one, and the priority of a new one */
  onSaved: (parentId?: null | string, created?: OfficeTaskPriority) => unknown;
  selfId: () => string;
}) {
  const { onClosed, selfId } = options;
  const open = ref(false);
  const mode = ref<'create' | 'edit' | 'subtask'>('create');
  /** The one that is changed */
  const task = shallowRef<OfficeTask>();
  const parent = shallowRef<OfficeTask>();
  const form = reactive(emptyTaskForm());
  const base = shallowRef(emptyTaskForm());
  const checked = ref(false);
  /** What a newer version of the task has brought into the form */
  const notice = ref('');
  // Set by finish() while save() waits for the submit; this is how the stored task gets from the
  // callback into the return value.
  let saved: OfficeTask | undefined;
  let sent = { at: 0, requestId: '' };

  const reads = useStep({ describe: describeOfficeTaskFailure });
  const step = useStep({ describe: describeOfficeTaskWrite, failure: reads.failure });
  const write = usePendingWrite<TaskWrite, OfficeTask, OfficeTask | undefined>({
    describe: describeOfficeTaskWrite,
    info: notice,
    // A change is recognised by a higher revision with the same content, a new task by content and
    // time among the listed ones, under its parent if it has one.
    lookUp: ({ fields, parent: above, task: before }) =>
      findWrittenTask({ at: sent.at, before, fields, parentId: above?.id }),
    missingText: '已核对：没有保存。填写的内容仍在，可以再次提交。',
    onFound: finish,
    onRefused: (error) => (definiteFailureStatus(error) === 409 ? takeUpChanges() : undefined),
    onSaved: finish,
    progressOfReceipt: (found) => (found ? 'done' : 'absent'),
    send: deliver,
    step,
  });

  /** What the new words belong to, as far as they belong to anything yet */
  const target = computed(() => task.value ?? parent.value);
  // If the read of the task or parent failed, the form is open but stays unready, so save() does
  // nothing.
  const ready = computed(
    () => open.value && !reads.busy.value && (mode.value === 'create' || Boolean(target.value)),
  );
  // Spreading the reactive form reads its fields one by one, which makes this follow a change to
  // any of them.
  const dirty = computed(() => open.value && !sameContent({ ...form }, base.value));

  return {
    check: write.check,
    clear,
    dirty,
    edit,
    failure: reads.failure,
    faults: computed(() => (checked.value ? taskFormFaults(form) : {})),
    form,
    mode,
    notice,
    open,
    parent,
    ready,
    save,
    saving: step.busy,
    startNew,
    startSubtask,
    task,
    unconfirmed: write.unconfirmed,
  };

  function clear() {
    reads.stop();
    step.stop();
    write.discard();
    open.value = false;
    mode.value = 'create';
    task.value = undefined;
    parent.value = undefined;
    checked.value = false;
    fill(emptyTaskForm());
  }

  // Moves base and form together, so that content just loaded does not count as typed. The form
  // object itself has to stay the same, as its users hold on to it; hence the assignment into it.
  function fill(next: typeof form) {
    base.value = next;
    Object.assign(form, next);
  }

  // Counts on clear() having set the mode to create and emptied the fields; nothing has to be
  // read.
  function startNew() {
    open.value = true;
  }

  async function edit(id: string): Promise<void> {
    open.value = true;
    mode.value = 'edit';
    await reads.start(async (isCurrent) => {
      const found = await getOfficeTaskApi(id);
      if (!isCurrent()) return;
      if (!canMaintainOfficeTask(found, selfId())) return onClosed();
      task.value = found;
      fill(taskFormOf(found));
    });
  }

  async function startSubtask(parentId: string): Promise<void> {
    open.value = true;
    mode.value = 'subtask';
    await reads.start(async (isCurrent) => {
      const found = await getOfficeTaskApi(parentId);
      // Subtasks go one level deep: a task that has a parent cannot become one. The error leaves
      // the parent unset, which keeps the form from being saved.
      if (found.parentTaskId || !canMaintainOfficeTask(found, selfId())) {
        throw new Error(PARENT_CLOSED_TEXT);
      }
      if (isCurrent()) parent.value = found;
    });
  }

  /** The task that was made or changed, when it was saved. */
  async function save(givenId?: string): Promise<OfficeTask | undefined> {
    if (!ready.value || step.busy.value) return undefined;
    // From the first try on, faults are shown and follow the typing; before that, an untouched
    // form shows none.
    checked.value = true;
    reads.failure.value = options.identityFault();
    if (reads.failure.value || Object.keys(taskFormFaults(form)).length > 0) return undefined;
    // Otherwise a try that fails would return the task of an earlier save.
    saved = undefined;
    const fields = buildOfficeTaskPayload(form, task.value);
    await write.submit({ fields, givenId, parent: parent.value, task: task.value });
    return saved;
  }

  function finish(answer?: OfficeTask) {
    saved = answer;
    // Only a task without a parent hands its priority on, as the page may have to adjust its
    // filters for it.
    const created = mode.value === 'create' ? form.priority : undefined;
    // A new subtask has its parent here, a changed one names it in its own field, and a top-level
    // task has neither. The page clears this form during the call, so the values are taken
    // beforehand.
    return options.onSaved(parent.value?.id ?? task.value?.parentTaskId, created);
  }

  async function deliver({
    fields,
    givenId,
    parent: above,
    requestId,
    task: before,
  }: Identified<TaskWrite>) {
    // A repeat under the same request id keeps the time of the first sending, since that one may
    // have taken effect. Sent at 10:00 and again at 10:05, a task updated at 10:00 is still found.
    if (sent.requestId !== requestId) sent = { at: Date.now(), requestId };
    const body = { ...fields, requestId: givenId ?? requestId };
    if (before) {
      const update = { ...body, expectedRevision: before.revision };
      return updateOfficeTaskApi(before.id, update);
    }
    return above
      ? createOfficeSubtaskApi(above.id, { ...body, expectedParentRevision: above.revision })
      : createOfficeTaskApi(body);
  }

  /** After a conflict: the newer task lies below what was typed, which can be saved again. */
  async function takeUpChanges(): Promise<void> {
    const before = target.value;
    // A read that fails counts as no news: the form and its task stay as they are.
    const fresh = before && (await getOfficeTaskApi(before.id).catch(() => undefined));
    // Nothing is taken up if the form has been cleared or belongs to another task by now. An
    // unchanged revision means there is nothing newer to load.
    if (!fresh || target.value !== before || fresh.revision === before.revision) return;
    const closed = !canMaintainOfficeTask(fresh, selfId());
    if (mode.value === 'subtask') {
      notice.value = closed ? PARENT_CLOSED_TEXT : PARENT_CHANGED_TEXT;
      // The typed fields are left alone; what changes is the parent revision that the next save
      // sends.
      if (!closed) parent.value = fresh;
      return;
    }
    if (closed) {
      notice.value = TASK_CLOSED_TEXT;
      return;
    }
    const latest = taskFormOf(fresh);
    const { description, title } = OFFICE_TASK_FIELD_LABELS;
    const labels = { description, title };
    // Has to run before the base is replaced, or the user's changes could no longer be told from
    // those of the newer version. A title that began as A, reads B in the form and C in the latest
    // version was changed on both sides; with A still in the form, only the newer version changed
    // it.
    const contested = keepTyped({ base: base.value, form, labels, latest });
    base.value = latest;
    // Brings the new revision for the next save, which would otherwise send the outdated one
    // again.
    task.value = fresh;
    notice.value = `已载入最新任务，您填写的内容仍在，请核对后再保存。${contested}`;
  }
}
