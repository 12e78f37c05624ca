/*
 * Drives the press recogniser by hand-made pointer events under fake timers, calling its handlers
 * directly with no element in between. The last test goes through a rendered button instead, so
 * that the directive, its document listener and the placing of the tip work together.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-vue';
import { defineComponent, withDirectives, h } from 'vue';

import { createLongPress, longPressNameTip } from './long-press';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

function pointer(type: string, init: PointerEventInit = {}) {
  // Finger 1 at (50, 50) is the default, so a test names only what differs; `init` comes last to
  // win.
  return new PointerEvent(type, { pointerId: 1, clientX: 50, clientY: 50, ...init });
}

function watchPress() {
  const onLongPress = vi.fn();
  const press = createLongPress({ onLongPress });
  const click = () => press.click(new MouseEvent('click', { cancelable: true }));
  return { click, onLongPress, press };
}

test('a press of 500 ms fires once and swallows the click after it; a shorter one does nothing', () => {
  const { click, onLongPress, press } = watchPress();
  press.pointerdown(pointer('pointerdown'));
  // One millisecond short of the limit. The release clears the timer, so the 1000 ms that follow
  // bring nothing.
  vi.advanceTimersByTime(499);
  press.pointerup();
  vi.advanceTimersByTime(1000);
  expect(onLongPress).not.toHaveBeenCalled();
  expect(click()).toBe(false);

  press.pointerdown(pointer('pointerdown'));
  vi.advanceTimersByTime(500);
  press.pointerup();
  expect(onLongPress).toHaveBeenCalledOnce();
  expect(click()).toBe(true);
  // The swallowed click has used up the long press, so the second one passes.
  expect(click()).toBe(false);
});

test('without a click after the release, the next tap counts again after 400 ms', () => {
  const { click, press } = watchPress();
  press.pointerdown(pointer('pointerdown'));
  vi.advanceTimersByTime(500);
  press.pointerup();
  vi.advanceTimersByTime(400);
  expect(click()).toBe(false);
});

// The limit itself still counts as holding still: 10 px is not more than 10. Finger 2 moves 40 px,
// but its id is not the tracked one.
test.each([
  { name: 'moved 10 px', move: { clientX: 60 }, fires: true },
  { name: 'moved 11 px', move: { clientX: 61 }, fires: false },
  { name: 'another finger moved', move: { clientX: 90, pointerId: 2 }, fires: true },
])('$name during the press: fires $fires', ({ fires, move }) => {
  const { onLongPress, press } = watchPress();
  press.pointerdown(pointer('pointerdown'));
  press.pointermove(pointer('pointermove', move));
  vi.advanceTimersByTime(500);
  expect(onLongPress).toHaveBeenCalledTimes(fires ? 1 : 0);
});

test('the right mouse button starts no press', () => {
  const { press } = watchPress();
  press.pointerdown(pointer('pointerdown', { button: 2, pointerType: 'mouse' }));
  expect(press.pressing).toBe(false);
});

test('a long press on an icon button shows its name inside the screen for 1.8 s', async () => {
  const IconButton = defineComponent({
    setup: () => () =>
      withDirectives(
        h('button', {
          'aria-label': '更多记录操作',
          style: 'position: fixed; top: 0; right: 0; width: 44px; height: 44px',
        }),
        [[longPressNameTip]],
      ),
  });
  const screen = await render(IconButton);
  const button = screen.getByRole('button').element();
  const hold = () => {
    button.dispatchEvent(pointer('pointerdown'));
    vi.advanceTimersByTime(500);
    button.dispatchEvent(pointer('pointerup'));
  };

  hold();
  const tip = screen.getByRole('tooltip').element();
  expect(tip.textContent).toBe('更多记录操作');
  const box = tip.getBoundingClientRect();
  // Above the button there is no room, so the tip goes below it: 44 px of button and a gap of 8
  // make 52.
  expect(box.top).toBe(52);
  expect(Math.abs(window.innerWidth - 8 - box.right)).toBeLessThan(1);

  vi.advanceTimersByTime(1000);
  // This hold shows the name again 1500 ms after the first time. Unless the first timer were
  // cleared, the tip would go 300 ms later.
  hold();
  vi.advanceTimersByTime(1799);
  expect(tip).toBeVisible();
  vi.advanceTimersByTime(1);
  expect(tip).not.toBeVisible();
});
