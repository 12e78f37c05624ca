import { computed, shallowRef } from 'vue';

import { failingWith } from '@/api/failures/failure-text';

import { KnownReason } from './use-page-work';
import type { PageWork } from './use-page-work';

export type RecordLook<T> = ReturnType<typeof useRecordLook<T>>;

/** Something of a record that a dialog only shows, such as its history; read when it opens. */
export function useRecordLook<T>(work: PageWork) {
  const shown = shallowRef<T>();

  return { clear, open: computed(() => shown.value !== undefined), renew, shown, start };

  function clear() {
    shown.value = undefined;
  }

  function start(read: () => Promise<T>): Promise<void> {
    return work.guarded(async () => {
      work.reset();
      await work.read(async (isCurrent) => {
        const [found, panelsThere] = await Promise.all([read(), work.panelsReady()]);
        if (panelsThere && isCurrent()) shown.value = found;
      });
    });
  }

  /** Reads it again while it stays open, or another page of it. */
  function renew(read: () => Promise<T>): Promise<boolean> {
    return work.read(async (isCurrent) => {
      const found = await read();
      if (isCurrent() && shown.value) shown.value = found;
    });
  }
}

/** For a read that fails with words of its own: `getTaskApi(id).catch(toldAs('任务未加载。'))` */
export const toldAs =
  (text: string) =>
  (error: unknown): never => {
    if (error instanceof KnownReason) throw error;
    throw new KnownReason(failingWith(text)(error), { cause: error });
  };
