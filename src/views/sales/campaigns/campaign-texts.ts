/*
 * Writes the budget, the source marks and the result figures of a campaign as display texts. A
 * budget or cost that is no number becomes a dash.
 */
import type { Campaign, CampaignMetrics, CampaignSubmission } from '@/api/sales/marketing';
import type { Fact } from '@/components/state/fact';
import { formatDecimal, textOrDash } from '@/shared/display-format';

export function campaignBudget({ budget }: Pick<Campaign, 'budget'>): string {
  // `Number.isFinite` converts nothing, so 1200 shows as 1,200.00 while the string '1200' gives
  // the dash.
  return Number.isFinite(budget) ? formatDecimal(budget) : '—';
}

/** Where the link was found that somebody signed up by. */
export function sourceMarks({ utmMedium, utmSource }: CampaignSubmission): string {
  // Each mark gets its own fallback, so source stays before and medium after the slash even if one
  // is blank.
  return [utmSource, utmMedium].map((mark) => textOrDash(mark?.trim())).join(' / ');
}

/** What came of a campaign. */
export function campaignFigures(metrics: CampaignMetrics): Fact[] {
  const { budget, conversionRate, costPerLead, currency } = metrics;
  // Zero counts as an amount and is formatted; only null and undefined become the dash.
  const money = (amount: null | number | undefined) =>
    typeof amount === 'number' ? `${formatDecimal(amount)} ${currency}` : '—';
  const counts = {
    浏览: metrics.views,
    分享: metrics.shares,
    总留资: metrics.submissions,
    待处理: metrics.pendingSubmissions,
    已拒绝: metrics.rejectedSubmissions,
    已关联: metrics.linkedSubmissions,
    新增线索: metrics.convertedLeads,
  };
  // The counts keep the order in which they are written above. The rate arrives as a fraction:
  // 0.125 is shown as 12.50%.
  return [
    ...Object.entries(counts).map(([label, count]) => ({ label, value: String(count) })),
    { label: '新增线索率', value: `${(conversionRate * 100).toFixed(2)}%` },
    { label: '预算', value: money(budget) },
    { label: '每条新增线索成本', value: money(costPerLead) },
  ];
}
