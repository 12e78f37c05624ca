/**
 * Translates between the client's paging, which counts pages from 1 with a few fixed sizes, and
 * services that page by number, offset or cursor. A state goes out through `toPageRequest`, and
 * the answer comes back through `normalizePage`; both must be given the same convention, or page
 * numbers shift. Unusable numbers are replaced by defaults rather than thrown. The remaining
 * functions keep the current page valid when totals, sizes or local lists change. Nothing here
 * holds state: callers store the result themselves. The sizes must stay in ascending order, since
 * ties are settled by position.
 */
export const PAGE_SIZES = [10, 20, 50, 100] as const;
export type PageSize = (typeof PAGE_SIZES)[number];

const DEFAULT_PAGE_SIZE: PageSize = 20;

/** How a service pages its lists; `base` is the number of its first page. */
export interface PageConvention {
  base: 0 | 1;
  kind: 'cursor' | 'offset' | 'page';
}

/**
 * Frozen because one object serves as the default argument of every call; a change to it would
 * alter them all.
 */
export const PAGE_CONVENTION: PageConvention = Object.freeze({ kind: 'page', base: 1 });
export const ZERO_BASED_PAGE_CONVENTION: PageConvention = Object.freeze({ kind: 'page', base: 0 });

/** The client's own paging: pages count from 1, the size is one of `PAGE_SIZES`. */
export interface PageState {
  current: number;
  pageSize: number;
}

export interface PageResponse<T> {
  items: T[];
  page: number;
  size: number;
  total: number;
}

interface OffsetResponse<T> {
  items: T[];
  limit: number;
  offset: number;
  total: number;
}

interface CursorResponse<T> {
  items: T[];
  limit?: number;
  more?: boolean;
  nextCursor?: string | null;
}

/**
 * Every field is optional, so one type covers all three kinds of answer and each field has to be
 * checked before use.
 */
export type ServerPage<T> = Partial<CursorResponse<T> & OffsetResponse<T> & PageResponse<T>>;

export type PageRequest =
  | { cursor?: string; limit: number }
  | { limit: number; offset: number }
  | { page: number; size: number };

export interface NormalizedPage<T> {
  current: number;
  hasMore: boolean;
  items: T[];
  /**
   * Left out entirely, not set to undefined, when the answer has no cursor.
   */
  nextCursor?: string;
  pageSize: PageSize;
  /** An estimate, one more than what was seen, when `totalKnown` is false. */
  total: number;
  /**
   * Cursor pages report false in every case, even on the last page.
   */
  totalKnown: boolean;
}

/** The nearest allowed size; a tie keeps the smaller one. */
export function snapPageSize(requested: unknown, fallback: unknown = DEFAULT_PAGE_SIZE): PageSize {
  const wanted = positiveWhole(requested) ?? positiveWhole(fallback) ?? DEFAULT_PAGE_SIZE;
  // The strict comparison keeps the earlier, smaller size on a tie: for 35 both 20 and 50 are 15
  // away, and 20 stays.
  return PAGE_SIZES.reduce((best, size) =>
    Math.abs(size - wanted) < Math.abs(best - wanted) ? size : best,
  );
}

export function toPageRequest(
  state: PageState,
  convention: PageConvention = PAGE_CONVENTION,
  cursor?: string | null,
): PageRequest {
  const page = pageNumber(state.current);
  const size = snapPageSize(state.pageSize);
  // The page number is not sent here, so the caller must keep the cursor of the previous answer;
  // without one, or with an empty one, the request asks for the start of the list.
  if (convention.kind === 'cursor') return cursor ? { cursor, limit: size } : { limit: size };
  if (convention.kind === 'offset') return { limit: size, offset: (page - 1) * size };
  return { page: page - 1 + convention.base, size };
}

