/*
 * Puts reports and records into the words and number formats that people read. The functions
 * return new objects and leave the raw ones alone, which matters because a formatted amount is
 * text and no longer fit for comparing or calculating. They belong at the very end of the path to
 * an answer.
 */
import type { BiMetricReport } from '../../../src/api/bi/bi-analytics';
import type { BiAskDetailItem } from '../../../src/api/bi/data-questions';
import { VISIT_SATISFACTION_LABELS } from '../../../src/api/sales/trade-rules';
import { activityTypeLabel } from '../../../src/records/sales/follow-up-labels';
import { opportunityStageLabel } from '../../../src/records/sales/opportunity-stages';
import { crmEnumLabels } from '../../../src/shared/crm-enum';
import { groupedAmount } from '../../core/money';
import type { MetricRecord } from '../metrics/metric-records';

/**
 * One table serves several lists of codes; where two share a code, the later entry wins.
 */
const words: Readonly<Record<string, string>> = {
  ...crmEnumLabels('leadSource'),
  ...VISIT_SATISFACTION_LABELS,
  INACTIVE: '已停用',
  RECYCLED: '自动回收',
  RELEASED: '主动退回',
};

/** As people read it: amounts in groups of three, names in place of ids. Codes with words of the client's own stay. */
export function shownReport(
  report: BiMetricReport,
  nameOf: (userId: string) => string | undefined,
): BiMetricReport {
  const { definition, groups = [], query, value } = report;
  // Null passes through unformatted, so a missing value stays distinct from zero.
  const figure = <T extends null | number | string>(plain: T) =>
    definition.monetary && plain !== null ? groupedAmount(String(plain)) : plain;
  const named = (key: string) => {
    if (query.dimension === 'OWNER') return nameOf(key) ?? '未分配';
    // A code without a word here is shown as it is, and an empty one as not registered.
    return words[key] ?? (key || '未登记');
  };
  return {
    ...report,
    groups: groups.map((group) => ({
      ...group,
      key: named(group.key),
      value: figure(group.value),
    })),
    value: figure(value),
  };
}

/** With its unit, in a sentence */
export function figureOf({ definition, query, records, value }: BiMetricReport): string {
  // Zero is a real figure and goes on; only null means that there was nothing to measure.
  if (value === null) return '暂无样本';
  const { monetary, unit } = definition;
  return monetary
    ? `${groupedAmount(String(value))} ${query.currency}，共${records}笔`
    : `${value}${unit}`;
}

export function shownRecord(record: MetricRecord, monetary: boolean): BiAskDetailItem {
  const { day, id, label, value } = record;
  return {
    day,
    id,
    label: label || '—',
    status: statusOf(record),
    value: monetary ? groupedAmount(value) : value,
  };
}

/**
 * Which field is worded depends on the type: a follow-up shows its kind of activity, taken from
 * source. Visits and the default get fixed words without a look at status, which holds only while
 * the records handed in are completed or approved ones.
 */
function statusOf({ entityType, source, status }: MetricRecord): string {
  switch (entityType) {
    case 'CONTACT':
    case 'CUSTOMER': {
      return crmEnumLabels('customerStatus')[status] ?? status;
    }
    case 'FOLLOW_UP': {
      return activityTypeLabel(source);
    }
    case 'LEAD': {
      return crmEnumLabels('leadStatus')[status] ?? status;
    }
    case 'OPPORTUNITY': {
      return opportunityStageLabel(status);
    }
    case 'VISIT': {
      return '已完成';
    }
    default: {
      return '已通过';
    }
  }
}
