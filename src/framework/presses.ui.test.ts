/*
 * Checks `guardPresses` with dated synthetic taps and with real mouse clicks: presses meant for an
 * earlier state are dropped, deliberate ones get through.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-vue';
import { page } from 'vitest/browser';
import { defineComponent, h, ref } from 'vue';

import { guardPresses } from './presses';

const button = (name: string) => page.getByRole('button', { name });
/**
 * Both buttons of the form share this fixed box, so a tap at 100, 40 hits whichever is shown.
 */
const place = { height: '48px', left: '20px', position: 'fixed', top: '20px', width: '200px' };

let release: () => void;
beforeEach(() => {
  release = guardPresses();
});
// The arrow reads `release` when the test ends; it is not yet set when this hook is registered.
afterEach(() => release());

/** What a finger does to whatever is under it. */
function tap({ at = performance.now(), x = 100 } = {}) {
  const place = { bubbles: true, cancelable: true, clientX: x, clientY: 40, detail: 1 };
  const click = new PointerEvent('click', { ...place, pointerType: 'touch' });
  // An event's own time is read-only; shadowing it lets a tap be dated freely.
  Object.defineProperty(click, 'timeStamp', { value: at });
  document.elementFromPoint(x, 40)?.dispatchEvent(click);
}

/** A form whose save button gives way to that of the next screen, in the same place. */
async function openForm() {
  const save = vi.fn();
  const next = vi.fn();
  const saved = ref(false);
  const Page = defineComponent(
    () => () =>
      saved.value
        ? h('button', { key: 'next', onClick: next, style: place }, '写跟进')
        : h('button', { key: 'save', onClick: save, style: place, type: 'submit' }, '保存'),
  );
  await render(Page);
  return {
    answer: async () => {
      saved.value = true;
      await expect.element(button('写跟进')).toBeVisible();
    },
    next,
    save,
  };
}

test('a tap meant for the screen before does nothing, however late the answer came', async () => {
  const { answer, next, save } = await openForm();
  const answered = performance.now();
  tap({ at: answered - 500 });
  await answer();
  // This is 510 ms after the first tap, past the limit of 450, yet it is dropped: the time counts
  // from when the save button left the screen, not from the press.
  tap({ at: answered + 10 });
  tap({ at: answered + 110 });
  expect([save.mock.calls.length, next.mock.calls.length]).toEqual([1, 0]);
  // Another place is another button.
  tap({ x: 190 });
  // At 190 the tap is still on the button but 90 pixels from the first, beyond the 24 that count
  // as the same place.
  expect(next).toHaveBeenCalledOnce();
});

test('a quick first press counts, by finger and by mouse', async () => {
  const { answer, next } = await openForm();
  await answer();
  // No answer was pressed before, so there is nothing this tap could have been meant for.
  tap();
  await button('写跟进').click();
  expect(next).toHaveBeenCalledTimes(2);
});

test('a double click in a row does one step; its button may say the opposite by then', async () => {
  const steps: string[] = [];
  const usual = ref(false);
  const label = () => (usual.value ? '取消常用' : '设为常用');
  const step = () => {
    steps.push(label());
    usual.value = !usual.value;
  };
  await render(
    defineComponent(
      () => () => h('div', { class: 'crm-row-actions' }, h('button', { onClick: step }, label())),
    ),
  );
  // The second click carries a `detail` of 2 and hits a row action, so it is dropped although the
  // label has changed.
  await page.getByRole('button').dblClick();
  expect(steps).toEqual(['设为常用']);
  await button('取消常用').click();
  expect(steps).toEqual(['设为常用', '取消常用']);
});

test('a double click saves once, a held Enter not at all', async () => {
  const { save } = await openForm();
  await button('保存').dblClick();
  expect(save).toHaveBeenCalledOnce();
  const held = new KeyboardEvent('keydown', { cancelable: true, key: 'Enter', repeat: true });
  // The event does not bubble, but the guard listens on the document in the capture phase and
  // still gets it.
  button('保存').element().dispatchEvent(held);
  expect(held.defaultPrevented).toBe(true);
});
