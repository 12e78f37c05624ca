/*
 * Pages through the user's task reminders in the current project and sends the answers to them.
 * The page number is set before the look runs its read, which takes the project and the page as
 * they are at that moment. An answer is noted before it is written, so that a reread can tell from
 * the fresh list whether an unconfirmed write arrived.
 */
import { ref, shallowRef } from 'vue';

import { answerTaskReminderApi, listProjectRemindersApi } from '@/api/projects/project-tasks';
import type { ProjectTaskReminder } from '@/api/projects/project-tasks';
import type { Page } from '@/api/projects/projects';
import { DIALOG_PAGE_SIZE } from '@/records/desktop/dialog-pages';
import { TOOK_EFFECT } from '@/records/desktop/use-page-work';
import type { PageWork, Reread } from '@/records/desktop/use-page-work';
import { toldAs, useRecordLook } from '@/records/desktop/use-record-look';

/** The user's own tasks in the project that fall due */
export function useProjectReminders(options: { projectId: () => string; work: PageWork }) {
  const { projectId, work } = options;
  const look = useRecordLook<Page<ProjectTaskReminder>>(work);
  const page = ref(1);
  const answered = shallowRef<ProjectTaskReminder>();

  return {
    answer,
    clear: look.clear,
    found: look.shown,
    open: look.open,
    page,
    reread,
    start,
    turnTo,
  };

  function start(): Promise<void> {
    page.value = 1;
    return look.start(read);
  }

  function turnTo(next: number): Promise<unknown> {
    page.value = next;
    return look.renew(read);
  }

  function read(): Promise<Page<ProjectTaskReminder>> {
    const query = { page: page.value, size: DIALOG_PAGE_SIZE };
    return listProjectRemindersApi(projectId(), query).catch(toldAs('提醒未加载，请刷新。'));
  }

  /** Read for good, or to come back in an hour */
  async function answer(reminder: ProjectTaskReminder, acknowledged: boolean): Promise<void> {
    // Noted ahead of the write, because reread needs to know the task even when the write brings
    // no clear result.
    answered.value = reminder;
    const saved = await work.write(() => answerTaskReminderApi(reminder.record, acknowledged));
    if (!saved) return;
    work.tell(acknowledged ? '已标为已读。' : '一小时后再次提醒。');
    await look.renew(read);
  }

  async function reread(): ReturnType<Reread> {
    // The task id is compared, not the object, since the list just read holds new objects.
    const taskId = answered.value?.record.task.id;
    const found = await read();
    look.shown.value = found;
    const waits = found.items.some(({ record }) => record.task.id === taskId);
    // While the work is blocked, an answered reminder that is gone from the page means the answer
    // took effect. One that is still listed gives undefined, which leaves the question open.
    if (work.blocked.value) return waits ? undefined : TOOK_EFFECT;
    return '';
  }
}
