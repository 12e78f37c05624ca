import { onScopeDispose, reactive } from 'vue';

import { createTurns } from '@/shared/late-answers';

import type { Workbench } from './use-workbench';

/** Pictures that the page holds as addresses of its own; they end with what they are shown for. */
export function usePictures(workbench: Pick<Workbench, 'join'>) {
  const urls = reactive(new Map<string, string>());
  const visits = createTurns();
  workbench.join({ clear });
  onScopeDispose(clear);

  return { clear, drop, fetch, show, urls };

  function show(key: string, picture: Blob): void {
    drop(key);
    urls.set(key, URL.createObjectURL(picture));
  }

  /** What cannot be had is not shown, and nothing is said about it. */
  async function fetch(key: string, read: () => Promise<ArrayBuffer>, type: string): Promise<void> {
    const isCurrent = visits.current();
    const bytes = await read().catch(() => undefined);
    if (bytes?.byteLength && isCurrent()) show(key, new Blob([bytes], { type }));
  }

  function drop(key: string): void {
    const url = urls.get(key);
    if (url) URL.revokeObjectURL(url);
    urls.delete(key);
  }

  function clear(): void {
    visits.end();
    [...urls.keys()].forEach(drop);
  }
}
