/*
 * Takes a page with `onWindowReturn` through two midnights in Shanghai and a night asleep on a
 * fake clock, counting how often it reads anew.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { render } from 'vitest-browser-vue';
import { defineComponent, nextTick, ref } from 'vue';

import { onWindowReturn } from './kept-page';

test('a page in view reads anew when a day begins in Shanghai, and once nothing is open', async () => {
  vi.useFakeTimers({ now: new Date('2026-12-31T23:50:00+08:00') });
  onTestFinished(() => void vi.useRealTimers());
  const open = ref(false);
  const read = vi.fn();
  const Page = defineComponent({
    setup() {
      onWindowReturn(read, () => !open.value);
      return () => null;
    },
  });
  await render(Page);
  const readsAfter = async (minutes: number) => {
    vi.advanceTimersByTime(minutes * 60 * 1000);
    // The watcher that runs the job is flushed in a microtask, not within the timer.
    await nextTick();
    return read.mock.calls.length;
  };

  expect(await readsAfter(9)).toBe(0);
  expect(await readsAfter(5)).toBe(1);
  open.value = true;
  // It is 00:04 on the second day: the read is due, but waits while something is open.
  expect(await readsAfter(24 * 60)).toBe(1);
  open.value = false;
  expect(await readsAfter(1)).toBe(2);
  expect(await readsAfter(60)).toBe(2);

  // A device that slept over night
  const visibility = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  document.dispatchEvent(new Event('visibilitychange'));
  // Moves the clock without running the minute interval, so only the visibility event can notice
  // the new day.
  vi.setSystemTime(Date.now() + 24 * 60 * 60 * 1000);
  visibility.mockRestore();
  document.dispatchEvent(new Event('visibilitychange'));
  expect(await readsAfter(0)).toBe(3);
  expect(await readsAfter(5)).toBe(3);
});
