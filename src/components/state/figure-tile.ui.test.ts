/*
 * Checks in a real browser, where text has a measured width, that long amounts stay inside narrow
 * boxes. An element whose scrollWidth exceeds its clientWidth holds more than it can show.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-vue';
import { page } from 'vitest/browser';

import '@/styles/index.css';

import FigureTile from './FigureTile.vue';
import ValueBar from './ValueBar.vue';

test('a figure too long for its tile stays whole and readable', async () => {
  const value = '¥262,962,963,296.28 · ¥19,478,738,021.94/条';
  await render(FigureTile, { attrs: { style: 'width: 160px' }, props: { label: '支出', value } });
  const figure = page.getByText(value).element();
  await expect.poll(() => figure.scrollWidth <= figure.clientWidth).toBe(true);
  // Shrinking stops at 12 pixels, so fitting in must not be bought with a smaller size.
  expect(Number.parseFloat(getComputedStyle(figure).fontSize)).toBeGreaterThanOrEqual(12);
});

test.each([
  ['123,456,789.00', 1],
  ['123,456,789,012,345.00', 2],
])('the amount %s of a bar stays within its card', async (amount, lines) => {
  const props = { amount, count: '3 个', label: '方案报价', part: 1 };
  await render(ValueBar, { attrs: { class: 'crm-m', style: 'width: 296px' }, props });
  const sum = page.getByText(amount).element();
  await expect.poll(() => sum.scrollWidth <= sum.clientWidth).toBe(true);
  const { top } = sum.getBoundingClientRect();
  // An amount that starts at or under the label's bottom edge has moved to a line of its own, as
  // only the longer one should.
  const isBelow = top >= page.getByText(props.label).element().getBoundingClientRect().bottom;
  expect(isBelow).toBe(lines === 2);
});
