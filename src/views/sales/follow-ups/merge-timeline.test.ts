/*
 * Runs the merge against one follow-up and seven communications at a fixed moment and compares the
 * joined keys, so each case checks selection, duplicates and order in one string.
 */
import { expect, it } from 'vitest';

import type { CommunicationRow } from '@/api/channels/communications';
import type { FollowUpRecord } from '@/api/sales/follow-up-operations';

import { noFollowUpFilters } from './follow-up-filters';
import { mergeFollowUpTimeline } from './merge-timeline';

/**
 * 01:30 UTC, the very moment at which the row 'old' expires: an expiry equal to now already counts
 * as past.
 */
const now = Date.parse('2026-12-18T09:30:00+08:00');
const row = (id: string, occurredAt: string, rest: Partial<CommunicationRow> = {}) =>
  ({
    customerId: 'c1',
    expiresAt: '2027-05-01T00:00:00Z',
    id,
    occurredAt,
    status: 'READY',
    ...rest,
  }) as CommunicationRow;

const followUps = [{ id: 'f', occurredAt: '2026-12-17T10:00:00+08:00' }] as FollowUpRecord[];
/**
 * 17:00 UTC is 01:00 on 18 December in Shanghai, so 'late' drops out once the range ends on the
 * 17th. 'same' and the follow-up share the instant 02:00 UTC and fall back to key order.
 */
const rows = [
  row('late', '2026-12-17T17:00:00Z'),
  row('same', '2026-12-17T02:00:00Z'),
  row('same', '2026-12-17T02:00:00Z'),
  row('other', '2026-12-17T02:00:00Z', { customerId: 'c2' }),
  row('gone', '2026-12-17T02:00:00Z', { status: 'REVOKED' }),
  row('old', '2026-12-17T02:00:00Z', { expiresAt: '2026-12-18T01:30:00Z' }),
  row('never', 'yesterday'),
];

it.each([
  [{}, 'c1', 'communication:late communication:same followup:f'],
  [{ to: '2026-12-17' }, 'c1', 'communication:same followup:f'],
  [{ keyword: '报价' }, 'c1', 'followup:f'],
  [{ activity: 'CALL' as const }, 'c1', 'followup:f'],
  [{}, '', 'followup:f'],
])('%j of customer %j', (filters, customerId, keys) => {
  const query = { ...noFollowUpFilters(), ...filters };
  const items = mergeFollowUpTimeline(followUps, rows, customerId, query, now);
  expect(items.map(({ key }) => key).join(' ')).toBe(keys);
});
