/*
 * Keeps a progress line for the running agent and a second line computed from its present state. A
 * start or a new visit resets the clock, each minute writes a new line, and fresh events may
 * replace it sooner.
 */
import { computed, onScopeDispose, ref, watch } from 'vue';

import { immediateStatusLine, minuteProgressLine, serverProgressLine } from './progress-lines';
import type { CommanderWork } from './use-commander-session';
import type { Instruction } from './use-instruction';

const COMMANDER_PROGRESS_TICK_MS = 60_000;

/** How far a run is, said anew with every minute and whenever the agent says so itself. */
export function useProgress(work: CommanderWork, instruction: Instruction) {
  const { answering, events, running, session } = work;
  const run = () => ({ events: events.value, session: session.value });
  const minute = ref('');
  let timer: ReturnType<typeof setInterval> | undefined;

  watch([running, work.visit], start, { immediate: true });
  watch(events, (log) => {
    // An empty line from the log does not wipe out the one on show.
    if (running.value) minute.value = serverProgressLine(log, 1) || minute.value;
  });
  onScopeDispose(() => clearInterval(timer));

  return {
    minute,
    now: computed(() =>
      immediateStatusLine(run(), {
        baseline: instruction.baseline.value,
        echoPending: instruction.echo.value !== '',
        gateBusy: answering.value,
      }),
    ),
  };

  function start() {
    // The old timer goes first, or a new visit during a run would leave two of them writing.
    clearInterval(timer);
    minute.value = '';
    if (!running.value) return;
    minute.value = serverProgressLine(events.value, 1);
    let minutes = 0;
    timer = setInterval(() => {
      minutes += 1;
      minute.value = minuteProgressLine(run(), minutes);
    }, COMMANDER_PROGRESS_TICK_MS);
  }
}
