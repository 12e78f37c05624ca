import { computed, onBeforeUnmount, ref, shallowRef, watch } from 'vue';
import type { Ref } from 'vue';

import { describeMobileReadFailure, type MobileReadFailure } from '@/api/failures/mobile-failure';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import type { CrmRequestConfig } from '@/api/request';
import { useReadAgain } from '@/shell/read-again';

export type BlockRead<T> = ReturnType<typeof useBlockRead<T>>;

const MISSING = { error: '暂不可用', loading: '读取中…', ready: '' };

/**
 * Data that a part of a phone record screen reads by itself. A failure stays in its place and
 * leaves the rest of the screen alone; a reload keeps what is shown meanwhile.
 */
export function useBlockRead<T>(
  read: (config: CrmRequestConfig) => Promise<T>,
  describe: (error: unknown) => MobileReadFailure = describeMobileReadFailure,
) {
  const data = shallowRef<T>();
  const failure = shallowRef<MobileReadFailure>();
  const phase = ref<'error' | 'loading' | 'ready'>('loading');
  const retrying = ref(false);
  let reading: AbortController | undefined;
  onBeforeUnmount(() => reading?.abort());

  return {
    clear,
    data,
    failure,
    /** Stands elsewhere on the screen for a single value of it, until there is one. */
    missing: computed(() => MISSING[phase.value]),
    phase,
    reload: () => reload(),
    /** The same for what is seen again after a while: without a network it stays as it was. */
    renew: () => reload({ renewed: true }),
    retrying,
  };

  /** The data shown belongs to another record. */
  function clear(): void {
    reading?.abort();
    data.value = undefined;
    phase.value = 'loading';
  }

  async function reload({ renewed = false } = {}): Promise<void> {
    reading?.abort();
    reading = new AbortController();
    const { signal } = reading;
    if (!data.value) phase.value = 'loading';
    failure.value = undefined;
    retrying.value = false;
    try {
      const answer = await read({
        crmOnRetry: () => {
          retrying.value = !signal.aborted;
        },
        signal,
      });
      if (signal.aborted) return;
      data.value = answer;
      phase.value = 'ready';
    } catch (error) {
      if (signal.aborted) return;
      if (renewed && data.value && definiteFailureStatus(error) === undefined) return;
      data.value = undefined;
      failure.value = describe(error);
      phase.value = 'error';
    }
  }
}

/** The same, read anew for each record. */
export function useRecordBlock<T>(options: {
  read: (config: CrmRequestConfig) => Promise<T>;
  /** Of which record: a new value starts a new read. */
  record: () => string;
}) {
  const block = useBlockRead(options.read);
  const noteRead = useReadAgain(reload);
  watch(
    options.record,
    () => {
      block.clear();
      void reload();
    },
    { immediate: true },
  );
  return { ...block, reload: () => reload() };

  function reload({ renewed = false } = {}) {
    noteRead();
    return renewed ? block.renew() : block.reload();
  }
}

/** The same in a sheet, read anew whenever it opens. */
export function useSheetRead<T>(
  open: Readonly<Ref<boolean>>,
  read: (config: CrmRequestConfig) => Promise<T>,
) {
  const { clear, ...block } = useBlockRead(read);
  watch(
    open,
    (now) => {
      if (!now) return;
      clear();
      void block.reload();
    },
    { immediate: true },
  );
  return block;
}
