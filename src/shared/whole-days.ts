/** What is wrong with a number of days, or an empty text. */
export const wholeDaysFault = (days: number, least: number, most: number): string =>
  Number.isInteger(days) && days >= least && days <= most
    ? ''
    : `须为 ${least} 至 ${most} 的整数。`;
