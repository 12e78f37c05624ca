/*
 * Checks how times and statuses are worded, and where the checks on transcripts and progress draw
 * their limits.
 */
import { expect, test } from 'vitest';

import {
  checkTranscriptSegments,
  communicationStatusLabel,
  formatSegmentTime,
  isTranscriptionProgress,
} from './communication-rules';

// A numeric string isn't converted, part of a second is dropped and not rounded up, and minutes
// run on past 59.
test.each([
  [null, '未提供'],
  [-1, '未提供'],
  ['12', '未提供'],
  [0, '00:00'],
  [59_999, '00:59'],
  [6_000_000, '100:00'],
])('%j reads %s', (milliseconds, text) => {
  expect(formatSegmentTime(milliseconds)).toBe(text);
});

test('a status that nobody knows is to be looked at', () => {
  expect(communicationStatusLabel('REVIEWABLE')).toBe('待校对');
  // Each plain object inherits `toString`, so a bare lookup would find a function instead of no
  // status.
  expect(communicationStatusLabel('toString')).toBe('状态待核对');
});

/**
 * Has neither endMillis nor confidence and is still accepted, as the check looks at the id, role,
 * speaker and text alone.
 */
const segment = { beginMillis: 0, id: 's1', role: 'SALES', speaker: '林若溪', text: '您好' };

test('segments are copied to be edited, anything else is no transcript', () => {
  const [copy] = checkTranscriptSegments([segment]);
  expect(copy).toEqual(segment);
  expect(copy).not.toBe(segment);
  for (const wrong of [{ ...segment, role: 'sales' }, { ...segment, speaker: undefined }, null]) {
    expect(() => checkTranscriptSegments([wrong])).toThrow();
  }
  // One more than the 2000 segments that are allowed.
  expect(() => checkTranscriptSegments(Array.from({ length: 2001 }, () => segment))).toThrow();
});

// Each change is laid over valid progress with 0 of 20 chunks completed.
test.each([
  [{}, true],
  [{ completedChunks: 20 }, true],
  [{ completedChunks: 21 }, false],
  [{ completedChunks: 1.5 }, false],
  [{ totalChunks: 0 }, false],
  [{ totalChunks: 21 }, false],
  [{ message: undefined }, false],
])('progress with %j: %s', (changes, fits) => {
  const progress = { completedChunks: 0, message: '', state: 'QUEUED', totalChunks: 20 };
  expect(isTranscriptionProgress({ ...progress, ...changes })).toBe(fits);
});
