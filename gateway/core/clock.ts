/** By how much the clock of a device may be wrong before its present is refused as the future or the past */
export const CLOCK_SLACK = 5 * 60_000;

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
