/*
 * Checks how list filters become a service query and how the conditions of an overview figure
 * become filters.
 */
import { expect, it } from 'vitest';

import { parseSalesListEntry } from '@/records/sales/list-entry';

import { LEAD_STATUSES } from '../lead-filters';
import { defaultLeadFilters, leadFiltersFromListEntry, leadListQuery } from './lead-list-filters';
import type { LeadListFilters } from './lead-list-filters';

/**
 * A fixed day makes relative ranges give known dates.
 */
const who = { selfId: '2001', tiers: ['SELF'] as const, today: '2026-12-18' };

// A keyword of spaces is left out. The last seven days include today, hence the 12th to the 18th.
// The long keyword loses its leading space before the cut, so 160 full characters remain.
it.each<[Partial<LeadListFilters>, string, object]>([
  [{}, '  ', { deleted: false }],
  [{ lifecycle: 'DELETED' }, '', { deleted: true }],
  [{ lifecycle: 'DISABLED' }, '', { deleted: false, enabled: false }],
  [
    { created: { preset: 'last7' }, owner: 'SELF', status: 'NEW' },
    ` ${'检'.repeat(200)}`,
    {
      deleted: false,
      from: '2026-12-12',
      keyword: '检'.repeat(160),
      ownerUserId: '2001',
      status: 'NEW',
      to: '2026-12-18',
    },
  ],
])('asks the service for %j and "%s"', (filters, keyword, query) => {
  expect(leadListQuery({ ...defaultLeadFilters(), ...filters }, keyword, who)).toEqual(query);
});

it('takes the conditions of a figure; one that sets none changes nothing', () => {
  // Goes through the real entry parser, so the rows are written as the query of a link and cover
  // both steps.
  const asked = (query: Record<string, string>) =>
    leadFiltersFromListEntry(parseSalesListEntry(query, LEAD_STATUSES), ['SELF', 'DEPT']);
  expect(asked({ metric: 'leads-new', source: 'overview' })).toBeUndefined();
  expect(asked({ from: '2026-12-14', owner: 'SELF', to: '2026-12-18' })).toEqual({
    ...defaultLeadFilters(),
    created: { end: '2026-12-18', preset: 'custom', start: '2026-12-14' },
    owner: 'SELF',
  });
  // The widest scope of the user narrows nothing.
  expect(asked({ scope: 'DEPARTMENT' })).toEqual(defaultLeadFilters());
});
