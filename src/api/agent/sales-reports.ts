import { encodePathSegment } from '../path-segment';
import { requestClient } from '../request';

/** Whose facts count */
export type AgentScope = 'SELF' | 'TENANT';
export type SalesReportType = 'DAILY' | 'WEEKLY';
/** What was confirmed never changes. */
export type SalesReportStatus = 'CONFIRMED' | 'DRAFT';

/** A fact as the service took it for a report */
export interface SalesReportEvidence {
  displayOrder: number;
  factsGeneratedAt: string;
  /** A metric or the kind of a matter */
  sourceKey: string;
  sourceType: 'SALES_APPROVAL' | 'SALES_METRIC' | 'TODO_SNAPSHOT' | 'WORKBENCH_COUNT';
}

/** A sales report that the service drew up, on natural days in Shanghai */
export interface SalesReportDraft {
  confirmedAt?: null | string;
  /** With codes that `localizeReportText` names */
  content: string;
  createdAt: string;
  endDateExclusive: string;
  evidence: SalesReportEvidence[];
  factsFingerprint: string;
  id: string;
  reportType: SalesReportType;
  ruleVersion: string;
  scope: AgentScope;
  startDate: string;
  status: SalesReportStatus;
  /** Who had it drawn up, and alone may confirm it */
  userId: string;
}

/** A confirmed report of one's own, as the beginning of a staff report */
export interface SalesReportHandoff {
  businessDate: string;
  /** With the same codes */
  content: string;
  periodType: SalesReportType;
  sourceDraftId: string;
  title: string;
}

const path = '/v1/agent-drafts/sales-reports';
const service = { baseURL: '/crm-agent' };

export function getSalesReportHandoffApi(draftId: string): Promise<SalesReportHandoff> {
  return requestClient.get(`${path}/${encodePathSegment(draftId)}/handoff`, service);
}
