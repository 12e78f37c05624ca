import type { PublishMode } from './accounts';

export type ReleaseStage =
  'PAUSED_EXCEPTION' | 'PENDING_PUBLISH' | 'PLATFORM_REVIEWING' | 'PUBLIC_VISIBLE' | 'SUBMITTED';

/** A content package on a media account. Amounts are decimal texts in yuan. */
export interface DistributionPlan {
  accountId: string;
  accountName: string;
  assetId: string;
  assetTitle: string;
  attendedDemosCount: number;
  /** Its four parameters tell the channel and the version of every visit. */
  attributionUtmQuery: string;
  bookingsCount: number;
  /** Shared by all plans of a package */
  campaignCode: string;
  circuitBreakerTriggered: boolean;
  clicksCount: number;
  closedDealsCount: number;
  contentVersionNo: number;
  dailyBudgetCap: string;
  engineType: string;
  externalDraftOrPostId?: null | string;
  externalPostUrl?: null | string;
  id: string;
  landingCaptureUrl: string;
  leadsCount: number;
  linkedCampaignId?: null | string;
  /** None before the first receipt */
  manualReviewMinutes?: null | number;
  platformCode: string;
  platformName: string;
  publishMode: PublishMode;
  releaseStage: ReleaseStage;
  spentAmount: string;
  status: 'ACTIVE' | 'BUDGET_RETURNED' | 'PAUSED_OVER_BUDGET' | 'PENDING_BUDGET_APPROVAL';
  targetCpl: string;
  totalBudget: string;
  validLeadsCount: number;
  validVisitsCount: number;
}

export type LeadIntent =
  'CURIOUS_INQUIRY' | 'EXISTING_CUSTOMER' | 'EXPLICIT_INTENT' | 'INVALID_NOISE';

export type FollowupOutcome =
  'BOOKED_NEXT' | 'CONTACTED' | 'NOT_NEEDED_NOW' | 'PENDING' | 'REASSIGNED' | 'UNREACHABLE';

/** Somebody who asked or wanted an appointment below a published work */
export interface CommentLeadCapture {
  accountId: string;
  accountName: string;
  assigneeName?: null | string;
  assigneeUserId?: null | string;
  commenterDisplayName: string;
  companyName?: null | string;
  followupNote?: null | string;
  followupOutcome: FollowupOutcome;
  id: string;
  intentLevel: LeadIntent;
  intentSummary: string;
  maskedContact?: null | string;
  officeTaskId?: null | string;
  planId: string;
  platformName: string;
  preferredContactWindow?: null | string;
  routingStatus: string;
}

export interface CohortRetrospective {
  attendedDemosCount: number;
  bookingsCount: number;
  closedDealsCount: number;
  cohortTitle: string;
  createdVia: 'COMMANDER' | 'WORKBENCH';
  id: string;
  knownTotalCostYuan: string;
  missingCostItems?: null | string;
  singleVariableChange: string;
  summaryMarkdown?: null | string;
  validLeads: number;
  validVisits: number;
  windowDays: number;
}

/** A paid plan that the service proposes for a work that does well by itself */
export interface ViralBoostProposal {
  assetTitle: string;
  engagementRatePct: string;
  id: string;
  recommendedDailyCap: string;
  recommendedTotalBudget: string;
  status: 'APPROVED' | 'DISMISSED' | 'PENDING_APPROVAL';
  targetAdAccountId: string;
}

/** The advertisement on the platform behind a paid plan, at most one for each */
export interface AdCampaignBinding {
  accountId: string;
  advertiserAccountId?: null | string;
  autoPauseOnBreaker: boolean;
  bidCpaYuan: string;
  bidStrategy: string;
  dailyBudgetYuan: string;
  deepConversionGoal: string;
  externalAdgroupId?: null | string;
  externalCampaignId?: null | string;
  planId: string;
  /** What the platform does with it; without a push it knows of nothing. */
  remoteStatus: 'ENABLED' | 'NOT_PUSHED' | 'PAUSED';
}

/** A conversion that was told to the advertising platform */
export interface OcpaConversionPostback {
  accountId: string;
  attributionClickId: string;
  conversionEvent: string;
  conversionValueYuan: string;
  deliveryStatus: 'DELIVERED_ACK' | 'REJECTED_BY_PLATFORM' | 'STORED_PENDING_TOKEN';
  id: string;
  planId: string;
}