export function normalizePage<T>(
  answer: ServerPage<T> | null | undefined,
  state: PageState,
  convention: PageConvention = PAGE_CONVENTION,
): NormalizedPage<T> {
  const items = Array.isArray(answer?.items) ? answer.items : [];
  const asked = pageNumber(state.current);
  if (convention.kind === 'cursor') return cursorPage(answer, items, asked, state);

  const offsetKind = convention.kind === 'offset';
  // The size the service reports wins over the requested one, because the page is computed from
  // it. Only a missing value falls back to the state; an unusable one such as 0 becomes the
  // default.
  const pageSize = snapPageSize((offsetKind ? answer?.limit : answer?.size) ?? state.pageSize);
  // An offset inside a page counts as that page: 45 with size 20 gives floor(2.25) + 1 = 3. A
  // missing or negative offset is replaced by the one that was asked for, which leads back to the
  // asked page.
  const current = offsetKind
    ? Math.floor(answeredOffset(answer?.offset, (asked - 1) * pageSize) / pageSize) + 1
    : typeof answer?.page === 'number'
      ? pageNumber(answer.page - convention.base + 1)
      : asked;
  const totalKnown = typeof answer?.total === 'number';
  const total = typeof answer?.total === 'number' ? answer.total : 0;
  // An unknown total is 0 here, so `hasMore` is then false however many items arrived.
  return { current, hasMore: current * pageSize < total, items, pageSize, total, totalKnown };
}

export function clampPage(current: unknown, pageSize: number, total: number): number {
  // The inner limits prevent a negative total and a division by zero; the outer one leaves an
  // empty list with page 1.
  const lastPage = Math.max(1, Math.ceil(Math.max(0, total) / Math.max(1, pageSize)));
  return Math.min(pageNumber(current), lastPage);
}

/** Where to go when a delete emptied the page just read, or null to stay. */
export function pageAfterEmptyResult(
  state: PageState,
  total: number,
  itemCount: number,
): null | number {
  // A total of 0 stays put, as there is no fuller page to go to.
  if (itemCount > 0 || total <= 0 || state.current <= 1) return null;
  const page = clampPage(state.current, state.pageSize, total);
  return page === state.current ? null : page;
}

/** A changed page size always starts again at page 1. */
export function applyPageChange(state: PageState, page: unknown, pageSize: unknown): PageState {
  // An unusable new size falls back to the present one, so it does not throw the user back to page
  // 1.
  const size = snapPageSize(pageSize, state.pageSize);
  return size === state.pageSize
    ? { current: pageNumber(page), pageSize: size }
    : { current: 1, pageSize: size };
}

export function slicePage<T>(list: readonly T[], state: PageState): T[] {
  // The size is snapped before clamping, so that the last page and the slice bounds rest on the
  // same number.
  const size = snapPageSize(state.pageSize);
  const page = clampPage(state.current, size, list.length);
  return list.slice((page - 1) * size, page * size);
}

export function formatPageTotal(count: number): string {
  return `共 ${Math.max(0, count)} 条`;
}

function cursorPage<T>(
  answer: ServerPage<T> | null | undefined,
  items: T[],
  current: number,
  state: PageState,
): NormalizedPage<T> {
  const pageSize = snapPageSize(answer?.limit ?? state.pageSize);
  const nextCursor = answer?.nextCursor ?? undefined;
  const hasMore = answer?.more === true || Boolean(nextCursor);
  // Counts full pages before this one, then the items here, plus one if more follow: page 3 with 7
  // items of 20 and no more gives 40 + 7 = 47.
  const total = (current - 1) * pageSize + items.length + (hasMore ? 1 : 0);
  return {
    current,
    hasMore,
    items,
    pageSize,
    total,
    totalKnown: false,
    ...(nextCursor === undefined ? {} : { nextCursor }),
  };
}

/**
 * NaN fails the comparison too and yields the expected offset.
 */
function answeredOffset(offset: unknown, expected: number): number {
  return typeof offset === 'number' && offset >= 0 ? offset : expected;
}

function pageNumber(value: unknown): number {
  return positiveWhole(value) ?? 1;
}

/**
 * Text is converted first, so '50' counts as 50. Fractions are floored only after the check, so
 * 2.9 gives 2 but 0.9 gives undefined, never 0.
 */
function positiveWhole(value: unknown): number | undefined {
  const number = typeof value === 'string' ? Number(value) : value;
  return typeof number === 'number' && Number.isFinite(number) && number >= 1
    ? Math.floor(number)
    : undefined;
}
