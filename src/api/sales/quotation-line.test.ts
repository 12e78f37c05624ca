/*
 * Pins the fault texts for quantity, discount and end date, where an empty text means no fault.
 */
import { expect, test } from 'vitest';

import { discountFault, quantityFault, quotedLine, validUntilFault } from './quotation-line';

// Rows without a third value leave decimals undefined, so the default of 4 applies; '2.00' passes
// with 0 because trailing zeros are dropped before the digits are counted.
test.each([
  ['2', ''],
  [' ２．５ ', ''],
  ['2台', '数量只填数字，不带单位。'],
  ['1e3', '数量只填数字，不带单位。'],
  ['0', '报价数量必须大于 0。'],
  ['', '报价数量必须大于 0。'],
  ['2.00', '', 0],
  ['2.5', '该产品的数量须为整数。', 0],
])('the quantity "%s" is told: %s', (quantity, fault, decimals?: number) => {
  expect(quantityFault(quantity, decimals)).toBe(fault);
});

test('a discount is a part of the price, and none means all of it', () => {
  const range = '折扣率需大于 0 且不超过 100，最多2位小数。';
  expect(['', '９５', '9.5折', '0', '105', '99.999'].map(discountFault)).toEqual([
    '',
    '',
    '折扣率只填数字，100为原价。',
    range,
    range,
    range,
  ]);
  const line = quotedLine({ discountRate: ' ', productId: 'p', quantity: '２' });
  expect(line).toEqual({ discountRate: '100', productId: 'p', quantity: '2' });
  // The day is fixed here so that the result does not depend on the clock.
  const until = (day: string) => validUntilFault(day, '2026-12-18');
  expect(['', '2026-12-18', '2026-12-17'].map(until)).toEqual(['', '', '报价有效期不能早于今天。']);
});
