/*
 * Checks in a real browser that a scroll bar's width is taken from the panel's right padding.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-vue';
import { h, useTemplateRef } from 'vue';

import { useScrollbarRoom } from './scrollbar-room';

test('what a scroll bar takes comes out of the padding, not off the page', async () => {
  const { container } = await render({
    setup() {
      useScrollbarRoom(useTemplateRef<HTMLElement>('panel'));
      // Test browsers hide their scroll bars; this takes the same room.
      const style =
        '--space-6: 24px; box-sizing: border-box; width: 400px; padding: 0 24px; border-right: 15px solid';
      return () => h('div', { ref: 'panel', style }, h('p', 'page'));
    },
  });
  const widthOfPage = () => container.querySelector('p')?.offsetWidth;
  // The border leaves 24 - 15 = 9px of padding, so the text keeps 400 - 24 - 9 - 15 = 352px.
  // Polled, as the observer measures after rendering.
  await expect.poll(widthOfPage).toBe(400 - 2 * 24);
});
