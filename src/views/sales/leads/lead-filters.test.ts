/*
 * Checks how the filters of the lead list become a query, and how the parameters of a link become
 * filters. The first test runs once for each management state, and the second follows a link
 * through to the filters or the query.
 */
import { expect, it } from 'vitest';

import { parseSalesListEntry } from '@/records/sales';

import { emptyFilters, filtersOfEntry, LEAD_STATUSES, searchQuery } from './lead-filters';
import type { LeadLifecycle } from './lead-filters';

const texts = { keyword: '', ownerUserId: '', sourceType: '', status: '' };

it.each<[LeadLifecycle, object]>([
  ['ACTIVE', { deleted: false }],
  ['ENABLED', { deleted: false, enabled: true }],
  ['DISABLED', { deleted: false, enabled: false }],
  ['DELETED', { deleted: true }],
])('asks for leads of the management state %s', (lifecycle, state) => {
  const query = searchQuery({ ...emptyFilters(), lifecycle }, ['SELF']);
  expect(query).toEqual({ ...texts, ...state });
});

it('takes over what a figure of the overview counted, and nothing it does not know', () => {
  const filtersOf = (query: Record<string, string>) =>
    filtersOfEntry(parseSalesListEntry(query, LEAD_STATUSES), 'me');
  const week = { from: '2026-12-14', to: '2026-12-18' };
  const own = filtersOf({ owner: 'SELF', status: 'QUALIFIED', ...week });
  expect(own).toEqual({ ...emptyFilters(), ...week, ownerUserId: 'me', status: 'QUALIFIED' });
  const department = filtersOf({ from: '2026-12-14', scope: 'DEPARTMENT', status: 'PIPELINE' });
  // `PIPELINE` is not among `LEAD_STATUSES`, so the status stays empty, and a `from` without a
  // `to` brings no creation period into the query.
  expect(searchQuery(department, ['SELF', 'DEPT', 'TENANT'])).toEqual({
    ...texts,
    dataScope: 'DEPT',
    deleted: false,
  });
});
