/*
 * Turns metric report keys and values into words for display. Group keys are translated according
 * to the query's dimension, and titles join the metric's name with its value and unit.
 */
import type { BiMetricReport } from '@/api/bi/bi-analytics';
import { activityTypeLabel, ACTIVITY_TYPE_OPTIONS } from '@/records/sales/follow-up-labels';
import { OPPORTUNITY_STAGE_LABELS } from '@/records/sales/opportunity-stages';
import { crmEnumLabels } from '@/shared/crm-enum';

/**
 * Later entries win where keys coincide: stage labels over lead labels, and the three written here
 * over both.
 */
const QUERY_GROUP_STATUS_LABELS: Readonly<Record<string, string>> = {
  ...crmEnumLabels('leadStatus'),
  ...OPPORTUNITY_STAGE_LABELS,
  ACTIVE: '有效',
  APPROVED: '已批准',
  COMPLETED: '已完成',
};

/** A group in words; what has none shows as it came. */
export function groupLabel({ definition, query }: BiMetricReport, key: string): string {
  if (query.dimension === 'STATUS') return QUERY_GROUP_STATUS_LABELS[key] ?? key;
  // Only for this metric is a source looked up among the activity types; for others the key is
  // shown as it is.
  const isKind = query.dimension === 'SOURCE' && definition.code === 'FOLLOW_UP_COUNT';
  const known = isKind && ACTIVITY_TYPE_OPTIONS.some(({ value }) => value === key);
  return known ? activityTypeLabel(key) : key;
}

/** "新增线索 · 21条"; an amount has its currency in the conditions. */
export function reportTitle({ definition: { name, unit }, value }: BiMetricReport): string {
  // Only null means no sample; a value of 0 is shown as a number.
  if (value === null) return `${name} · 暂无样本`;
  return `${name} · ${value}${unit === '金额' ? '' : unit}`;
}
