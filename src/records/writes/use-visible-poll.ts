import { onDeactivated, onScopeDispose } from 'vue';

import { onReturn } from '@/framework/kept-page';

/**
 * Asks again every so often for as long as something is under way; not while nobody looks, nor
 * while the user's own step runs. It is armed anew after each answer and each step.
 */
export function useVisiblePoll(options: {
  ask: () => unknown;
  busy: () => boolean;
  underWay: () => boolean;
  wait: number;
}) {
  const { ask, busy, underWay, wait } = options;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let resting = false;
  onScopeDispose(rest);
  onDeactivated(rest);
  onReturn(() => {
    resting = false;
    arm();
  });

  return { arm };

  function arm(): void {
    clearTimeout(timer);
    if (!resting && underWay()) timer = setTimeout(fire, wait);
  }

  function fire(): void {
    if (document.hidden || busy()) arm();
    else ask();
  }

  function rest(): void {
    resting = true;
    clearTimeout(timer);
  }
}
