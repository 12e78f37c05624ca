import { encodePathSegment } from '../../path-segment';
import type { DistributionPlan, ReleaseStage } from './distribution';
import { postForList, postForAnswer, postToMedia } from './media-request';

/** Amounts are in yuan, all 0 for content that costs nothing. */
export interface PlanCreate {
  accountId: string;
  assetId: string;
  /** A draft among the marketing campaigns when the package is scheduled for the first time */
  autoCreateDraftCampaign: boolean;
  dailyBudgetCap: number;
  landingPagePath?: string;
  linkedCampaignId?: string;
  primaryActionType: string;
  requestId: string;
  targetCpl: number;
  totalBudget: number;
}

export type PlanBatchCreate = Omit<PlanCreate, 'accountId'> & { accountIds: readonly string[] };

/** What became of a published work; the three increments are added to what was counted before. */
export interface PublishReceipt {
  attendedDemosDelta: number;
  closedDealsDelta: number;
  externalDraftOrPostId?: string;
  externalPostUrl?: string;
  manualReviewMinutes: number;
  releaseStage: ReleaseStage;
  requestId: string;
  validVisitsDelta: number;
}

export const planPath = (id: string, command: string) =>
  `distribution-plans/${encodePathSegment(id)}/${command}`;

export function createDistributionPlanApi(plan: PlanCreate): Promise<DistributionPlan> {
  return postForAnswer('distribution-plans', plan);
}

/** One plan for each account, all under the same campaign code */
export function createDistributionPlansBatchApi(
  plans: PlanBatchCreate,
): Promise<DistributionPlan[]> {
  return postForList('distribution-plans/batch', plans);
}

export function updatePlanReleaseStageApi(
  planId: string,
  receipt: PublishReceipt,
): Promise<unknown> {
  return postToMedia(planPath(planId, 'release-stage'), receipt);
}

export function approvePlanBudgetApi(
  planId: string,
  decision: { approved: boolean; note: string; requestId: string },
): Promise<unknown> {
  return postToMedia(planPath(planId, 'approve'), decision);
}

/** Through the interface of the platform */
export function publishDistributionPlanApi(
  planId: string,
  request: { requestId: string },
): Promise<DistributionPlan> {
  return postForAnswer(planPath(planId, 'publish'), request);
}

export function syncPlanEngagementApi(
  planId: string,
  request: { requestId: string },
): Promise<unknown> {
  return postToMedia(planPath(planId, 'sync-engagement'), request);
}

/** Looks for works that do well by themselves. */
export function scanViralBoostProposalsApi(request: { requestId?: string } = {}): Promise<unknown> {
  return postToMedia('viral-boost-proposals/scan', request);
}

export function decideViralBoostProposalApi(
  proposalId: string,
  decision: { approved: boolean; decisionNote: string; requestId: string },
): Promise<unknown> {
  const proposal = `viral-boost-proposals/${encodePathSegment(proposalId)}`;
  return postToMedia(`${proposal}/decide`, decision);
}
