/** Runs on from the moment it was set to. */
export function createClock(start?: Date | number) {
  let shift = 0;
  const set = (at: Date | number) => {
    shift = Number(at) - Date.now();
  };
  if (start !== undefined) set(start);
  const now = () => Date.now() + shift;
  return {
    advance: (milliseconds: number) => {
      shift += milliseconds;
    },
    iso: () => new Date(now()).toISOString(),
    now,
    set,
  };
}
