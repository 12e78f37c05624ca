/*
 * Checks which field is reported first for a new follow-up, against a fixed clock so that the
 * limits can be tested to the second.
 */
import { expect, it } from 'vitest';

import { findFollowUpFault } from './follow-up-rules';

const now = Date.parse('2026-12-18T02:00:00Z');
const good = { content: '电话确认', nextContactAt: null, occurredAt: '2026-12-18T02:00:00Z' };

// An occurrence equal to `now` passes and one second later fails, whereas a next contact equal to
// the occurrence already fails. With two faults, content is reported before the time.
it.each([
  [good, undefined],
  [{ ...good, content: ' ' }, 'content'],
  [{ ...good, content: '长'.repeat(4001), occurredAt: '' }, 'content'],
  [{ ...good, occurredAt: '2026-12-18T02:00:01Z' }, 'occurredAt'],
  [{ ...good, occurredAt: 'x' }, 'occurredAt'],
  [{ ...good, nextContactAt: good.occurredAt }, 'nextContactAt'],
  [{ ...good, nextContactAt: 'x' }, 'nextContactAt'],
  [{ ...good, nextContactAt: '2026-12-19T10:00:00+08:00' }, undefined],
])('%#', (entry, field) => {
  expect(findFollowUpFault(entry, now)?.field).toBe(field);
});
