import { onScopeDispose, ref, shallowRef } from 'vue';

import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { message } from '@/components/controls';
import { createTurns } from '@/shared/late-answers';
import { MOBILE_COPY } from '@/shared/mobile-copy';

import { describeActionFailure, isOffline } from './action-feedback';

/**
 * An action on a record that a sheet asks about first: `open` shows the question, `run` sends it once,
 * and `alert` tells beside the record what is left in doubt, also by a service that failed: a look at
 * the record finds out.
 */
export function useAskedAction(options: {
  /** After a refusal; the record may no longer be as it is shown. */
  onRefused: (error: unknown, refusal: { reread: boolean }) => void;
}) {
  const open = ref(false);
  const busy = ref(false);
  const alert = shallowRef<{ message: string; traceId?: string }>();
  const turns = createTurns();
  onScopeDispose(turns.end);

  return { alert, busy, open, run };

  async function run<Answer>(send: () => Promise<Answer>, onDone: (answer: Answer) => void) {
    if (busy.value) return;
    if (isOffline()) {
      void message.error(MOBILE_COPY.networkUnreachable);
      return;
    }
    const isCurrent = turns.begin();
    busy.value = true;
    alert.value = undefined;
    try {
      const answer = await send();
      if (isCurrent()) onDone(answer);
    } catch (error) {
      report(error, isCurrent());
    } finally {
      busy.value = false;
      open.value = false;
    }
  }

  function report(error: unknown, stays: boolean) {
    const feedback = describeActionFailure(error, { versioned: true });
    if (!stays) {
      // The record was left meanwhile.
      if (feedback.mode !== 'none') void message.error(feedback.message, 8);
      return;
    }
    if (feedback.mode === 'alert') alert.value = feedback;
    if (feedback.mode === 'toast') void message.error(feedback.message, 8);
    // It may be somebody else's by now.
    const lost = [403, 404].includes(definiteFailureStatus(error) ?? 0);
    options.onRefused(error, { reread: feedback.mode === 'toast' && (feedback.reread || lost) });
  }
}
