/** Whether a typed text is a whole number from 1 to the most. */
export const isWholeWithin = (typed: string, most: number): boolean =>
  /^\d+$/.test(typed.trim()) && Number(typed) >= 1 && Number(typed) <= most;

/** When what is allowed for so many days ends */
export const daysFromNow = (days: string): string =>
  new Date(Date.now() + Number(days) * 24 * 60 * 60 * 1000).toISOString();
