/*
 * Checks both masks at their edges: short numbers, an address with two @ signs, and values that
 * are missing.
 */
import { expect, it } from 'vitest';

import { maskEmail, maskPhone } from './contact-mask';

it.each([
  [maskPhone, '13800132001', '*******2001'],
  [maskPhone, '2001', '2001'],
  [maskPhone, '', '未填写'],
  [maskEmail, 'lin@corp@example.com', 'l***@example.com'],
  [maskEmail, 'none', 'none'],
  [maskEmail, undefined, '未填写'],
])('%o hides most of %s', (mask, value, shown) => {
  expect(mask(value)).toBe(shown);
});
