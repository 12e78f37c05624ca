import { expect, test } from 'vitest';

import { discountFault, quantityFault, quotedLine, validUntilFault } from './quotation-line';

test.each([
  ['2', ''],
  [' ２．５ ', ''],
  ['2台', '数量只填数字，不带单位。'],
  ['1e3', '数量只填数字，不带单位。'],
  ['0', '报价数量必须大于 0。'],
  ['', '报价数量必须大于 0。'],
])('the quantity "%s" is told: %s', (quantity, fault) => {
  expect(quantityFault(quantity)).toBe(fault);
});

test('a discount is a number, and none means the full price', () => {
  expect(['', '９５', '9.5折'].map(discountFault)).toEqual(['', '', '折扣率只填数字，100为原价。']);
  const line = quotedLine({ discountRate: ' ', productId: 'p', quantity: '２' });
  expect(line).toEqual({ discountRate: '100', productId: 'p', quantity: '2' });
  const until = (day: string) => validUntilFault(day, '2026-12-18');
  expect(['', '2026-12-18', '2026-12-17'].map(until)).toEqual(['', '', '报价有效期不能早于今天。']);
});
