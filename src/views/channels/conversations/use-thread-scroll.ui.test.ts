/*
 * Renders a list in a browser whose first item is 1000px high, so the newest one shows only after
 * scrolling.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-vue';
import { defineComponent, h, ref, useTemplateRef } from 'vue';

import { useThreadScroll } from './use-thread-scroll';

test('the newest message stays in view as the room shrinks, unless earlier ones are read', async () => {
  const height = ref(400);
  await render(
    defineComponent(() => {
      useThreadScroll(useTemplateRef<HTMLElement>('body'));
      return () =>
        h('ol', { ref: 'body', style: `height: ${height.value}px; overflow: auto` }, [
          h('li', { style: 'height: 1000px' }, '最早的消息'),
          h('li', '最新的消息'),
        ]);
    }),
  );
  const newest = page.getByText('最新的消息');
  await expect.element(newest).toBeInViewport();
  // Still at the end, so the resize scrolls down again.
  height.value = 200;
  await expect.element(newest).toBeInViewport();

  const earliest = page.getByText('最早的消息');
  // Scrolling up leaves the end, and the next resize must respect that.
  earliest.element().parentElement?.scrollTo(0, 0);
  await expect.element(newest).not.toBeInViewport();
  height.value = 100;
  // Waits until the new height is applied, or the last check could pass too early.
  await expect.element(page.getByRole('list')).toHaveStyle({ height: '100px' });
  await expect.element(newest).not.toBeInViewport();
});
