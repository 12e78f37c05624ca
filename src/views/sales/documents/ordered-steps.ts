import { onScopeDispose, ref } from 'vue';

import { safeServerMessage } from '@/api/failures/request-error';
import { createTurns } from '@/shared/late-answers';
import { tellFailedWrite } from '@/records/writes/open-outcome';

/**
 * The steps of one dialog, of which some may run at once. One number orders all answers: only the
 * last step's counts. Each kind of step ends its own flag, also when its answer no longer counts.
 */
export function useOrderedSteps() {
  const answers = createTurns();
  const failure = ref('');
  const success = ref('');
  const kinds: { stop: () => void }[] = [];
  onScopeDispose(answers.end);

  return { answers, failure, kind, stop, success };

  function kind() {
    const runs = createTurns();
    const busy = ref(false);
    kinds.push({
      stop() {
        runs.end();
        busy.value = false;
      },
    });
    return {
      busy,
      run,
      /** For a write that the service knows by its request id */
      step: { busy, failure, run: attempt },
    };

    /** Tells what it throws in the service's words, else in the given ones. */
    async function run(
      fallback: string,
      job: (isCurrent: () => boolean) => Promise<void>,
      /** Of a write: reads again what it may have changed. */
      reread?: () => Promise<unknown>,
    ): Promise<boolean> {
      const tell = async (error: unknown, isLast: () => boolean) => {
        const words = safeServerMessage(error, fallback);
        const text = reread ? await tellFailedWrite(error, words, reread) : words;
        // Closed, or begun anew, meanwhile.
        if (isLast()) failure.value = text;
      };
      return attempt(job, tell);
    }

    /** True when it was done in time. */
    async function attempt(
      job: (isCurrent: () => boolean) => Promise<unknown>,
      onFailure: (error: unknown, isLast: () => boolean) => unknown = () => undefined,
    ): Promise<boolean> {
      const isCurrent = answers.begin();
      const isLast = runs.begin();
      busy.value = true;
      failure.value = '';
      try {
        await job(isCurrent);
        return isCurrent();
      } catch (error) {
        if (isCurrent()) await onFailure(error, isLast);
        return false;
      } finally {
        if (isLast()) busy.value = false;
      }
    }
  }

  function stop() {
    answers.end();
    failure.value = '';
    success.value = '';
    for (const { stop: end } of kinds) end();
  }
}
