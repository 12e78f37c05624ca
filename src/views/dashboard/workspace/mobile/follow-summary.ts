/*
 * Condenses a workbench answer into payment and visit figures, and words a single day relative to
 * today. Each due instant becomes a Shanghai day first; from then on days are compared and sorted
 * as plain date text. Counts, the next visit and the oldest overdue visit all come from those
 * sorted lists.
 */
import type { SalesWorkbenchSnapshot } from '@/api/sales/sales-workbench';
import { addDays, daysBetween, isDateText, startOfWeek, WEEKDAYS } from '@/shared/date-range';
import { shanghaiDayOf } from '@/shared/shanghai-time';

/** What is due of payments and return visits. */
export interface FollowSummary {
  paymentApproval: number;
  paymentOverdue: number;
  /** Instalments, by the day on which they fall due */
  payments: readonly { day: string; id: string; reference: string }[];
  truncated: boolean;
  visitNext?: { day: string; reference: string };
  visitOverdue: number;
  /**
   * Counted from the earliest overdue visit, not summed: one due on the 15th gives 3 on the 18th.
   */
  visitOverdueDays: number;
  visitWeek: number;
}

/** With an owner, only that user's items of a wider answer count. */
export function summarizeWorkbench(
  { items, scope, truncated }: Pick<SalesWorkbenchSnapshot, 'items' | 'scope' | 'truncated'>,
  today: string,
  ownerUserId = '',
): FollowSummary {
  // An answer of scope SELF is taken whole, even when an owner is given.
  const picked = scope !== 'SELF' && ownerUserId !== '';
  const counted = items
    .filter((item) => !picked || item.ownerUserId === ownerUserId)
    .map(({ dueAt, entityId: id, reference, type }) => ({
      day: shanghaiDayOf(dueAt),
      id,
      reference,
      type,
    }));
  // filter makes a new array, so sorting leaves counted as it was. The earliest day comes first,
  // on which week[0] and overdueVisits[0] rely.
  const of = (type: (typeof counted)[number]['type']) =>
    counted
      .filter((item) => item.type === type)
      .sort((one, other) => (one.day < other.day ? -1 : Number(one.day > other.day)));
  // As text, an empty day is less than any date, so without the first test it would count as
  // overdue.
  const isOverdue = ({ day }: { day: string }) => day !== '' && day < today;

  const payments = of('PAYMENT_PLAN_DUE');
  const visits = of('CUSTOMER_VISIT_DUE');
  const overdueVisits = visits.filter(isOverdue);
  // For Friday 2026-12-18 the week starts on the 14th and ends on the 20th; visits from the 18th
  // to the 20th count.
  const sunday = addDays(startOfWeek(today), 6);
  const week = visits.filter(({ day }) => day >= today && day <= sunday);
  return {
    paymentApproval: of('PAYMENT_APPROVAL_PENDING').length,
    paymentOverdue: payments.filter(isOverdue).length,
    payments,
    truncated,
    visitNext: week[0],
    visitOverdue: overdueVisits.length,
    visitOverdueDays: daysBetween(overdueVisits[0]?.day ?? '', today) ?? 0,
    visitWeek: week.length,
  };
}

export function relativeDayLabel(day: string, today: string): string {
  if (day === today) return '今天';
  if (day === addDays(today, 1)) return '明天';
  // A date without a time is parsed as midnight UTC, so getUTCDay gives its weekday in whatever
  // time zone the code runs. Text that is no date comes back unchanged.
  return isDateText(day) ? (WEEKDAYS[new Date(day).getUTCDay()] ?? day) : day;
}
