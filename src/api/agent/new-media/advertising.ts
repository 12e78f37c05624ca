/*
 * Binds a publishing plan to an advertisement, updates its spend and remote state, and reports
 * conversions back to the platform. Calls about the advertisement go through `planPath`, whereas
 * postbacks have a collection of their own and name the plan in the body.
 */
import { encodePathSegment } from '../../path-segment';
import { postToMedia } from './media-request';
import { planPath } from './plans';

/** Amounts are in yuan. */
export interface AdBindingWrite {
  advertiserAccountId?: string;
  autoPauseOnBreaker: boolean;
  bidCpaYuan: number;
  bidStrategy: string;
  dailyBudgetYuan: number;
  deepConversionGoal: string;
  externalAdgroupId?: string;
  externalCampaignId?: string;
  /**
   * Decides whether the binding is also pushed to the platform, so set it deliberately.
   */
  pushToRemotePlatform: boolean;
  requestId: string;
}

export interface ConversionPostbackWrite {
  /** By which the platform knows the click again */
  attributionClickId: string;
  conversionEvent: string;
  conversionValueYuan: number;
  crmContractOrOrderId?: string;
  planId: string;
  requestId: string;
}

export function savePlanAdBindingApi(planId: string, binding: AdBindingWrite): Promise<unknown> {
  return postToMedia(planPath(planId, 'ad-binding'), binding);
}

/**
 * Takes no amounts from the caller, only the request id.
 */
export function syncPlanAdSpendApi(
  planId: string,
  request: { requestId: string },
): Promise<unknown> {
  return postToMedia(planPath(planId, 'ad-spend-sync'), request);
}

/** Pauses or resumes the advertisement on its platform. */
export function setPlanAdRemoteStatusApi(
  planId: string,
  change: { enable: boolean; reason: string; requestId: string },
): Promise<unknown> {
  return postToMedia(planPath(planId, 'ad-remote-status'), change);
}

export function submitOcpaPostbackApi(postback: ConversionPostbackWrite): Promise<unknown> {
  return postToMedia('ocpa-postbacks', postback);
}

/**
 * Needs the id of an existing postback and sends no conversion data, so values cannot be corrected
 * this way.
 */
export function retryOcpaPostbackApi(
  postbackId: string,
  request: { requestId: string },
): Promise<unknown> {
  return postToMedia(`ocpa-postbacks/${encodePathSegment(postbackId)}/retry`, request);
}
