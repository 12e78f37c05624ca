import { onScopeDispose } from 'vue';

import { shanghaiToday } from '@/shared/date-range';

const MINUTE = 60 * 1000;

/** Does something once it is another day in Shanghai: what was due today is late by then. */
export function onNewDay(job: () => void): void {
  let day = shanghaiToday();
  const clock = setInterval(() => {
    const today = shanghaiToday();
    if (today === day) return;
    day = today;
    job();
  }, MINUTE);
  onScopeDispose(() => clearInterval(clock));
}
