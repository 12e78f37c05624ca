import type { SalesListEntryMetric } from '@/records/sales';

/** The figures of the overview that lead to this list. */
export const OPPORTUNITY_ENTRY_TITLES: Partial<Record<SalesListEntryMetric, string>> = {
  'opportunities-pipeline': '进行中商机',
  'opportunities-stage': '商机进展',
  'opportunities-won': '已赢单商机',
};
