/** One value as one segment of a service path; throws for what would change the path itself. */
export function encodePathSegment(value: number | string): string {
  const text = String(value);
  if (text === '' || text === '.' || text === '..') throw new TypeError('地址中的编号无效');
  return encodeURIComponent(text);
}

/** A record id taken from a route's query, or none when the value is no plain id. */
export function plainRecordId(value: unknown): string | undefined {
  const first: unknown = Array.isArray(value) ? value[0] : value;
  return typeof first === 'string' && /^[\w-]+$/.test(first) ? first : undefined;
}
