/** Filters are plain data; going through text also drops keys without a value. */
export function plainCopy<T>(value: T): T {
  return JSON.parse(JSON.stringify(value)) as T;
}

export function samePlain(one: unknown, other: unknown): boolean {
  return JSON.stringify(one) === JSON.stringify(other);
}
