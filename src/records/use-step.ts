import { onScopeDispose, ref } from 'vue';
import type { Ref } from 'vue';

import { takeOver } from '@/api/client/failure-marks';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { createTurns } from '@/shared/late-answers';
import type { Turns } from '@/shared/late-answers';

export type Step = ReturnType<typeof useStep>;

/**
 * One read or write at a time: whether it runs, what went wrong with it, and whether its answer
 * still counts. Steps that share `turns` end together.
 */
export function useStep(options: {
  /** Words the failure. */
  describe: (error: unknown) => string;
  failure?: Ref<string>;
  turns?: Turns;
}) {
  const { describe, failure = ref(''), turns = createTurns() } = options;
  const busy = ref(false);
  onScopeDispose(turns.end);

  return { busy, failure, renew, run, start, stop, turns, visit: turns.current };

  /** True when it was done in time. What it throws is told, unless `onFailure` does more. */
  async function run(
    job: (isCurrent: () => boolean) => Promise<unknown>,
    onFailure: (error: unknown) => unknown = tell,
    isCurrent = turns.current(),
  ): Promise<boolean> {
    busy.value = true;
    failure.value = '';
    try {
      await job(isCurrent);
      return isCurrent();
    } catch (error) {
      takeOver(error);
      if (isCurrent()) await onFailure(error);
      return false;
    } finally {
      if (isCurrent()) busy.value = false;
    }
  }

  /** The same, and what ran before no longer counts. */
  function start(...[job, onFailure]: Parameters<typeof run>): Promise<boolean> {
    return run(job, onFailure, turns.begin());
  }

  /** The same for what is seen again after a while: without a network it stays as it was. */
  function renew(
    job: (isCurrent: () => boolean) => Promise<unknown>,
    onFailure: (error: unknown) => unknown = tell,
  ): Promise<boolean> {
    const stood = !busy.value && !failure.value;
    return start(job, (error) => {
      if (!stood || definiteFailureStatus(error) !== undefined) return onFailure(error);
    });
  }

  function stop() {
    turns.end();
    busy.value = false;
    failure.value = '';
  }

  function tell(error: unknown) {
    failure.value = describe(error);
  }
}
