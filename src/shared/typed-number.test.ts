import { expect, test } from 'vitest';

import { plainNumber } from './typed-number';

test.each([
  ['¥1,280,000.00', '1280000.00'],
  [' 1,280,000.5 元 ', '1280000.5'],
  // Typed digit by digit: the first separator was taken out already.
  ['1280,000', '1280000'],
  ['１２。５', '12.5'],
  ['12。', '12.'],
  ['', ''],
  // No number of its own: the form says what is wrong with it.
  ['1,28', '1,28'],
  ['12,5', '12,5'],
  ['-5', '-5'],
  ['约 3 万', '约 3 万'],
])('a number written as %j is %j', (typed, plain) => {
  expect(plainNumber(typed)).toBe(plain);
});
