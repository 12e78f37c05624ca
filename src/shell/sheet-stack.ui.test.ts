/*
 * Presses real keys in a browser to check who gets Escape: an open dropdown first, then the layer
 * on top of the stack. The stack is module state, so the layers are taken off by id after each
 * test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-vue';
import { defineComponent, h, useTemplateRef } from 'vue';

import CrmSelect from '@/components/desktop/CrmSelect.vue';

import { openSheetCount, pushSheet, removeSheet } from './sheet-stack';

const layers = ['first', 'second'];
afterEach(() => layers.forEach(removeSheet));

test('Escape goes to the layer on top, which a repeated push decides', async () => {
  const close = vi.fn();
  const push = (id: string) => pushSheet({ close: () => close(id), id, root: () => null });
  layers.forEach(push);
  // Pushing a known id moves it to the top: first, second becomes second, first, and the count
  // stays at 2.
  push('first');
  expect(openSheetCount()).toBe(2);
  await userEvent.keyboard('{Escape}');
  removeSheet('first');
  await userEvent.keyboard('{Escape}');
  removeSheet('second');
  // The stack is empty by now, so this press reaches no layer and adds no third call.
  await userEvent.keyboard('{Escape}');
  expect(close.mock.calls.flat()).toEqual(['first', 'second']);
});

test('Escape closes an open choice inside a layer before the layer itself', async () => {
  const close = vi.fn();
  const Host = defineComponent({
    setup() {
      const root = useTemplateRef<HTMLElement>('root');
      // A getter, because the element does not exist yet during set-up.
      pushSheet({ close, id: 'first', root: () => root.value });
      return () =>
        h(
          'div',
          { ref: 'root' },
          h(CrmSelect, { options: [{ label: '杭州', value: '杭州' }], value: '杭州' }),
        );
    },
  });
  // False switches off the default stub, so the real transition runs.
  await render(Host, { global: { stubs: { transition: false } } });
  await page.getByRole('combobox').click();
  const choice = page.getByRole('option', { name: '杭州' });
  await expect.element(choice).toBeInTheDocument();
  await userEvent.keyboard('{Escape}');
  expect(close).not.toHaveBeenCalled();
  await expect.element(page.getByRole('combobox')).toHaveAttribute('aria-expanded', 'false');
  // While the list fades out it is still drawn and keeps Escape for itself, so the press is
  // repeated until the layer gets one.
  const pressAgain = async () => {
    await userEvent.keyboard('{Escape}');
    return close;
  };
  await expect.poll(pressAgain).toHaveBeenCalled();
});
