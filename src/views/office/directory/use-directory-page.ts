import { computed, ref, shallowRef } from 'vue';

import { failingWith } from '@/api/failures/failure-text';
import { listDirectoryStaffsApi } from '@/api/hr/work-contacts';
import { followColleagueApi, getOfficeDirectoryApi } from '@/api/office/office-content';
import { definiteFailureStatus, describeWriteFailure } from '@/api/failures/write-outcome';
import { navigationSnapshot } from '@/framework/access/navigation-grant';
import { onReturn, useLastingPage } from '@/framework/kept-page';
import { useHeldList } from '@/records/desktop/use-held-list';
import { usePageWork } from '@/records/desktop/use-page-work';
import type { PagePart } from '@/records/desktop/use-page-work';
import { useRecordLook } from '@/records/desktop/use-record-look';
import { useStep } from '@/records/use-step';

import {
  directoryEntries,
  emptyDirectoryQuery,
  matchDirectoryEntry,
  orderOfNames,
} from './directory-entries';
import type { DirectoryEntry } from './directory-entries';

const DROP_QUESTION: [string] = ['资料尚未保存，确定放弃修改？'];
const describeDirectory = failingWith(
  '用户中心目录未加载完整，请刷新；仅展示有效且有权的员工资料。',
);
const describeOpenFollow = failingWith('常用设置未确认，请刷新核对。');

export type DirectoryPage = ReturnType<typeof useDirectoryPage>;

/** Everybody who works here, the user's favourites among them, and how to reach them. */
export function useDirectoryPage(loadPanels: () => Promise<unknown>) {
  const entries = shallowRef<readonly DirectoryEntry[]>([]);
  const failed = ref(false);
  const mayFollow = computed(() =>
    navigationSnapshot.value?.buttons.includes('CRM_DIRECTORY_FOLLOW'),
  );

  const work = usePageWork({
    describeWrite: describeFollow,
    list: () => ({ load, loading: reads.busy }),
    loadPanels,
    parts: (): PagePart[] => [look],
    questions: { drop: DROP_QUESTION, leave: DROP_QUESTION },
  });
  const look = useRecordLook<DirectoryEntry>(work);
  const reads = useStep({ describe: describeDirectory, failure: work.failure });
  const held = useHeldList({
    emptyFilters: emptyDirectoryQuery,
    live: true,
    matches: (entry, query) => matchDirectoryEntry(entry, query, query.keyword),
    records: () => entries.value,
  });
  useLastingPage();
  onReturn(() => void reads.renew(read));
  void load();
  orderOfNames();

  return {
    act,
    entries,
    list: {
      ...held,
      failed,
      loading: reads.busy,
      refresh: () => work.guarded(load),
    },
    look,
    mayFollow,
    work,
  };

  async function load(): Promise<boolean> {
    const stands = await reads.start(read, (error) => {
      entries.value = [];
      failed.value = true;
      work.report(describeDirectory(error));
    });
    if (stands) held.turnTo(1);
    return stands;
  }

  async function read(isCurrent: () => boolean): Promise<void> {
    const [{ members }, staff] = await Promise.all([
      getOfficeDirectoryApi(),
      listDirectoryStaffsApi(),
    ]);
    if (!isCurrent()) return;
    entries.value = directoryEntries(members, staff);
    failed.value = false;
    work.blocked.value = false;
  }

  function act(entry: DirectoryEntry, key: string): Promise<void> {
    return key === 'follow' ? follow(entry) : look.start(() => Promise.resolve(entry));
  }

  async function follow({ followed, userId }: DirectoryEntry): Promise<void> {
    if (!userId || !mayFollow.value) return;
    await work.complete(
      () => followColleagueApi(userId, !followed),
      followed ? '已取消常用。' : '已设为常用。',
    );
  }
}

function describeFollow(error: unknown): string {
  return definiteFailureStatus(error) === undefined
    ? describeOpenFollow(error)
    : describeWriteFailure(error, '常用设置未保存。');
}
