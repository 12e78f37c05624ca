/*
 * Checks the way from the list's filters to its query, to the chips above the list, and from an
 * overview figure back to filters. The functions run directly, with one user and three data
 * scopes.
 */
import { describe, expect, it } from 'vitest';

import { parseSalesListEntry } from '@/records/sales';
import { conditionChips } from '@/records/mobile/list/list-conditions';

import {
  CUSTOMER_CONDITIONS,
  customerFiltersFromListEntry,
  customerListQuery,
  defaultCustomerListFilters,
  type CustomerListFilters,
} from './customer-list-filters';

const tiers = ['SELF', 'DEPT', 'TENANT'] as const;
const me = { selfId: 'u1', tiers };
const filters = (change: Partial<CustomerListFilters>) => ({
  ...defaultCustomerListFilters(),
  ...change,
});

const chipsOf = (given: CustomerListFilters) => conditionChips(CUSTOMER_CONDITIONS, given, tiers);

describe('the query of the customer list', () => {
  it('holds only what is set', () => {
    expect(customerListQuery(filters({}), '  ', me)).toEqual({ scope: 'ACCESSIBLE' });
    const all = filters({ dataScope: 'DEPT', owner: 'SELF', status: 'ACTIVE' });
    // The leading space is trimmed before the cut, so of 200 characters exactly 160 remain.
    expect(customerListQuery(all, ` ${'云'.repeat(200)}`, me)).toEqual({
      dataScope: 'DEPT',
      keyword: '云'.repeat(160),
      ownerUserId: 'u1',
      scope: 'ACCESSIBLE',
      status: 'ACTIVE',
    });
    // Without a known user id the condition on the owner is left out instead of being sent empty.
    expect(customerListQuery(all, '', { selfId: '', tiers })).not.toHaveProperty('ownerUserId');
  });

  it('knows no data scope in the pool, nor does the line of conditions', () => {
    const pool = filters({ dataScope: 'DEPT', scope: 'POOL' });
    expect(customerListQuery(pool, '', me)).toEqual({ scope: 'POOL' });
    const [chip, ...others] = chipsOf(pool);
    expect(chip?.label).toBe('范围：可领取公海');
    expect(others).toEqual([]);
    // The pool hides the department scope but does not erase it: with the pool chip removed, its
    // chip is back.
    const back = chip?.remove(pool);
    expect(back && chipsOf(back).map(({ label }) => label)).toEqual(['范围：本部门']);
  });
});

// A missing second value means that the figure sets no conditions at all; the empty object means
// the defaults. A metric alone gives the former, the scope TENANT the latter.
it.each<[Record<string, string>, Partial<CustomerListFilters>?]>([
  [{ metric: 'customers-active', source: 'overview' }],
  [{ owner: 'SELF' }, { owner: 'SELF' }],
  [
    { scope: 'DEPARTMENT', status: 'ACTIVE' },
    { dataScope: 'DEPT', status: 'ACTIVE' },
  ],
  [{ scope: 'TENANT' }, {}],
])('a figure of the overview with %j sets %j', (query, set) => {
  const entry = parseSalesListEntry(query, ['ACTIVE', 'INACTIVE']);
  expect(customerFiltersFromListEntry(entry, tiers)).toEqual(set && filters(set));
});
