import { expect, test } from 'vitest';
import { render } from 'vitest-browser-vue';
import { page } from 'vitest/browser';

import '@/styles/index.css';

import FigureTile from './FigureTile.vue';

test('a figure too long for its tile stays whole and readable', async () => {
  const value = '¥262,962,963,296.28 · ¥19,478,738,021.94/条';
  await render(FigureTile, { attrs: { style: 'width: 160px' }, props: { label: '支出', value } });
  const figure = page.getByText(value).element();
  await expect.poll(() => figure.scrollWidth <= figure.clientWidth).toBe(true);
  expect(Number.parseFloat(getComputedStyle(figure).fontSize)).toBeGreaterThanOrEqual(12);
});
