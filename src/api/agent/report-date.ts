import { isDateText } from '@/shared/date-range';

/** A report tells what has happened. */
export function reportDateFault(referenceDate: unknown, today: string): string {
  if (!isDateText(referenceDate)) return '请选择有效的统计日期。';
  return referenceDate > today ? '请选择今天或更早的统计日期。' : '';
}
