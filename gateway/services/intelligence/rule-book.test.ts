/*
 * Checks that publishing a rule with a later start makes it current at once, while grading changes
 * over only when that start is reached, that very instant included.
 */
import { expect, test } from 'vitest';

import { ruleBook } from './rule-book';

test('a rule that begins later leaves grading to the one before it until then', () => {
  const book = ruleBook();
  const first = book.current('1001');
  const effectiveFrom = '2027-01-01T00:00:00.000Z';
  const next = book.publish('1001', { ...first, effectiveFrom }, first.version);
  expect(book.current('1001')).toBe(next);
  expect(book.inForce('1001', Date.parse('2026-12-31'))).toBe(first);
  expect(book.inForce('1001', Date.parse(effectiveFrom))).toBe(next);
});
