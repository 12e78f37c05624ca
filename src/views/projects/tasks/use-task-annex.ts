import { computed } from 'vue';

import { getProjectTaskApi } from '@/api/projects/project-tasks';
import type { ProjectTaskRow } from '@/api/projects/project-tasks';
import { TOOK_EFFECT } from '@/records/desktop/use-page-work';
import type { PageWork, Reread } from '@/records/desktop/use-page-work';
import { toldAs, useRecordLook } from '@/records/desktop/use-record-look';

interface Annex<T> {
  items: readonly T[];
  row: ProjectTaskRow;
}

type Shows<T> = (before: readonly T[], after: readonly T[]) => boolean;

/** What stands beside a task, its comments or its files; each is added or removed at once. */
export function useTaskAnnex<T>(options: {
  read: (taskId: string) => Promise<T[]>;
  work: PageWork;
}) {
  const { read, work } = options;
  const look = useRecordLook<Annex<T>>(work);
  const { open, shown } = look;
  /** Whether the last write shows among the items; without a request id nothing else can tell. */
  let shows: Shows<T> = () => false;

  return {
    clear: look.clear,
    items: computed(() => shown.value?.items ?? []),
    open,
    renew,
    reread,
    row: computed(() => shown.value?.row),
    start: (taskId: string) => look.start(() => readAll(taskId)),
    write,
  };

  async function readAll(taskId: string): Promise<Annex<T>> {
    const [row, items] = await Promise.all([getProjectTaskApi(taskId), read(taskId)]).catch(
      toldAs('详细资料未加载，请刷新重试。'),
    );
    return { items, row };
  }

  async function renew(): Promise<void> {
    const taskId = shown.value?.row.task.id;
    if (taskId) await look.renew(() => readAll(taskId));
  }

  /** True once it is done; the items are read again by then. */
  async function write(
    send: (row: ProjectTaskRow) => Promise<unknown>,
    told: { done: string; shows: Shows<T> },
  ): Promise<boolean> {
    const row = shown.value?.row;
    if (!row) return false;
    shows = told.shows;
    if (!(await work.write(() => send(row)))) return false;
    work.tell(told.done);
    await renew();
    return true;
  }

  async function reread(): ReturnType<Reread> {
    const before = shown.value;
    if (!before) return undefined;
    const fresh = await readAll(before.row.task.id);
    if (shown.value !== before) return undefined;
    shown.value = fresh;
    if (work.blocked.value) return shows(before.items, fresh.items) ? TOOK_EFFECT : undefined;
    return fresh.row.projectVersion === before.row.projectVersion ? undefined : '';
  }
}
