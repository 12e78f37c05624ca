/*
 * Follows a plaintext from the question to its end: shown, counted down, and taken away by time,
 * user, cover, background or unmount. Fake timers move both the ticks and the clock. A question
 * and its answer are separate steps, so that a test can put an event between them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-vue';
import { defineComponent, h, nextTick, ref } from 'vue';

import { MobileSlotCover } from '@/components/mobile/detail';

import { PLAINTEXT_BACKGROUND_NOTICE, usePlaintextReveal, type PlaintextReveal } from '.';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

function setVisibility(state: DocumentVisibilityState) {
  // The property is read-only, so its getter is replaced. That comes before the event, because the
  // listener reads the state when it hears it.
  vi.spyOn(document, 'visibilityState', 'get').mockReturnValue(state);
  document.dispatchEvent(new Event('visibilitychange'));
}

/** A contact page that something may cover. */
async function openContact() {
  const covered = ref(false);
  const onHidden = vi.fn();
  let reveal: PlaintextReveal<string> | undefined;
  const Contact = defineComponent({
    name: 'ContactPage',
    setup() {
      reveal = usePlaintextReveal<string>({ onHidden });
      const { current } = reveal;
      return () => h('p', current.value ?? '138****6027');
    },
  });
  const screen = await render({
    name: 'Host',
    setup: () => () => h(MobileSlotCover, { covered: covered.value }, () => h(Contact)),
  });
  // The compiler does not see that setup has filled the variable during render, hence the cast.
  const state = reveal as unknown as PlaintextReveal<string>;
  // Asking takes the generation now; the returned function is the answer. `ask()()` answers at
  // once.
  const ask = () => {
    const generation = state.begin();
    return () => state.show('13812346027', '手机明文已显示，30 秒后隐藏', generation);
  };
  return { ask, covered, onHidden, reveal: state, screen };
}

test('a plaintext stays 30 seconds, tells of the last ten once, and goes', async () => {
  const { ask, onHidden, reveal } = await openContact();
  expect(ask()()).toBe(true);
  expect([reveal.current.value, reveal.remaining.value]).toEqual(['13812346027', 30]);
  // After 20 ticks 10 seconds remain, the first value that is announced. Nine ticks later the text
  // still says 10, so screen readers are not told each second.
  vi.advanceTimersByTime(20_000);
  expect(reveal.announcement.value).toBe('明文将在 10 秒后隐藏');
  vi.advanceTimersByTime(9000);
  expect(reveal.announcement.value).toBe('明文将在 10 秒后隐藏');
  vi.advanceTimersByTime(1000);
  expect([reveal.current.value, reveal.announcement.value]).toEqual([null, '已隐藏明文']);
  expect(onHidden).toHaveBeenCalledExactlyOnceWith('expired', '13812346027');
});

test('timers that the device holds back do not lengthen the time', async () => {
  const { ask, reveal } = await openContact();
  ask()();
  // The clock jumps 12 seconds without a tick. Counting ticks alone would leave 29 at the next
  // one; the deadline allows 18 at most.
  vi.setSystemTime(Date.now() + 12_000);
  vi.advanceTimersToNextTimer();
  expect(reveal.remaining.value).toBeLessThanOrEqual(18);
});

test.each([
  {
    name: 'the application going to the background',
    // Nothing is shown yet, so going away gives no notice by itself. The question has generation 1
    // and the hide makes it 2; the late answer sees that and gives the notice.
    look: () => {
      setVisibility('hidden');
      setVisibility('visible');
    },
    notice: PLAINTEXT_BACKGROUND_NOTICE,
  },
  {
    name: 'the user hiding it',
    look: (reveal: PlaintextReveal<string>) => reveal.hide('manual'),
    notice: '',
  },
  {
    name: 'a newer reveal',
    look: (reveal: PlaintextReveal<string>) => reveal.begin(),
    notice: '',
  },
])('an answer loses against $name while it was on its way', async ({ look, notice }) => {
  const { ask, reveal } = await openContact();
  const answer = ask();
  look(reveal);
  expect(answer()).toBe(false);
  expect([reveal.current.value, reveal.backgroundNotice.value]).toEqual([null, notice]);
  // Only the old answer is lost: a new question works and clears the notice.
  expect(ask()()).toBe(true);
  expect(reveal.backgroundNotice.value).toBe('');
});

test('a covered, left or hidden page takes the plaintext away at once', async () => {
  const { ask, covered, onHidden, reveal, screen } = await openContact();
  ask()();
  await nextTick();
  expect(page.getByText('13812346027').elements()).toHaveLength(1);
  covered.value = true;
  await nextTick();
  expect(reveal.current.value).toBeNull();
  // Even a fresh question is refused while the page is covered.
  expect(ask()()).toBe(false);

  covered.value = false;
  await nextTick();
  ask()();
  setVisibility('hidden');
  expect(reveal.backgroundNotice.value).toBe(PLAINTEXT_BACKGROUND_NOTICE);

  setVisibility('visible');
  ask()();
  // Asked while the first value is still in sight, so the unmount has a value to hide and an
  // answer to turn away.
  const late = ask();
  screen.unmount();
  expect(late()).toBe(false);
  expect(reveal.current.value).toBeNull();
  // One call for each value taken away; the refused answers add none.
  expect(onHidden.mock.calls.map(([reason]) => reason)).toEqual(['leave', 'background', 'leave']);
});
