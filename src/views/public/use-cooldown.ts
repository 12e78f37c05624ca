/*
 * Counts seconds down once per second and calls onEnd when they run out; stopping early or leaving
 * the scope does not call it.
 */
import { computed, onScopeDispose, ref } from 'vue';

const SPOKEN_EVERY = 15;

/** Seconds that run down. `spoken` tells them to who listens, not each single one. */
export function useCooldown(onEnd: () => void) {
  const left = ref(0);
  const spokenAt = ref(0);
  let timer: ReturnType<typeof setInterval> | undefined;
  onScopeDispose(stop);

  return {
    left,
    spoken: computed(() => (spokenAt.value > 0 ? `${spokenAt.value} 秒后可重新提交` : '')),
    start,
    stop,
  };

  // start(40) speaks 40, 30 and 15, then falls silent at 0. Stopping first clears an earlier
  // interval, or two would count down together.
  function start(seconds: number) {
    stop();
    left.value = seconds;
    spokenAt.value = seconds;
    timer = setInterval(() => {
      left.value -= 1;
      if (left.value <= 0) {
        stop();
        onEnd();
      } else if (left.value % SPOKEN_EVERY === 0) spokenAt.value = left.value;
    }, 1000);
  }

  function stop() {
    clearInterval(timer);
    left.value = 0;
    spokenAt.value = 0;
  }
}
