/*
 * Keeps the follow-ups of one subject loaded and says how the read is going. Each read aborts the
 * one before it, and its signal then decides whether an answer, a retry notice or a failure may
 * still touch the shared state. Once the rows stand, an empty result leads to a second question,
 * whether others can see more; the list does not wait for that.
 */
import { onBeforeUnmount, ref, shallowRef, watch } from 'vue';

import { describeMobileReadFailure, type MobileReadFailure } from '@/api/failures/mobile-failure';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import {
  listFollowUpsApi,
  type FollowUpRecord,
  type FollowUpSubjectRef,
} from '@/api/sales/follow-up-operations';
import { useReadAgain } from '@/shell/read-again';

import { sortFollowUps } from '../sales/follow-up-labels';
import { useHiddenFollowUps } from './hidden-follow-ups';

/** The follow-ups of one record, newest first, read again whenever it is another record. */
export function useSubjectFollowUps(options: {
  onLoaded: (rows: FollowUpRecord[]) => void;
  subject: () => FollowUpSubjectRef;
}) {
  const rows = shallowRef<FollowUpRecord[]>([]);
  const { forget, hidden, look } = useHiddenFollowUps();
  const phase = ref<'error' | 'loading' | 'ready'>('loading');
  const failure = shallowRef<MobileReadFailure>();
  const retrying = ref(false);
  let reading: AbortController | undefined;
  const noteRead = useReadAgain((how) => reload({ quiet: true, ...how }));

  watch(
    () => Object.values(options.subject()).join(' '),
    () => reload(),
    { immediate: true },
  );
  onBeforeUnmount(() => reading?.abort());

  return { failure, hidden, phase, reload: () => reload(), retrying, rows };

  /** A quiet read leaves the rows in place meanwhile. */
  async function reload({ quiet = false, renewed = false } = {}): Promise<void> {
    noteRead();
    reading?.abort();
    reading = new AbortController();
    const { signal } = reading;
    const subject = options.subject();
    // Quiet only works over rows that stand: after an error, or during a first load, the page
    // shows that it is loading.
    if (!quiet || phase.value !== 'ready') {
      phase.value = 'loading';
      forget();
    }
    failure.value = undefined;
    retrying.value = false;
    try {
      const answer = await listFollowUpsApi(subject, {
        crmOnRetry: () => {
          retrying.value = !signal.aborted;
        },
        signal,
      });
      // An aborted read may still answer; its rows could belong to the previous subject.
      if (signal.aborted) return;
      rows.value = Array.isArray(answer) ? sortFollowUps(answer) : [];
      phase.value = 'ready';
      options.onLoaded(rows.value);
      void look(subject, rows.value, () => !signal.aborted);
    } catch (error) {
      if (signal.aborted) return;
      const stays = renewed && phase.value === 'ready';
      // A renewed read that fails without a definite status, such as a lost connection, keeps the
      // rows in view. A definite refusal clears them, as they may no longer be the user's to see.
      if (stays && definiteFailureStatus(error) === undefined) return;
      rows.value = [];
      failure.value = describeMobileReadFailure(error);
      phase.value = 'error';
    }
  }
}
