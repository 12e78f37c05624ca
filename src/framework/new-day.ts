import { onScopeDispose } from 'vue';

import { shanghaiToday } from '@/shared/date-range';

const MINUTE = 60 * 1000;

/** What waits for the next day, with the one that it knows of */
const waiting = new Map<() => void, string>();
let clock: ReturnType<typeof setInterval> | undefined;

/** Does something once it is another day in Shanghai: what was due today is late by then. */
export function onNewDay(job: () => void): void {
  if (waiting.size === 0) {
    clock = setInterval(look, MINUTE);
    // A device that slept is looked at by its user before the clock goes on, and before others hear it.
    window.addEventListener('visibilitychange', look, true);
  }
  waiting.set(job, shanghaiToday());
  onScopeDispose(() => {
    waiting.delete(job);
    if (waiting.size > 0) return;
    clearInterval(clock);
    window.removeEventListener('visibilitychange', look, true);
  });
}

function look(): void {
  const today = shanghaiToday();
  for (const [job, day] of waiting) {
    if (day === today) continue;
    waiting.set(job, today);
    job();
  }
}
