/*
 * Checks the query that carries a dashboard figure to a list: written and read back, cleaned of
 * bad values, and put into words above the list. The last test covers links to a single record,
 * which share the address with those keys.
 */
import { describe, expect, it } from 'vitest';

import {
  allowedStatusQuery,
  buildSalesListEntry,
  listEntryOwner,
  listEntrySourceNote,
  parseSalesListEntry,
  routeRecordId,
  stripSalesRouteQuery,
} from '.';

const customerStatuses = ['ACTIVE', 'INACTIVE'];
const opportunityStatuses = ['PIPELINE', 'WON', 'LOST'];
const asOf = '2026-12-18T01:30:00Z';

describe('a list opened from a dashboard', () => {
  // The value 0 matters here: a check for truthiness on the way would lose it, while an absent
  // value has to stay absent.
  it('reads back what the dashboard wrote', () => {
    const { path, query } = buildSalesListEntry({
      created: { from: '2026-12-14', to: '2026-12-18' },
      path: '/sales/leads',
      scope: 'DEPARTMENT',
      source: { asOf, metric: 'leads-week', value: 0 },
      status: 'WON',
    });
    expect(path).toBe('/sales/leads');
    expect(parseSalesListEntry(query, opportunityStatuses)).toEqual({
      created: { from: '2026-12-14', to: '2026-12-18' },
      ownerSelf: false,
      scope: 'DEPARTMENT',
      source: { asOf, metric: 'leads-week', value: 0 },
      status: 'WON',
    });
    // SELF travels as the owner key instead of a scope, and becomes a user id only when the reader
    // supplies one.
    const own = parseSalesListEntry(buildSalesListEntry({ path, scope: 'SELF' }).query, []);
    expect(listEntryOwner(own, 'u1')).toBe('u1');
  });

  it('drops what is malformed or not for this list', () => {
    const read = (query: Record<string, string>, allowed = customerStatuses) =>
      parseSalesListEntry(query, allowed);
    // With both keys present the scope wins, so the list is not narrowed to the user as well.
    expect(read({ owner: 'SELF', scope: 'TENANT' })).toMatchObject({
      ownerSelf: false,
      scope: 'TENANT',
    });
    // LOST is no customer status, and the pipeline flag counts only where PIPELINE is among the
    // allowed ones.
    expect(read({ pipeline: 'true', status: 'LOST' }).status).toBe('');
    expect(read({ pipeline: 'true' }, opportunityStatuses).status).toBe('PIPELINE');
    expect(read({ from: '2026-12-18', to: '2026-12-14' }).created).toBeNull();
    // Days need two digits for month and day, because the range is compared as text.
    expect(read({ from: '2026-2-1', to: '2026-12-14' }).created).toBeNull();
    expect(read({ metric: 'profit', source: 'overview' }).source).toBeNull();
    // A bad detail is dropped without losing the source: 1e3 would convert to 1000 but is not made
    // of digits alone, and x is no date.
    const doubtful = { asOf: 'x', metric: 'leads-new', metricValue: '1e3', source: 'overview' };
    expect(read(doubtful).source).toEqual({ metric: 'leads-new' });
  });

  it('says where it came from and whether its total still fits', () => {
    const entry = parseSalesListEntry(
      { asOf, metric: 'leads-new', metricValue: '12', source: 'overview' },
      [],
    );
    // 01:30 UTC is 09:30 in Shanghai, eight hours ahead.
    const note = '来自今日经营：待跟进线索，截至 09:30 为 12 条';
    expect(listEntrySourceNote(entry, '待跟进线索', 12)).toBe(note);
    expect(listEntrySourceNote(entry, '待跟进线索', 10)).toBe(`${note}；当前列表共 10 条`);
    expect(listEntrySourceNote(entry, '')).toBe('');
  });
});

it('takes the record of a link from the address and leaves the rest', () => {
  const query = { recordId: 'r', recordType: 'OPPORTUNITY', tab: 'all' };
  expect(routeRecordId(query, 'opportunities')).toBe('r');
  expect(routeRecordId(query, 'contacts')).toBe('');
  // An entityId is taken even though the recordType names another kind; recordId counts only for
  // its own kind.
  expect(routeRecordId({ ...query, entityId: 'e' }, 'contacts')).toBe('e');
  expect(stripSalesRouteQuery({ ...query, metric: 'x', status: 'WON' })).toEqual({ tab: 'all' });
  expect(allowedStatusQuery({ status: 'LOST' }, customerStatuses)).toBe('');
});
