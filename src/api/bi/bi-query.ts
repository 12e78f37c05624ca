/*
 * Checks and builds the period, scope and currency of a query; the end day is exclusive
 * throughout.
 */
import { addMonths, daysBetween } from '@/shared/date-range';

import type { BiQuery, BiScope } from './bi-analytics';

const longestPeriod = 366;
const scopes: readonly unknown[] = ['DEPARTMENT', 'SELF', 'TENANT'] satisfies BiScope[];

/** Owner, classification and grouping are the service's to judge. */
export function isValidBiQuery({ currency, end, scope, start }: BiQuery): boolean {
  // Dates that give no difference count as 0 days and so fail the lower bound, as does an end
  // equal to the start.
  const days = daysBetween(start, end) ?? 0;
  return days > 0 && days <= longestPeriod && /^[A-Z]{3}$/.test(currency) && scopes.includes(scope);
}

/** One whole calendar month (`YYYY-MM`). */
export function biMonthQuery(month: string, scope: BiScope, currency: string): BiQuery {
  if (!/^\d{4}-\d{2}$/.test(month)) throw new Error('请选择有效月份');
  const [year, number] = month.split('-').map(Number);
  // `2026-00` has the right shape but is stopped here, because 0 is falsy.
  if (!year || !number || number > 12) throw new Error('月份无效');
  const end = `${addMonths(month, 1)}-01`;
  return { currency, dimension: 'NONE', end, scope, start: `${month}-01` };
}
