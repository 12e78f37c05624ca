/*
 * Loads one task for the drawer and then, unless it is a subtask itself, the first page of its
 * subtasks. The two loads are separate steps with their own busy state and failure, so a failing
 * subtask list leaves the task readable. A subtask answer also replaces the task by the parent it
 * carries.
 */
import { ref, shallowRef } from 'vue';

import { failingWith } from '@/api/failures/failure-text';
import { getOfficeTaskApi, listOfficeSubtasksApi } from '@/api/office/office-tasks';
import type { OfficeSubtaskPage, OfficeTask } from '@/api/office/office-tasks';
import { useStep } from '@/records/use-step';

import { describeOfficeTaskFailure } from './task-rules';

/** The task that is open in the drawer, with its subtasks page by page. */
export function useTaskDetail() {
  const openId = ref('');
  const task = shallowRef<OfficeTask>();
  const subtasks = shallowRef<OfficeSubtaskPage>();
  const reads = useStep({ describe: describeOfficeTaskFailure });
  const subtaskReads = useStep({ describe: failingWith('子任务加载失败，请刷新后操作') });

  return {
    clear,
    failure: reads.failure,
    loading: reads.busy,
    loadSubtasks,
    openId,
    show,
    subtaskFailure: subtaskReads.failure,
    subtasks,
    subtasksLoading: subtaskReads.busy,
    task,
  };

  function clear() {
    reads.stop();
    subtaskReads.stop();
    openId.value = '';
    task.value = undefined;
    subtasks.value = undefined;
  }

  function show(id: string): Promise<boolean> {
    // Set before the read: the page takes a filled id as an open drawer, and loadSubtasks() reads
    // it to know its task.
    openId.value = id;
    return reads.start(async (isCurrent) => {
      const found = await getOfficeTaskApi(id);
      if (!isCurrent()) return;
      task.value = found;
      // Not awaited, so show() settles as soon as the task itself is there.
      if (!found.parentTaskId) void loadSubtasks(0);
    });
  }

  /** The page that is shown, unless told otherwise; the task comes with it as it is now. */
  function loadSubtasks(page = subtasks.value?.page ?? 0): Promise<boolean> {
    const id = openId.value;
    return subtaskReads.start(
      async (isCurrent) => {
        const answer = await listOfficeSubtasksApi(id, { page, size: 10 });
        if (!isCurrent()) return;
        subtasks.value = answer;
        task.value = answer.parent;
      },
      (error) => {
        // Without the old page, a retry that names none starts at page 0 again.
        subtasks.value = undefined;
        subtaskReads.failure.value = failingWith('子任务加载失败，请刷新后操作')(error);
      },
    );
  }
}
