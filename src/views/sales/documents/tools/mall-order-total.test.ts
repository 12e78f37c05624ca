/*
 * Checks totals as texts with two decimals: rounding by line, lines left out, padded or empty
 * input.
 */
import { expect, test } from 'vitest';

import { emptyMallLine, mallOrderTotal } from './mall-order-total';

// 2 × 99.99 less 10 % is 179.98, and 0.005 rounds up to 0.01.
test.each([
  [
    [
      ['2', '99.99', '10'],
      ['1', '0.005', '0'],
    ],
    '179.99',
  ],
  [
    [
      ['0', '5', '0'],
      ['1', '-5', '0'],
      ['1', '5', '100'],
      ['x', '5', '0'],
    ],
    '0.00',
  ],
  [[['1', ' 12 ', '']], '12.00'],
])('%j', (lines, total) => {
  const typed = lines.map(([quantity = '', unitPrice = '', discountRate = '']) => ({
    ...emptyMallLine(),
    discountRate,
    quantity,
    unitPrice,
  }));
  expect(mallOrderTotal(typed)).toBe(total);
});
