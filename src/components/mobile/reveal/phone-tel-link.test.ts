/*
 * Separators drop out of the link; masked numbers, letters and wrong lengths (4 or 41 digits) give
 * none.
 */
import { expect, test } from 'vitest';

import { phoneTelLink } from './phone-tel-link';

test.each([
  ['+86 (0571) 8888-0000', 'tel:+86057188880000'],
  ['138 1234 6027', 'tel:13812346027'],
  ['1234', ''],
  ['1'.repeat(41), ''],
  ['138x1234', ''],
  ['138****6027', ''],
  [undefined, ''],
])('%s → "%s"', (text, link) => {
  expect(phoneTelLink(text)).toBe(link);
});
