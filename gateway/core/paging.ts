const positive = (value: null | string, fallback: number) => {
  const number = Math.floor(Number(value));
  return Number.isFinite(number) && number >= 1 ? number : fallback;
};

/** `page` and `size`, pages counted from `base`. */
export function pageOf<T>(items: readonly T[], query: URLSearchParams, base: 0 | 1 = 1) {
  const size = positive(query.get('size'), 20);
  const index = positive(query.get('page'), base) - base;
  return {
    items: items.slice(index * size, (index + 1) * size),
    page: index + base,
    size,
    total: items.length,
  };
}

/** The cursor names the last item given, so that new items on top shift nothing. */
export function cursorPageOf<T>(
  items: readonly T[],
  query: URLSearchParams,
  idOf: (item: T) => string,
) {
  const limit = positive(query.get('limit'), 20);
  const cursor = query.get('cursor');
  const start = cursor ? items.findIndex((item) => idOf(item) === cursor) + 1 : 0;
  const page = items.slice(start, start + limit);
  const more = start + limit < items.length;
  const last = page.at(-1);
  return { items: page, limit, more, nextCursor: more && last ? idOf(last) : null };
}
