import { encodePathSegment } from '../path-segment';
import type { CrmRequestConfig } from '../request';
import { CRM_TAKEOVER_CONFIG, mergeRequestConfig, requestClient } from '../request';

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

/** What a report is drawn up for */
export interface SalesReportRequest {
  /** The same key makes one report, however often it is sent. */
  idempotencyKey: string;
  /** `YYYY-MM-DD`, one of the days that it is about */
  referenceDate: string;
  reportType: SalesReportType;
  scope: AgentScope;
}

export interface SalesReportPage {
  items: SalesReportDraft[];
  total: number;
}

/** What the author explains of a report; its figures stay as the service wrote them. */
export interface SalesReportCommentary {
  notes: string;
  /** Of the last change */
  reason: string;
  /** The request that made it so; only in the answer to that request */
  requestId?: string;
  /** Moves on with each change. */
  revision: number;
}

export interface SalesReportCommentaryCommand extends Pick<
  SalesReportCommentary,
  'notes' | 'reason'
> {
  expectedRevision: number;
  requestId: string;
}

/** Names the explanation that the user saw. */
export interface SalesReportConfirmation {
  expectedRevision: number;
  requestId: string;
}

const path = '/v1/agent-drafts/sales-reports';
const service = { baseURL: '/crm-agent' };
/** That nothing is found is an answer, too. */
const lookUp = { ...service, ...CRM_TAKEOVER_CONFIG };
const reportPath = (draftId: string) => `${path}/${encodePathSegment(draftId)}`;

/** Pages count from 0. */
export function listSalesReportDraftsApi(
  params: { page: number; scope: AgentScope; size: number },
  config?: CrmRequestConfig,
): Promise<SalesReportPage> {
  return requestClient.get(path, mergeRequestConfig({ ...service, params }, config));
}

export function getSalesReportDraftApi(
  draftId: string,
  config?: CrmRequestConfig,
): Promise<SalesReportDraft> {
  return requestClient.get(reportPath(draftId), mergeRequestConfig(service, config));
}

export function createSalesReportDraftApi(request: SalesReportRequest): Promise<SalesReportDraft> {
  return requestClient.post(path, request, service);
}

/** The report that was drawn up with this key; 404 when there is none. */
export function getSalesReportOperationApi(key: string): Promise<SalesReportDraft> {
  return requestClient.get(`${path}/operation`, { ...lookUp, params: { key } });
}

export function confirmSalesReportDraftApi(
  draftId: string,
  confirmation: SalesReportConfirmation,
): Promise<SalesReportDraft> {
  return requestClient.post(`${reportPath(draftId)}/confirm`, confirmation, service);
}

export function getSalesReportCommentaryApi(draftId: string): Promise<SalesReportCommentary> {
  return requestClient.get(`${reportPath(draftId)}/commentary`, service);
}

export function submitSalesReportCommentaryApi(
  draftId: string,
  command: SalesReportCommentaryCommand,
): Promise<SalesReportCommentary> {
  return requestClient.post(`${reportPath(draftId)}/commentary`, command, service);
}

/** What that request made of the explanation; 404 when it never arrived. */
export function getSalesReportCommentaryReceiptApi(
  draftId: string,
  requestId: string,
): Promise<SalesReportCommentary> {
  const receipt = `commentary/receipts/${encodePathSegment(requestId)}`;
  return requestClient.get(`${reportPath(draftId)}/${receipt}`, lookUp);
}

export function getSalesReportHandoffApi(draftId: string): Promise<SalesReportHandoff> {
  return requestClient.get(`${reportPath(draftId)}/handoff`, service);
}
