/*
 * Drives useDelayedBusy with fake timers, so that its delays pass without real waiting.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { effectScope, ref } from 'vue';

import { useDelayedBusy } from './delayed-busy';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

test('shows only what lasts and ends at once', () => {
  const busy = ref(true);
  const shown = useDelayedBusy(busy);
  vi.advanceTimersByTime(200);
  busy.value = false;
  busy.value = true;
  // The first 200 ms no longer count: off and on again starts a new 300, so 299 are too few.
  vi.advanceTimersByTime(299);
  expect(shown.value).toBe(false);
  vi.advanceTimersByTime(1);
  expect(shown.value).toBe(true);
  busy.value = false;
  expect(shown.value).toBe(false);
});

test('a function counts when its answer tests as true, a ref only when it is true', () => {
  const jobs = ref<number | string>(0);
  const shown = useDelayedBusy(() => jobs.value, 0);
  expect(shown.value).toBe(false);
  jobs.value = 2;
  expect(shown.value).toBe(true);
  // The text 'true' would pass as a function's answer, but a ref must hold the boolean itself.
  expect(useDelayedBusy(ref('true'), 0).value).toBe(false);
});

test('the wait ends with its owner', () => {
  const scope = effectScope();
  scope.run(() => useDelayedBusy(() => true));
  scope.stop();
  // A timer that outlived the scope would still be counted here.
  expect(vi.getTimerCount()).toBe(0);
});
