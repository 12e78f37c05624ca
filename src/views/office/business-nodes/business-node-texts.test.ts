/*
 * Tests how a calendar node is put into words, when a list counts as the user's own, and which
 * schedule query a node leads to. One contract node is the base, and each case overrides only the
 * fields it is about.
 */
import { expect, test } from 'vitest';

import { businessScheduleQuery } from '@/api/office/business-schedule-rules';
import type { BusinessNode } from '@/api/sales/calendar-nodes';

import { businessNodeTimeText, businessNodeTitle, isOwnNodeList } from './business-node-texts';

const id = '2b0c7f6e-93c4-4a55-8f6c-0d1f5f6a7b8c';
const node = {
  dueAt: '2026-12-18T01:30:00Z',
  dueDate: null,
  ownerUserId: '2001',
  reference: '杭州云杉 · 回访',
  severity: 'INFO',
  source: {
    entityId: id,
    entityType: 'CONTRACT',
    key: `CONTRACT_EXPIRING:${id}`,
    type: 'CONTRACT_EXPIRING',
  },
  timeBasis: 'INSTANT',
} satisfies BusinessNode;

// A blank reference, the bare id and the source key all count as no readable name, so the kind of
// record with a notice takes their place.
test.each([
  [node.reference, node.reference],
  [' ', '合同 · 名称暂不可用'],
  [id, '合同 · 名称暂不可用'],
  [node.source.key, '合同 · 名称暂不可用'],
])('"%s" is shown as %s', (reference, title) => {
  expect(businessNodeTitle({ ...node, reference })).toBe(title);
});

test('a day has no time, and either may be missing', () => {
  const byDay = { ...node, dueAt: null, timeBasis: 'BUSINESS_DATE' } as const;
  // 01:30 in UTC is 09:30 in Shanghai, eight hours ahead.
  expect(businessNodeTimeText(node)).toBe('2026年12月18日 09:30');
  expect(businessNodeTimeText({ ...byDay, dueDate: '2026-12-31' })).toBe('2026-12-31');
  expect(businessNodeTimeText(byDay)).toBe('未指定日期');
  expect(businessNodeTimeText({ ...node, dueAt: null })).toBe('未指定时间');
});

test('one record of somebody else makes the whole answer void', () => {
  const others = { ...node, ownerUserId: '2002' };
  expect(isOwnNodeList({ items: [node], scope: 'SELF' }, '2001')).toBe(true);
  expect(isOwnNodeList({ items: [node, others], scope: 'SELF' }, '2001')).toBe(false);
  // An empty list has no foreign owner in it, so here the scope alone makes the answer void.
  expect(isOwnNodeList({ items: [], scope: 'DEPT' }, '2001')).toBe(false);
});

// The first row keeps the matching key and gets a query. Then the key names another type, its id
// part is only `7`, and in the last row key and type agree but null is still expected.
test.each([
  [{}, { sourceId: id, sourceType: 'CONTRACT_EXPIRING' }],
  [{ key: `FOLLOW_UP_DUE:${id}` }, null],
  [{ key: 'CONTRACT_EXPIRING:7' }, null],
  [{ key: `CUSTOMER_VISIT_DUE:${id}`, type: 'CUSTOMER_VISIT_DUE' as const }, null],
])('the way to the schedule of %j', (source, query) => {
  expect(businessScheduleQuery({ source: { ...node.source, ...source } })).toEqual(query);
});
