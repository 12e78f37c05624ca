import { onBeforeUnmount, ref, shallowRef, watch } from 'vue';

import { describeMobileReadFailure, type MobileReadFailure } from '@/api/mobile-failure';
import { CRM_TAKEOVER_CONFIG, type CrmRequestConfig } from '@/api/request';

/**
 * A part of a phone record screen that reads its own data, anew for each record. A failure stays
 * in its place and leaves the rest of the screen alone; a reload keeps what is shown meanwhile.
 */
export function useRecordBlock<T>(options: {
  read: (config: CrmRequestConfig) => Promise<T>;
  /** Of which record: a new value starts a new read. */
  record: () => string;
}) {
  const data = shallowRef<T>();
  const failure = shallowRef<MobileReadFailure>();
  const phase = ref<'error' | 'loading' | 'ready'>('loading');
  const retrying = ref(false);
  let reading: AbortController | undefined;

  watch(options.record, start, { immediate: true });
  onBeforeUnmount(() => reading?.abort());

  return { data, failure, phase, reload, retrying };

  function start(): Promise<void> {
    data.value = undefined;
    return reload();
  }

  async function reload(): Promise<void> {
    reading?.abort();
    reading = new AbortController();
    const { signal } = reading;
    if (!data.value) phase.value = 'loading';
    failure.value = undefined;
    retrying.value = false;
    try {
      const answer = await options.read({
        ...CRM_TAKEOVER_CONFIG,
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
      data.value = undefined;
      failure.value = describeMobileReadFailure(error);
      phase.value = 'error';
    }
  }
}
