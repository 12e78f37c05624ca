/*
 * Checks which values fit into one path segment and which pass as record ids.
 */
import { expect, it } from 'vitest';

import { encodePathSegment, plainRecordId } from './path-segment';

it('keeps a value within its one segment', () => {
  expect(encodePathSegment('a/b?c#d 客')).toBe('a%2Fb%3Fc%23d%20%E5%AE%A2');
  expect(encodePathSegment(7)).toBe('7');
  // Percent-encoding leaves dots as they are, so these have to be refused instead.
  for (const value of ['', '.', '..']) expect(() => encodePathSegment(value)).toThrow(TypeError);
});

it('takes only plain ids from a route', () => {
  expect([['a-1', 'b'], 'a/../b', 'a-1\n', undefined].map((value) => plainRecordId(value))).toEqual(
    ['a-1', undefined, undefined, undefined],
  );
});
