/*
 * Follows links through both steps, from address to filters and from filters to list query. A
 * status outside the list below is dropped, while PIPELINE becomes a flag and is not sent as a
 * status.
 */
import { expect, test } from 'vitest';

import { subrecordFiltersOf, subrecordQuery } from './subrecord-filters';

const statuses = ['PROSPECTING', 'WON'];
const selfId = 'self';

test.each([
  [{}, {}],
  [
    { customerId: 'c', owner: 'SELF' },
    { customerId: 'c', ownerUserId: selfId },
  ],
  [{ status: 'PIPELINE' }, { pipeline: true }],
  [
    { pipeline: 'true', status: 'WON' },
    { pipeline: true, status: 'WON' },
  ],
  [{ status: 'DELETED' }, {}],
  [{ scope: 'DEPARTMENT' }, { dataScope: 'DEPT' }],
])('a link with %o asks for %o', (link, asked) => {
  const filters = subrecordFiltersOf(link, { kind: 'opportunities', selfId, statuses });
  expect(subrecordQuery(filters, ['SELF', 'DEPT', 'TENANT'])).toEqual(asked);
});
