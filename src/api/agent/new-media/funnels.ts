/*
 * Supplies the conversion funnels to display: those served with the workspace or, when none came,
 * a zeroed placeholder for each standard window.
 */
import type { CohortFunnel, NewMediaWorkspace } from './workspace';

export const FUNNEL_WINDOWS = [14, 30, 60] as const;

const NO_RATE = '暂无可计算数据';

/** What a window shows while nothing was counted in it */
export const emptyFunnel = (windowDays: number): CohortFunnel => ({
  attendanceRateText: NO_RATE,
  attendedDemosCount: 0,
  bookingRateText: NO_RATE,
  bookingsCount: 0,
  closedDealsCount: 0,
  closeRateText: NO_RATE,
  knownCostYuan: '0.00',
  landingConversionRateText: NO_RATE,
  missingCostHint: '当前暂无已统计的推广支出记录',
  totalManualReviewMinutes: 0,
  unitValidLeadCostText: NO_RATE,
  validLeads: 0,
  validVisits: 0,
  windowDays,
});

export function funnelsOf(workspace: NewMediaWorkspace | undefined): readonly CohortFunnel[] {
  // An undefined workspace and an empty list both lead to placeholders of 14, 30 and 60 days; a
  // single served funnel replaces all three.
  const served = workspace?.cohortFunnels ?? [];
  return served.length > 0 ? served : FUNNEL_WINDOWS.map(emptyFunnel);
}
