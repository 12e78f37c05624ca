/*
 * Checks filters and order on four records around one day, comparing the ids that come back.
 */
import { expect, it } from 'vitest';

import type { FollowUpRecord } from '@/api/sales/follow-up-operations';

import { filterFollowUps, noFollowUpFilters } from './follow-up-filters';

/** The days are those of the clock that the tests run by. */
const at = (local: string) => new Date(local).toISOString();
const followUp = (id: string, occurredAt: string, rest: Partial<FollowUpRecord> = {}) =>
  ({ activityType: 'CALL', content: '报价 PLC', id, occurredAt, ...rest }) as FollowUpRecord;

/**
 * Listed oldest first, so a result left unsorted fails the first row.
 */
const followUps = [
  followUp('eve', at('2026-12-17T23:30')),
  followUp('early', at('2026-12-18T07:30')),
  followUp('late', at('2026-12-18T23:59'), { activityType: 'NOTE' }),
  followUp('after', at('2026-12-19T00:00'), { content: '回访' }),
];

// The same day at both ends keeps 07:30 and 23:59, but not 23:30 the evening before or the
// midnight after. Reversed ends find nothing.
it.each([
  [{}, 'after late early eve'],
  [{ from: '2026-12-18', to: '2026-12-18' }, 'late early'],
  [{ activity: 'NOTE' as const }, 'late'],
  [{ keyword: ' plc ' }, 'late early eve'],
  [{ from: '2026-12-19', to: '2026-12-17' }, ''],
])('%j', (filters, ids) => {
  const found = filterFollowUps(followUps, { ...noFollowUpFilters(), ...filters });
  expect(found.map(({ id }) => id).join(' ')).toBe(ids);
});
