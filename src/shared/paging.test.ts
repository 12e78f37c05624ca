/*
 * Pins down the arithmetic of paging with small numbers that can be checked by hand. The tests
 * follow a page through its life: a size is snapped, the state becomes a request, the answer is
 * normalized for each way of paging, and the current page is corrected when the list shrinks or
 * the size changes. Each case calls pure functions, so no order or shared state matters between
 * tests.
 */
import { describe, expect, test } from 'vitest';

import {
  applyPageChange,
  clampPage,
  formatPageTotal,
  normalizePage,
  pageAfterEmptyResult,
  slicePage,
  snapPageSize,
  toPageRequest,
  ZERO_BASED_PAGE_CONVENTION,
} from './paging';

const offsets = { kind: 'offset', base: 0 } as const;
const cursors = { kind: 'cursor', base: 0 } as const;
/**
 * Row values equal their 1-based positions, so an expected slice shows directly which rows were
 * taken.
 */
const rows = (count: number) => Array.from({ length: count }, (_, index) => index + 1);

// Midpoints are the delicate cases: 15.9 is floored to 15, which ties between 10 and 20 and stays
// at 10, while 16 moves up. 0 and Infinity are no usable sizes, so the fallback decides, and after
// an unusable fallback the default of 20.
test.each([
  [15.9, undefined, 10],
  [16, undefined, 20],
  [35, undefined, 20],
  [36, undefined, 50],
  [75, undefined, 50],
  [1000, undefined, 100],
  ['50', undefined, 50],
  ['many', undefined, 20],
  [0, 50, 50],
  [Infinity, 0, 20],
])('a page size of %s (else %s) becomes %i', (requested, fallback, expected) => {
  expect(snapPageSize(requested, fallback)).toBe(expected);
});

test('each way of paging gets its own parameters', () => {
  const state = { current: 3, pageSize: 20 };
  expect(toPageRequest(state)).toEqual({ page: 3, size: 20 });
  expect(toPageRequest(state, ZERO_BASED_PAGE_CONVENTION)).toEqual({ page: 2, size: 20 });
  // Two full pages of 20 come before page 3, hence the offset 40.
  expect(toPageRequest(state, offsets)).toEqual({ limit: 20, offset: 40 });
  expect(toPageRequest(state, cursors)).toEqual({ limit: 20 });
  expect(toPageRequest(state, cursors, 'next')).toEqual({ cursor: 'next', limit: 20 });
  // Both values are repaired before sending: page 0 becomes 1, and 30 lies 10 from 20 but 20 from
  // 50.
  expect(toPageRequest({ current: 0, pageSize: 30 })).toEqual({ page: 1, size: 20 });
});

describe('an answer becomes one kind of page', () => {
  const state = { current: 3, pageSize: 20 };

  test('by page number', () => {
    const answer = { items: rows(20), page: 0, size: 20, total: 45 };
    // Page 0 of a zero-based service is page 1 here, and 1 * 20 < 45 leaves more to read.
    expect(normalizePage(answer, state, ZERO_BASED_PAGE_CONVENTION)).toMatchObject({
      current: 1,
      hasMore: true,
      totalKnown: true,
    });
    // Even a full page reports no further one when the answer lacks a total.
    expect(normalizePage({ items: rows(20), page: 1, size: 20 }, state)).toMatchObject({
      current: 1,
      hasMore: false,
      total: 0,
      totalKnown: false,
    });
  });

  test('by offset', () => {
    const answer = { items: [1], limit: 20, offset: 40, total: 41 };
    expect(normalizePage(answer, state, offsets)).toMatchObject({ current: 3, hasMore: false });
  });

  test('by cursor, with an estimated total', () => {
    const more = { items: rows(20), limit: 20, nextCursor: 'next' };
    // Two earlier pages of 20, these 20 rows and one for the promised next page give 61.
    expect(normalizePage(more, state, cursors)).toMatchObject({
      hasMore: true,
      nextCursor: 'next',
      total: 61,
      totalKnown: false,
    });
    expect(normalizePage({ items: rows(7), nextCursor: null }, state, cursors)).toMatchObject({
      hasMore: false,
      total: 47,
    });
    // A limit of 0 is present, so the state's 50 is not consulted; 0 is then unusable as a size
    // and the default 20 applies.
    expect(normalizePage({ limit: 0 }, { current: 1, pageSize: 50 }, cursors).pageSize).toBe(20);
  });

  test('without a list of items', () => {
    // The cast lets a malformed answer past the type checker, to show that a string never reaches
    // the caller as items.
    const broken = { items: 'none' as unknown as number[], page: 2, size: 20, total: 3 };
    expect(normalizePage(broken, state).items).toEqual([]);
    expect(normalizePage(null, state)).toMatchObject({ current: 3, items: [], total: 0 });
  });
});

test('the current page stays within the list', () => {
  expect(clampPage(5, 20, 41)).toBe(3);
  expect(clampPage(2, 20, 0)).toBe(1);
  expect(clampPage(-4, 20, 41)).toBe(1);
  // Page 9 is pulled back to page 3, the last of 45 rows, which holds only five.
  expect(slicePage(rows(45), { current: 9, pageSize: 20 })).toEqual([41, 42, 43, 44, 45]);
});

// Only the first case moves: 40 records fill two pages, so page 3 no longer exists. With 41
// records page 3 is still valid, and a first page, remaining rows or an empty list give no reason
// to leave.
test.each([
  [3, 40, 0, 2],
  [3, 41, 0, null],
  [1, 40, 0, null],
  [3, 40, 5, null],
  [3, 0, 0, null],
])('page %i of %i records with %i rows left leads to %s', (current, total, count, expected) => {
  expect(pageAfterEmptyResult({ current, pageSize: 20 }, total, count)).toBe(expected);
});

test('a new page size starts again at the first page', () => {
  const state = { current: 4, pageSize: 20 };
  expect(applyPageChange(state, 7, 20)).toEqual({ current: 7, pageSize: 20 });
  expect(applyPageChange(state, 7, 50)).toEqual({ current: 1, pageSize: 50 });
  // An unusable size counts as unchanged, so the requested page 7 survives.
  expect(applyPageChange(state, 7, 0)).toEqual({ current: 7, pageSize: 20 });
});

test('the total is never negative', () => {
  expect(formatPageTotal(128)).toBe('共 128 条');
  expect(formatPageTotal(-3)).toBe('共 0 条');
});
