/*
 * Checks pageNumbers as text.
 */
import { expect, test } from 'vitest';

import { pageNumbers } from './page-numbers';

// Page 5 of 9 has 3 to 7 around it; 2 and 8 are named, as each gap is one page.
test.each([
  [1, 0, '1'],
  [1, 5, '1 2 3 4 5'],
  [1, 9, '1 2 3 4 5 … 9'],
  [4, 9, '1 2 3 4 5 6 … 9'],
  [5, 9, '1 2 3 4 5 6 7 8 9'],
  [6, 40, '1 … 4 5 6 7 8 … 40'],
  [40, 40, '1 … 36 37 38 39 40'],
])('page %i of %i names %s', (current, last, shown) => {
  expect(
    pageNumbers(current, last)
      .map((page) => page ?? '…')
      .join(' '),
  ).toBe(shown);
});
