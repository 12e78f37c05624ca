/*
 * Shapes a sales report for the mobile pages: a card for the list, field rows for the detail view
 * and labelled rows for its evidence. The functions keep no state and take their wording from the
 * report texts and shared formatters. Card and detail use the same `period`, so a report's dates
 * read alike in both.
 */
import { describeEvidence } from '@/api/agent/report-text';
import type { SalesReportDraft } from '@/api/agent/sales-reports';
import type { MobileFieldItem } from '@/components/mobile/detail';
import type { RecordCard } from '@/records/mobile/list/record-card';
import { textOrDash } from '@/shared/display-format';
import { formatShanghaiDateTime } from '@/shared/shanghai-time';
import { formatExclusiveDateRange } from '@/shell/desktop-viewing';

import { AGENT_SCOPE_SHORT_LABELS, reportStatusEntry, reportTypeLabel } from '../report-texts';

/**
 * The end date is the first day outside the period. A missing date reaches the formatter as an
 * empty string.
 */
const period = ({ endDateExclusive, startDate }: SalesReportDraft) =>
  formatExclusiveDateRange(startDate ?? '', endDateExclusive ?? '');

/**
 * A scope without a label goes through `textOrDash`, so the row keeps its place.
 */
export function salesReportCard(report: SalesReportDraft): RecordCard {
  return {
    fields: [
      { label: '统计期间', numeric: true, value: period(report) },
      { label: '事实范围', value: textOrDash(AGENT_SCOPE_SHORT_LABELS[report.scope]) },
      { label: '生成时间', numeric: true, value: formatShanghaiDateTime(report.createdAt) },
    ],
    status: reportStatusEntry(report.status),
    tags: [],
    title: reportTypeLabel(report.reportType),
  };
}

/**
 * The rule version is trimmed first, so one of mere spaces is treated like an empty one.
 */
export const salesReportDetailFields = (report: SalesReportDraft): MobileFieldItem[] => [
  { label: '统计期间（北京时间）', numeric: true, value: period(report), wide: true },
  { label: '事实范围', value: textOrDash(AGENT_SCOPE_SHORT_LABELS[report.scope]) },
  { label: '规则版本', numeric: true, value: textOrDash(report.ruleVersion?.trim()) },
];

/** Where the facts of a report come from, in its own order */
export const reportEvidenceRows = ({ evidence = [] }: SalesReportDraft) =>
  [...evidence]
    .sort((one, other) => one.displayOrder - other.displayOrder)
    .map(({ displayOrder, sourceKey, sourceType }) => ({
      key: `${displayOrder}:${sourceType}:${sourceKey}`,
      label: describeEvidence(sourceType, sourceKey),
    }));
