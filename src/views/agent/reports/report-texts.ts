/*
 * Gives the report pages their wording for scope, type, period and status, and the check that an
 * answer is a whole report.
 */
import type {
  AgentScope,
  SalesReportDraft,
  SalesReportStatus,
  SalesReportType,
} from '@/api/agent/sales-reports';
import type { CrmEnumEntry } from '@/shared/crm-enum';

export const AGENT_SCOPE_SHORT_LABELS: Readonly<Record<AgentScope, string>> = Object.freeze({
  SELF: '本人',
  TENANT: '本租户',
});

/**
 * Whatever is not WEEKLY reads as a daily report.
 */
export const reportTypeLabel = (type: SalesReportType): string =>
  type === 'WEEKLY' ? '销售周报' : '销售日报';

/** Half an answer is none. */
export const isReport = ({ evidence, id }: SalesReportDraft): boolean =>
  Boolean(id) && Array.isArray(evidence);

/**
 * From 06-01 to 06-08 covers seven days, the last being 06-07.
 */
export const reportPeriod = ({ endDateExclusive, startDate }: SalesReportDraft): string =>
  `${startDate} 至 ${endDateExclusive}（不含结束日）`;

/**
 * Any status but CONFIRMED is shown as a draft that still waits.
 */
export function reportStatusEntry(status: SalesReportStatus): CrmEnumEntry {
  const confirmed = status === 'CONFIRMED';
  const label = confirmed ? '已确认' : '待确认草稿';
  return Object.freeze({
    description: `状态为“${label}”`,
    known: true,
    label,
    semantic: confirmed ? 'success' : 'warning',
  });
}
