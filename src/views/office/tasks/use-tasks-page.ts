/*
 * Joins the task list with the drawer, the form and the action dialog, of which one is open at a
 * time. What the user opens goes through instead(), which passes the drop guard, closes whatever
 * is open and then takes the step. The origin keeps the id of the drawer that a form, dialog or
 * subtask was opened from, so that closing leads back there. After a successful write settle()
 * closes everything, opens the task to go on with, if there is one, and loads the list. As
 * closeAll() empties the origin, it has to be read before and set after that call.
 */
import { computed, onDeactivated, ref, watch } from 'vue';

import { failingWith } from '@/api/failures/failure-text';
import { listOfficeTasksApi } from '@/api/office/office-tasks';
import type { OfficeTask, OfficeTaskPriority, OfficeTaskStatus } from '@/api/office/office-tasks';
import { message } from '@/components/controls';
import { createFocusReturn } from '@/components/desktop/focus-return';
import { hasOfficeMenuButton } from '@/framework/access/office-menu-policy';
import { useIdentityKey } from '@/framework/auth/identity-key';
import { onWindowReturn } from '@/framework/kept-page';
import { useUserStore } from '@/framework/stores';
import { bumpUiEpoch } from '@/records/page-bridge';
import { useDropGuard } from '@/records/desktop/use-drop-guard';
import { usePagedList } from '@/records/desktop/use-paged-list';
import { useRecordLink } from '@/records/desktop/use-record-link';
import { usePageTools } from '@/records/use-page-tools';

import { OFFICE_TASKS_PATH } from './task-rules';
import { useTaskAction } from './use-task-action';
import type { TaskActionKind } from './use-task-action';
import { useTaskDetail } from './use-task-detail';
import { useTaskForm } from './use-task-form';

const PAGE_SIZE = 20;

export type TasksPage = ReturnType<typeof useTasksPage>;

