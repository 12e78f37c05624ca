/*
 * Builds cards from small made-up records, since a case gives only the properties it is about, and
 * looks at the texts that come out. The table covers the date and reading fields by kind, the last
 * test what stands in for a blank title and an unknown status.
 */
import { expect, it } from 'vitest';

import type { ContentRecord, ContentRecordKind } from '@/api/office/office-content';

import { contentCard } from './content-cards';

const read = { name: '何静怡', readAt: '2026-12-18T02:00:00Z', userId: '1' };
/**
 * Two of the three have readAt and one of those reviewedAt, hence 2 / 3 read and 1 reviewed below.
 */
const recipients = [
  { ...read, reviewedAt: read.readAt },
  { ...read, userId: '2' },
  { name: '陈思远', userId: '3' },
];
const week = { businessDate: '2026-12-14', periodEnd: '2026-12-20' };

it.each<[ContentRecordKind, Partial<ContentRecord>, string[]]>([
  ['REPORT', { ...week, recipients }, ['2026-12-14 至 2026-12-20', '已读 2 / 3 人；已批阅 1 人']],
  ['LOG', { ...week, recipients }, ['2026-12-14', '已读 2 / 3 人']],
  ['REPORT', { businessDate: '2026-12-14', periodEnd: '2026-12-14' }, ['2026-12-14', '尚无接收人']],
  ['REPORT', { businessDate: '', periodEnd: '' }, ['—', '尚无接收人']],
])('tells when a document is about and who read it: %s %j', (kind, record, texts) => {
  const card = contentCard(kind, record as ContentRecord);
  // The slice takes the date and the reading text, between the author and the update time.
  expect(card.fields.slice(1, 3).map(({ value }) => value)).toEqual(texts);
});

it('names a document without a title or with an unknown status', () => {
  const record = { status: 'ARCHIVED', title: ' ' } as unknown as ContentRecord;
  expect(contentCard('REPORT', record)).toMatchObject({
    status: { description: '状态需要刷新后核对。', label: '状态待核实' },
    title: '员工日报、周报和月报',
  });
});
