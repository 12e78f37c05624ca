type Time<T> = (entry: T) => null | string | undefined;

/** By ISO times, compared as text; a later time decides where the first ones are equal. */
export function newestFirst<T>(entries: readonly T[], ...times: Time<T>[]): T[] {
  return [...entries].sort((left, right) => {
    const time = times.find((read) => (read(left) ?? '') !== (read(right) ?? ''));
    if (!time) return 0;
    return (time(left) ?? '') < (time(right) ?? '') ? 1 : -1;
  });
}