/** Everything on the desktop page of a user's own tasks; one thing at a time opens over the list. */
export function useTasksPage() {
  const user = useUserStore();
  const selfId = computed(() => String(user.userInfo?.userId ?? ''));
  const canWrite = computed(() => hasOfficeMenuButton(OFFICE_TASKS_PATH, 'CRM_OFFICE_TASK_WRITE'));
  const status = ref<'' | OfficeTaskStatus>('');
  const priority = ref<'' | OfficeTaskPriority>('');
  const listFailure = ref('');
  /** The task from whose drawer something else was opened: closing that leads back to it. */
  let origin = '';

  const list = usePagedList({
    async fetch(page) {
      const query = { priority: priority.value || undefined, status: status.value || undefined };
      // The list counts pages from 1 and the service from 0: page 3 here is requested as page 2
      // and holds rows 41 to 60. A filter left empty is sent as undefined.
      const answer = await listOfficeTasksApi({ ...query, page: page - 1, size: PAGE_SIZE });
      return { ...answer, page, size: PAGE_SIZE };
    },
    onFailure(error) {
      listFailure.value = failingWith('任务加载失败，请刷新重试')(error);
    },
  });
  const identity = useIdentityKey();
  // Shared by the form and the action dialog. The identity key is made of parts joined by colons,
  // and one empty part is enough for a fault: "a:b" passes, "a:" does not.
  const parts = {
    /** Why nothing can be written at all */
    identityFault: () =>
      identity.value.split(':').every(Boolean) ? '' : '登录身份不完整，请重新登录',
    onClosed: leaveClosed,
    selfId: () => selfId.value,
  };
  const detail = useTaskDetail();
  const form = useTaskForm({
    ...parts,
    onSaved(parentId, created) {
      if (created) showNew(created);
      // The origin is read before settle() empties it. A top-level task changed from its drawer
      // has no parent, so its own drawer opens again; after a new task from the list both are
      // empty and the list stays in view.
      return settle('任务已保存', parentId ?? origin);
    },
  });
  const action = useTaskAction({
    ...parts,
    // Without a parent no drawer opens afterwards, not even that of the task just dealt with.
    onDone: (kind, parentId) =>
      settle(
        kind === 'delegate' ? '任务已交接，可由接收人在“我的任务”处理' : '任务状态已更新',
        parentId,
      ),
  });

  const saving = computed(() => form.saving.value || action.saving.value);
  const open = computed(() => detail.openId.value !== '' || form.open.value || action.open.value);
  const { guarded, sectionsHoldInput } = useDropGuard({
    busy: () => saving.value,
    dirty: () => form.dirty.value,
    open: () => open.value,
    questions: {
      drop: ['放弃尚未保存的任务内容？'],
      leave: ['放弃尚未保存的任务内容并离开？'],
    },
    recordKeys: ['taskId'],
    reset: closeAll,
  });

  // One thing may have followed another: the focus goes back to where the first was opened.
  const opener = createFocusReturn();
  // Closing one thing and opening the next happens in the same tick, so the value seen here stays
  // true and the first place is kept.
  watch(open, (isOpen) => isOpen && opener.remember());
  // Waits for the DOM update, so the focus moves after the closed element has been dealt with.
  watch(open, (isOpen) => !isOpen && opener.restore(), { flush: 'post' });

  // Starts at page 1, since the page shown may not exist under the new filter. Two filters changed
  // in one tick cause a single load.
  watch([status, priority], () => void list.load(1));
  useRecordLink({
    key: 'taskId',
    open: computed(() => detail.openId.value !== ''),
    page: usePageTools(OFFICE_TASKS_PATH),
    show: (id) => instead(() => detail.show(id)),
  });
  void list.load(1);
  onDeactivated(closeAll);
  // The list is renewed on return only while nothing is open over it.
  onWindowReturn(
    () => void list.renew(),
    () => !open.value,
  );

  return {
    act: (task: OfficeTask, key: TaskActionKind | 'edit') =>
      write(() => (key === 'edit' ? form.edit(task.id) : action.start(task, key))),
    action,
    canWrite,
    close,
    closeAll,
    detail,
    dismiss,
    form,
    guarded,
    list,
    listFailure,
    open,
    priority,
    saving,
    sectionsHoldInput,
    selfId,
    show: (id: string) => instead(() => detail.show(id)),
    // The id of the open drawer is taken before it closes and becomes the origin, so closing the
    // subtask shows its parent again.
    showSubtask: (id: string) => from(detail.openId.value, () => detail.show(id)),
    startNew: () => write(form.startNew),
    startSubtask: (parentId: string) => write(() => form.startSubtask(parentId)),
    status,
  };

  /** A new task is open; a list of others makes room for it. */
  function showNew(ofPriority: OfficeTaskPriority) {
    // No status filter shows open tasks anyway, so only a chosen one is switched. A priority
    // filter is dropped when it differs from that of the new task; if it matches, it stays.
    if (status.value) status.value = 'OPEN';
    if (priority.value !== ofPriority) priority.value = '';
  }

  function instead(step: () => unknown): Promise<void> {
    return guarded(() => {
      closeAll();
      return step();
    });
  }

  function from(taskId: string, step: () => unknown): Promise<void> {
    return instead(() => {
      // Set after closeAll(), which would have emptied it.
      origin = taskId;
      return step();
    });
  }

  async function write(step: () => unknown): Promise<void> {
    // Does nothing for a user without the write permission. From the list no drawer is open, so
    // the origin becomes empty and closing leads back to the list.
    if (canWrite.value) await from(detail.openId.value, step);
  }

  /** By the user, not by a plan of the assistant: one that runs ends with it. */
  function close(): Promise<void> {
    bumpUiEpoch('manual_drawer_close');
    return dismiss();
  }

  function dismiss(): Promise<void> {
    const taskId = origin;
    return guarded(() => goBackTo(taskId));
  }

  function goBackTo(taskId: string) {
    closeAll();
    if (taskId) void detail.show(taskId);
  }

  function closeAll() {
    origin = '';
    // Has to be read before the clearing below discards the pending writes. One without an answer
    // may have taken effect, so the list is loaded again.
    const inDoubt = form.unconfirmed.value || action.unconfirmed.value;
    detail.clear();
    form.clear();
    action.clear();
    if (inDoubt) void list.load();
  }

  /** Whoever worked on a subtask, or changed the task in the drawer, goes on there. */
  async function settle(done: string, taskId?: null | string): Promise<void> {
    // Comes first, as it would close the drawer that is opened below.
    closeAll();
    void message.success(done);
    if (taskId) void detail.show(taskId);
    await list.load();
  }

  function leaveClosed() {
    goBackTo(origin);
    void message.warning('任务已进入终态或不可修改');
    void list.load();
  }
}
