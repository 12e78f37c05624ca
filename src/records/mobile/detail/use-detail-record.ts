import { onBeforeUnmount, ref, shallowRef } from 'vue';

import { describeMobileReadFailure, type MobileReadFailure } from '@/api/failures/mobile-failure';
import { noteAnsweredWrite } from '@/api/failures/writes';
import type { CrmRequestConfig } from '@/api/request';
import type { MobileDetailStatus } from '@/components/mobile/detail';
import { createTurns } from '@/shared/late-answers';
import { useReadAgain } from '@/shell/read-again';

/** Reads the record of a phone detail panel, for its `MobileDetailShell`. */
export function useDetailRecord<T>(options: {
  /** False for the answer of another record, or of one that the user may not see. */
  accept: (record: T) => boolean;
  /** After every read that succeeded. */
  onLoaded: (record: T) => void;
  read: (config: CrmRequestConfig) => Promise<T>;
}) {
  const record = shallowRef<T>();
  const status = ref<MobileDetailStatus>('loading');
  const failure = shallowRef<MobileReadFailure>();
  const retrying = ref(false);
  const turns = createTurns();
  /** Browsers hold a read back while the same one is under way: a dead one must end first. */
  let reading: AbortController | undefined;
  onBeforeUnmount(() => {
    turns.end();
    reading?.abort();
  });

  const noteRead = useReadAgain(() => load({ quiet: true }));

  return { failure, load, record, retrying, show, status };

  /** Something to look at until the next read has its answer. */
  function show(known: T): void {
    record.value = known;
    status.value = 'ready';
  }

  /**
   * A quiet read leaves a shown record in place, unless the user may see it no longer. The answer
   * is the failure, if there is one that still counts.
   */
  async function load({ quiet = false } = {}): Promise<MobileReadFailure | undefined> {
    const isCurrent = turns.begin();
    noteRead();
    reading?.abort();
    reading = new AbortController();
    const { signal } = reading;
    const keeps = quiet && record.value !== undefined;
    if (!keeps) {
      status.value = 'loading';
      failure.value = undefined;
    }
    retrying.value = false;
    let answer: T;
    try {
      answer = await options.read({
        crmOnRetry: () => {
          if (isCurrent()) retrying.value = true;
        },
        signal,
      });
      if (!options.accept(answer)) throw Object.assign(new Error('Other record'), { status: 404 });
    } catch (error) {
      return isCurrent() ? fail(error, keeps) : undefined;
    }
    if (!isCurrent()) return undefined;
    retrying.value = false;
    show(answer);
    options.onLoaded(answer);
    return undefined;
  }

  function fail(error: unknown, keepsRecord: boolean): MobileReadFailure {
    const found = describeMobileReadFailure(error, { record: true });
    retrying.value = false;
    // What still lists it is outdated, as after a write.
    if (found.kind === 'unreadable') noteAnsweredWrite();
    if (!keepsRecord || found.kind === 'unreadable') {
      record.value = undefined;
      failure.value = found;
      status.value = found.kind === 'unreadable' ? 'unreadable' : 'error';
    }
    return found;
  }
}
