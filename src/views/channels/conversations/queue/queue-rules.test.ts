import { expect, test } from 'vitest';

import type {
  ChannelOperationRow,
  ChannelOperationsPage,
  ChannelOperationsQuery,
} from '@/api/channels/channel-operations';

import { marksOf, matchesOperationsQuery } from './queue-rules';

const query: ChannelOperationsQuery = {
  accountId: 'service',
  assignment: 'ALL',
  keyword: '',
  limit: 10,
  offset: 0,
  platform: 'WECOM',
  view: 'ALL',
};
const row = (id: string, change: Partial<ChannelOperationRow> = {}) =>
  ({
    accountId: 'service',
    id,
    platform: 'WECOM',
    tenantId: 'home',
    ...change,
  }) as ChannelOperationRow;
const summary = { failed: 0, total: 2, unassigned: 0, unknown: 0, waiting: 1 };
const answer: ChannelOperationsPage = {
  items: [row('one'), row('two')],
  query,
  summary,
  tenantId: 'home',
  total: 2,
};

test('a page of the queue counts only when it is what was asked for', () => {
  const fits = (change: Partial<ChannelOperationsPage>) =>
    matchesOperationsQuery({ ...answer, ...change }, query, 'home');
  expect(fits({})).toBe(true);
  const others: Partial<ChannelOperationsPage>[] = [
    { tenantId: 'other' },
    { query: { ...query, keyword: ' 张 ' } },
    { query: { ...query, limit: '10' as unknown as number } },
    { items: [row('one'), row('one')] },
    { items: [row('one', { accountId: 'another' })] },
    { items: Array.from({ length: 11 }, (_, nth) => row(String(nth))) },
    { total: -1 },
    { summary: { ...summary, waiting: 0.5 } },
  ];
  for (const other of others) expect(fits(other), JSON.stringify(other)).toBe(false);
});

test('a conversation bears a mark for each thing that it waits for', () => {
  const marks = marksOf(row('one', { failedCount: 2, unknownCount: 1, waiting: true }));
  expect(marks.map(({ label }) => label)).toEqual(['待CRM回复', '失败 2', '未知 1']);
  expect(marksOf(row('one'))).toEqual([]);
});
