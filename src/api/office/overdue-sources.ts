import { shanghaiToday } from '@/shared/date-range';

import type { BusinessSource } from './business-events';

/** Whether the time has gone at which it should have been done; its event then starts when the user says. */
export function isOverdueSource(
  { dueAt, dueDate }: Pick<BusinessSource, 'dueAt' | 'dueDate'>,
  now = Date.now(),
): boolean {
  return dueAt ? Date.parse(dueAt) < now : Boolean(dueDate) && String(dueDate) < shanghaiToday(now);
}
