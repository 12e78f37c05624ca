import type { Campaign, CampaignSubmission } from '@/api/sales/marketing';
import { formatDecimal, textOrDash } from '@/shared/display-format';

export function campaignBudget({ budget }: Pick<Campaign, 'budget'>): string {
  return Number.isFinite(budget) ? formatDecimal(budget) : '—';
}

/** Where the link was found that somebody signed up by. */
export function sourceMarks({ utmMedium, utmSource }: CampaignSubmission): string {
  return [utmSource, utmMedium].map((mark) => textOrDash(mark?.trim())).join(' / ');
}
