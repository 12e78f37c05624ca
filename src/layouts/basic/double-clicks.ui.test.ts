/*
 * Mounts a small form in a real browser and checks that a double click submits it once.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-vue';
import { page } from 'vitest/browser';
import { defineComponent, h } from 'vue';

import { useDoubleClicks } from './double-clicks';

test('a form that is saved at once is not saved again by a double click', async () => {
  const save = vi.fn((event: Event) => event.preventDefault());
  const Page = defineComponent({
    setup() {
      useDoubleClicks();
      return () => h('form', { onSubmit: save }, h('button', { type: 'submit' }, '保存'));
    },
  });
  await render(Page);
  await page.getByRole('button', { name: '保存' }).dblClick();
  expect(save).toHaveBeenCalledOnce();
  // A separate single click must still save, so the count goes from one to two.
  await page.getByRole('button', { name: '保存' }).click();
  expect(save).toHaveBeenCalledTimes(2);
});
