/*
 * Renders the rows in a real browser, since wrapping depends on layout. At 180 pixels no element
 * may have content wider than that; scrollWidth counts overflow too, so cut text would be caught.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-vue';

import '@/styles/index.css';

import TradeRows from './TradeRows.vue';

test('in large text, what is left of an instalment goes to the next line in place of being cut', async () => {
  const calc = '到期 2026-12-10 · 未收 333,333,333.32';
  const { container } = await render(TradeRows, {
    props: {
      rows: [{ calc, key: '1', name: '第 1 期', sum: '333,333,333.33' }],
      total: { label: '计划合计', sum: '333,333,333.33' },
    },
  });
  container.style.width = '180px';
  for (const part of container.querySelectorAll('*')) {
    expect(part.scrollWidth, part.textContent).toBeLessThanOrEqual(180);
  }
});
