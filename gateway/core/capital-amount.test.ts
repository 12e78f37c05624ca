/*
 * Checks the contract numerals amount by amount, each once in the default currency and once in
 * USD, which only adds the prefix 美元.
 */
import { expect, test } from 'vitest';

import { capitalAmount } from './capital-amount';

test.each([
  ['1286000.00', '壹佰贰拾捌万陆仟元整'],
  ['10005.08', '壹万零伍元零捌分'],
  ['100000000.50', '壹亿元伍角整'],
  ['1010000', '壹佰零壹万元整'],
  ['1000002000500', '壹万亿零贰佰万零伍佰元整'],
  ['90000000000000000', '玖亿亿元整'],
  ['0.30', '叁角整'],
  ['0', '零元整'],
])('%s reads %s', (amount, text) => {
  expect(capitalAmount(amount)).toBe(text);
  expect(capitalAmount(amount, 'USD')).toBe(`美元${text}`);
});
