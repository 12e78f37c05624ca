import type { ContentPeriodType } from '../../../src/api/office/office-content';
import { addDays, startOfWeek } from '../../../src/shared/date-range';

/** First and last day of the period that a day belongs to */
export function reportPeriod(type: ContentPeriodType, day: string): [string, string] {
  if (type === 'DAILY') return [day, day];
  if (type === 'WEEKLY') return [startOfWeek(day), addDays(startOfWeek(day), 6)];
  const first = `${day.slice(0, 8)}01`;
  const next = addDays(first, 31);
  return [first, addDays(`${next.slice(0, 8)}01`, -1)];
}
