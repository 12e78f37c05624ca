import { encodePathSegment } from '../path-segment';
import { panelRequestClient } from '../request';

export type OperatorStageCode =
  | 'AFTER_SALES'
  | 'BILLING_FINANCE'
  | 'COMMERCE_CONTRACT'
  | 'CSM_ONBOARDING'
  | 'INTAKE_TRIAGE'
  | 'MARKETING';

/** What a person has to approve before the operator goes on */
export type OperatorGateType =
  | 'APPROVE_CONTRACT_SCAN'
  | 'CONFIRM_BANK_REMITTANCE'
  | 'CONVERT_QUALIFIED_LEAD_BUNDLE'
  | 'ISSUE_INVOICE'
  | 'PUBLISH_CAMPAIGN_DRAFT'
  | 'RESOLVE_SERVICE_TICKET';

/** What the operator does by itself, what it does within limits, and what a person decides */
type OperatorTier = 'TIER_1_AUTONOMOUS' | 'TIER_2_GUARDED' | 'TIER_3_HUMAN_GATE';

export interface OperatorStage {
  autonomyPolicy: string;
  highlightText: string;
  pendingCount: number;
  specialistName: string;
  stageCode: OperatorStageCode;
  stageName: string;
  statusBadge: string;
}

export interface OperatorRun {
  startedAt: string;
  status: string;
  summaryText: string;
}

export interface OperatorGateApproval {
  actionTier: OperatorTier;
  actionType: OperatorGateType;
  /** `AI_SESSION` when a specialist's session wrote the draft, else it was put together of facts */
  aiDraftSource?: string;
  aiDraftText?: null | string;
  /** Another one once the record says something else */
  factVersion?: string;
  id: string;
  /** Why this user cannot decide about it */
  obstacle?: string;
  rationaleSummary: string;
  targetId: string;
  title: string;
}

export interface OperatorLedgerEntry {
  actionTier: OperatorTier;
  createdAt: string;
  executionState: string;
  id: string;
  summaryText: string;
  targetType: string;
}

export interface OperatorOrchestrationWorkspace {
  /** The newest first */
  actionLedger: OperatorLedgerEntry[];
  controlledManifestVersion?: string;
  controlledSkillId?: string;
  operatorAuthorized: boolean;
  pendingApprovals: OperatorGateApproval[];
  /** The newest first */
  recentRuns: OperatorRun[];
  stages: OperatorStage[];
}

export interface OperatorSweep {
  autoOnboardPaidOrders: boolean;
  autoRoutePendingIntakes: boolean;
  autoSyncSupportTickets: boolean;
  generateAiTriageDrafts: boolean;
  requestId: string;
}

/** What is not needed is left out. */
export interface OperatorDecision {
  approved: boolean;
  bankSerialNo?: string;
  decisionNote?: string;
  /** Of what was on show: the decision holds for nothing else. */
  factVersion?: string;
  invoiceNo?: string;
  requestId: string;
  resolutionSummary?: string;
  /** How the customer took it, in the codes of return visits */
  satisfaction?: string;
}

export interface OperatorDraftRequest {
  operatorHint?: string;
  requestId: string;
}

export type OperatorDraft = Pick<OperatorGateApproval, 'aiDraftSource' | 'aiDraftText'>;

const root = '/v1/assistant/commander/operator-orchestration';
const service = { baseURL: '/crm-agent', timeout: 35_000 };
const gatePath = (id: string) => `${root}/approvals/${encodePathSegment(id)}`;

export function getOperatorWorkspaceApi(): Promise<OperatorOrchestrationWorkspace> {
  return panelRequestClient.get(`${root}/workspace`, service);
}

export function runOperatorSweepApi(
  sweep: OperatorSweep,
): Promise<Pick<OperatorRun, 'summaryText'>> {
  return panelRequestClient.post(`${root}/runs`, sweep, service);
}

export function decideOperatorGateApi(
  approvalId: string,
  decision: OperatorDecision,
): Promise<Pick<OperatorGateApproval, 'title'>> {
  return panelRequestClient.post(`${gatePath(approvalId)}/decide`, decision, service);
}

/** Takes a specialist's session, and so up to a minute and a half. */
export function draftOperatorGateApi(
  approvalId: string,
  request: OperatorDraftRequest,
): Promise<OperatorDraft> {
  return panelRequestClient.post(`${gatePath(approvalId)}/ai-draft`, request, {
    ...service,
    timeout: 95_000,
  });
}
