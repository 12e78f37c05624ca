/** Whether two plain values say the same; files, functions and the like only equal themselves. */
export function sameContent(one: unknown, other: unknown): boolean {
  if (Object.is(one, other)) return true;
  if (Array.isArray(one) && Array.isArray(other)) {
    return one.length === other.length && one.every((entry, nth) => sameContent(entry, other[nth]));
  }
  if (!isPlain(one) || !isPlain(other)) return false;
  // A key without a value is not sent.
  const keys = new Set([...Object.keys(one), ...Object.keys(other)]);
  return [...keys].every((key) => sameContent(one[key], other[key]));
}

/** A copy that shares no list or plain object with the value. */
export function copyContent<T>(value: T): T {
  if (Array.isArray(value)) return value.map(copyContent) as T;
  if (!isPlain(value)) return value;
  return Object.fromEntries(
    Object.entries(value).map(([key, entry]) => [key, copyContent(entry)]),
  ) as T;
}

function isPlain(value: unknown): value is Record<string, unknown> {
  return (
    typeof value === 'object' && value !== null && Object.getPrototypeOf(value) === Object.prototype
  );
}
