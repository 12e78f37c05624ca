/*
 * Checks the notice and the retention line of deleted content, starting from one deleted report
 * and changing single fields.
 */
import { expect, it } from 'vitest';

import type { ContentRecord } from '@/api/office/office-content';

import { contentDeletedNotice, contentRetentionLine } from './content-texts';

/**
 * The cast lets the record leave out the fields that these texts do not need.
 */
const draft = {
  deletedAt: '2026-12-12T01:30:00Z',
  deletedBy: '2001',
  kind: 'REPORT',
  ownerName: '林若溪',
  ownerUserId: '2001',
  retainUntil: '2027-01-11T01:30:00Z',
  status: 'DELETED',
} as ContentRecord;

// The expected text doubles as the test's name. 01:30 UTC has to appear as 09:30, eight hours
// ahead.
it.each<[string, Partial<ContentRecord>]>([
  [
    '报告已删除，可在保留期内恢复（保留至 2027-01-11）。删除时间 2026-12-12 09:30，执行人 林若溪。',
    {},
  ],
  // Of anybody else only the id is known.
  [
    '报告已删除，可在保留期内恢复（保留至 2027-01-11）。删除时间 2026-12-12 09:30。',
    { deletedBy: '2003' },
  ],
])('%s', (notice, change) => {
  expect(contentDeletedNotice({ ...draft, ...change })).toBe(notice);
});

it('tells how long a deleted draft is kept, and nothing of others', () => {
  expect(contentRetentionLine({ ...draft, restoreExpired: true })).toBe(
    '保留至 2027-01-11（已期满）',
  );
  expect(contentRetentionLine({ ...draft, status: 'DRAFT' })).toBe('');
});
