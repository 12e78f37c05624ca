/*
 * Turns a desk's receipts, leads and spending into the figures of one funnel window. `funnelOf`
 * filters the entries by age and has `countPeople` reduce the leads to distinct persons, then
 * derives rates and cost per lead from those totals. Where a rate has nothing to divide by, the
 * text of the empty funnel stands in.
 */
import type { LeadIntent } from '../../../src/api/agent/new-media/distribution';
import { emptyFunnel } from '../../../src/api/agent/new-media/funnels';
import type { CohortFunnel } from '../../../src/api/agent/new-media/workspace';
import { groupedAmount, moneyText, sumOf } from '../../core/money';
import type { MediaDesk, StoredMediaLead } from './media-book';

const day = 24 * 60 * 60 * 1000;

/** Nobody counts twice who left a number or an address, and noise counts nowhere. */
export function countPeople(leads: readonly StoredMediaLead[]) {
  // A lead without a contact falls back to its own id and so counts as one person.
  const count = (counts: (intent: LeadIntent) => boolean) =>
    new Set(
      leads
        .filter(({ intentLevel }) => counts(intentLevel))
        .map(({ contact, id }) => contact || id),
    ).size;
  return {
    bookings: count((intent) => intent === 'EXPLICIT_INTENT'),
    people: count((intent) => intent !== 'INVALID_NOISE'),
  };
}

/** What receipts, leads and spending of the last days add up to */
export function funnelOf(desk: MediaDesk, windowDays: number, now: number): CohortFunnel {
  // An entry exactly `windowDays` old is already out.
  const recent = ({ at }: { at: number }) => at > now - windowDays * day;
  const receipts = desk.plans.flatMap((plan) => plan.receipts.filter(recent));
  const { bookings, people } = countPeople(desk.leads.filter(recent));
  const spending = desk.plans.flatMap((plan) => plan.spending.filter(recent));
  const total = (key: 'closedDeals' | 'demos' | 'visits') =>
    receipts.reduce((sum, receipt) => sum + receipt[key], 0);

  const validVisits = total('visits');
  const attendedDemosCount = total('demos');
  const closedDealsCount = total('closedDeals');
  const cost = sumOf(spending.map(({ amount }) => amount));
  const none = emptyFunnel(windowDays);
  const rate = (part: number, whole: number, otherwise: string) =>
    whole > 0 ? `${((part / whole) * 100).toFixed(2)}%` : otherwise;
  // Manual review minutes are summed over all plans, whatever the window. Cost per lead stays in
  // whole bigints and rounds half up: 1001 over 2 people gives (2002 + 2) / 4 = 501.
  return {
    attendanceRateText: rate(attendedDemosCount, bookings, none.attendanceRateText),
    attendedDemosCount,
    bookingRateText: rate(bookings, people, none.bookingRateText),
    bookingsCount: bookings,
    closedDealsCount,
    closeRateText: rate(closedDealsCount, attendedDemosCount, none.closeRateText),
    knownCostYuan: moneyText(cost),
    landingConversionRateText: rate(people, validVisits, none.landingConversionRateText),
    missingCostHint:
      cost > 0n ? '未计入内容制作、人工外呼与样件检测的成本。' : none.missingCostHint,
    totalManualReviewMinutes: desk.plans.reduce(
      (sum, plan) => sum + (plan.manualReviewMinutes ?? 0),
      0,
    ),
    unitValidLeadCostText:
      cost > 0n && people > 0
        ? `¥${groupedAmount(moneyText((cost * 2n + BigInt(people)) / BigInt(people * 2)))}/条`
        : none.unitValidLeadCostText,
    validLeads: people,
    validVisits,
    windowDays,
  };
}
