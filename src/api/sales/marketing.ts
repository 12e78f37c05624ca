import { encodePathSegment } from '../path-segment';
import {
  readPublicPage,
  readPublicReceipt,
  submitPublicPage,
  type PublicSubmissionReceipt,
} from '../public-submission';
import { requestClient } from '../request';

export type CampaignChannel = 'DOUYIN' | 'OFFLINE' | 'OTHER' | 'WEB' | 'WECHAT' | 'WECOM';
export type CampaignStatus = 'ACTIVE' | 'DRAFT' | 'ENDED' | 'PAUSED';
export type CampaignType = 'ADVERTISING' | 'CONTENT' | 'OFFLINE_EVENT' | 'ONLINE_EVENT' | 'OTHER';
export type CampaignSubmissionStatus = 'CONVERTED' | 'LINKED' | 'PENDING' | 'REJECTED';

export interface Campaign {
  address: string;
  budget: number;
  channel: CampaignChannel;
  /** Never changed after the creation. */
  code: string;
  coverStorageKey?: null | string;
  createdAt: string;
  currency: string;
  endAt: string;
  id: string;
  name: string;
  ownerUserId: string;
  singleSubmission: boolean;
  /** With `endAt`, the time in which people can sign up. */
  startAt: string;
  status: CampaignStatus;
  summary: string;
  tenantId: string;
  type: CampaignType;
  updatedAt: string;
}

/** Somebody who signed up for a campaign, with masked contact values. */
export interface CampaignSubmission {
  campaignId: string;
  company?: null | string;
  consentAt: string;
  createdAt: string;
  email: string;
  fullName: string;
  id: string;
  /** Made of the sign-up or linked to it */
  leadId?: null | string;
  mobile: string;
  referrer?: null | string;
  rejectReason?: null | string;
  status: CampaignSubmissionStatus;
  tenantId: string;
  updatedAt: string;
  utmMedium?: null | string;
  utmSource?: null | string;
}

/** A campaign sign-up that a lead came from. */
export interface LeadMarketingSourceRecord {
  campaignId: string;
  campaignName: string;
  channel: CampaignChannel;
  leadId: string;
  submissionId: string;
  utmMedium: string;
  utmSource: string;
}

export function listLeadMarketingSourcesApi(leadId: string): Promise<LeadMarketingSourceRecord[]> {
  return requestClient.get(`/v1/leads/${encodePathSegment(leadId)}/marketing-source-records`);
}

/** A campaign, as those see it who can sign up. */
export type PublicCampaign = Pick<Campaign, 'id' | 'name'> &
  Partial<Record<'address' | 'endAt' | 'startAt' | 'summary', null | string>>;

export interface PublicMarketingSubmission {
  company?: string;
  consentGranted: boolean;
  email?: string;
  fullName: string;
  idempotencyKey: string;
  mobile?: string;
  remark?: string;
}

export function getPublicCampaignApi(token: string): Promise<PublicCampaign> {
  return readPublicPage({ kind: 'marketing', token });
}

export function submitPublicCampaignApi(
  token: string,
  submission: PublicMarketingSubmission,
  pass: string,
): Promise<PublicSubmissionReceipt> {
  return submitPublicPage({ kind: 'marketing', token }, submission, pass);
}

export function getPublicCampaignReceiptApi(
  token: string,
  key: string,
): Promise<PublicSubmissionReceipt> {
  return readPublicReceipt({ kind: 'marketing', token }, key);
}
