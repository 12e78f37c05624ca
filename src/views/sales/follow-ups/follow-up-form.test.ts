/*
 * Checks by a fake clock which time a follow-up gets.
 */
import { afterEach, expect, test, vi } from 'vitest';

import { useFollowUpForm } from './follow-up-form';

afterEach(() => vi.useRealTimers());

test('a follow-up happened when it is written, not when the page was opened, unless told', () => {
  // Months count from zero, so 11 is December.
  vi.useFakeTimers({ now: new Date(2026, 11, 18, 9, 30) });
  const { fields, reset } = useFollowUpForm();
  vi.setSystemTime(new Date(2026, 11, 18, 16, 5));
  fields.content = '客户来电';
  expect(fields.occurredAt).toBe('2026-12-18T16:05');

  // The time is typed before the content here; differing from the offered one, it stays.
  reset();
  fields.occurredAt = '2026-12-17T10:00';
  fields.content = '昨天到访';
  expect(fields.occurredAt).toBe('2026-12-17T10:00');
});
