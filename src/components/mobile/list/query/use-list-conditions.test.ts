/*
 * Checks the conditions without a component: each test opens a list, changes it through the
 * returned methods and reads the refs and the calls of onQuery. Opening a second list with the
 * same key stands for coming back to the page, since the memory lives in the module and outlasts a
 * single list.
 */
import { beforeEach, expect, test, vi } from 'vitest';

import type { DataScope } from '@/framework/types';

import { useListConditions, type ListConditionsOptions } from './use-list-conditions';

interface Filters {
  dataScope?: DataScope;
  status?: string;
}

/**
 * Counts up so that each test has a user of its own; the change of user empties the memory that
 * the test before it filled.
 */
let user = 0;
let identity = '';
beforeEach(() => {
  user += 1;
  identity = `tenant:user-${user}`;
});

function openList(options: Partial<ListConditionsOptions<Filters>> = {}) {
  const onQuery = vi.fn();
  const query = useListConditions<Filters>({
    chips: ({ status }) =>
      status
        ? [{ key: 'status', label: status, remove: (rest) => ({ ...rest, status: undefined }) }]
        : [],
    defaults: () => ({}),
    memory: { identity: () => identity, key: 'SalesCustomers' },
    onQuery,
    ...options,
  });
  return { onQuery, query };
}

test('only applying the draft changes the query', () => {
  const { onQuery, query } = openList();
  query.openDraft();
  query.updateDraft({ status: 'ACTIVE' });
  query.discardDraft();
  expect(query.applied.value).toEqual({});
  expect(onQuery).not.toHaveBeenCalled();

  query.openDraft();
  query.updateDraft({ status: 'ACTIVE' });
  query.applyDraft();
  expect(query.applied.value).toEqual({ status: 'ACTIVE' });
  expect(query.draft.value).toBeUndefined();
  expect(query.appliedCount.value).toBe(1);
  expect(onQuery).toHaveBeenCalledOnce();

  // No chip has this key, so nothing is queried and the count stays at 1.
  query.removeChip('unknown');
  expect(onQuery).toHaveBeenCalledOnce();
  query.removeChip('status');
  // The chip leaves status behind as an undefined value, which must still compare equal to the
  // empty defaults.
  expect(query.hasConditions.value).toBe(false);
});

test('clearing the conditions keeps the keyword', () => {
  const { query } = openList({ initial: { filters: { status: 'ACTIVE' }, keyword: '云杉' } });
  query.clearConditions();
  expect([query.applied.value, query.keyword.value]).toEqual([{}, '云杉']);
  query.setKeywordDraft('  港联 ');
  query.submitKeyword();
  // The trimmed keyword is also written back to the draft, so the search box shows what was
  // searched.
  expect([query.keyword.value, query.keywordDraft.value]).toEqual(['港联', '港联']);
});

test('a page finds its last query again, for the same user and without a deep link', () => {
  openList().query.apply({ filters: { status: 'ACTIVE' }, keyword: '云杉' });

  const again = openList().query;
  expect(again.restored).toBe(true);
  expect([again.applied.value, again.keyword.value]).toEqual([{ status: 'ACTIVE' }, '云杉']);
  // An initial query keeps the memory from being read, even though an entry is there.
  expect(openList({ initial: { keyword: '港联' } }).query.restored).toBe(false);

  const firstUser = identity;
  identity = 'tenant:somebody-else';
  expect(openList().query.applied.value).toEqual({});
  identity = firstUser;
  // The visit of the other user emptied the memory, so the first user finds nothing on return.
  expect(openList().query.restored).toBe(false);
});

test('a remembered query without conditions is not announced as restored', () => {
  // The blank keyword is trimmed to nothing and the filters equal the defaults. The entry exists,
  // but there is no condition to announce.
  openList().query.apply({ filters: {}, keyword: ' ' });
  expect(openList().query.restored).toBe(false);
});

test('a remembered data scope that the user no longer holds is widened for good', () => {
  openList().query.apply({ filters: { dataScope: 'DEPT', status: 'ACTIVE' } });
  const tiers: DataScope[] = ['SELF', 'DEPT'];
  expect(openList({ dataTiers: () => tiers }).query.applied.value).toEqual({ status: 'ACTIVE' });
  // Opened without tiers, so nothing is reconciled this time: the narrower scope is missing
  // because the first opening wrote its result back to the memory.
  expect(openList().query.applied.value).toEqual({ status: 'ACTIVE' });
});
