/*
 * These are the calls and data shapes for marketing campaigns, their sign-ups and the leads that
 * come of them. A screen reads a record together with the flags of what the user may do, then
 * sends a write that carries the `expectedUpdatedAt` it was based on. Sign-ups are listed under
 * their campaign but read, resolved and revealed by their own id. The functions keep no state and
 * handle no failures: a rejected request reaches the caller as it is.
 */
import { encodePathSegment } from '../path-segment';
import type { CrmRequestConfig } from '../request';
import { CRM_CREATION_CONFIG, mergeRequestConfig, requestClient } from '../request';
import type { NumberReservation } from './customer-records';

/**
 * The value sent to the service. `CAMPAIGN_ACTIONS` pairs it with the flag below that allows it,
 * so a new action needs an entry in both types and in that list.
 */
export type CampaignAction = 'ACTIVATE' | 'END' | 'PAUSE' | 'RESUME' | 'ROTATE_TOKEN';
export type CampaignActionFlag = 'activate' | 'end' | 'pause' | 'resume' | 'rotateToken';
type CampaignChannel = 'DOUYIN' | 'OFFLINE' | 'OTHER' | 'WEB' | 'WECHAT' | 'WECOM';
export type CampaignStatus = 'ACTIVE' | 'DRAFT' | 'ENDED' | 'PAUSED';
type CampaignType = 'ADVERTISING' | 'CONTENT' | 'OFFLINE_EVENT' | 'ONLINE_EVENT' | 'OTHER';
type CampaignSubmissionStatus = 'CONVERTED' | 'LINKED' | 'PENDING' | 'REJECTED';

export interface Campaign {
  address: string;
  budget: number;
  channel: CampaignChannel;
  /** Never changed after the creation. */
  code: string;
  /**
   * Not part of `CampaignPayload`, so by these types a creation cannot carry it and only a
   * `CampaignChange` can.
   */
  coverStorageKey?: null | string;
  createdAt: string;
  currency: string;
  /**
   * An instant, not a local time: the form's value goes through `toISOString` before it is sent.
   * `isCampaignOver` compares it with the clock without looking at `status`, so an ACTIVE campaign
   * can be over.
   */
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

/** A campaign, with what the signed-in user may do with it now. */
export interface CampaignRecord extends Record<'edit' | CampaignActionFlag, boolean> {
  /**
   * The flags sit beside the campaign, not inside it: `campaignRowMenu` reads `record.pause`, for
   * instance, and leaves the step out when it is false.
   */
  campaign: Campaign;
}

export interface CampaignRecordPage {
  canCreate: boolean;
  items: CampaignRecord[];
  page: number;
  size: number;
  total: number;
}

/**
 * A filter left as an empty text is dropped before sending, so a form can pass its blank fields as
 * they are. `page` and `size` are required.
 */
export interface CampaignQuery {
  channel?: string;
  keyword?: string;
  ownerUserId?: string;
  page: number;
  size: number;
  status?: string;
  type?: string;
}

/** What a person fills in, as it is sent. */
export type CampaignPayload = Pick<
  Campaign,
  | 'address'
  | 'budget'
  | 'channel'
  | 'code'
  | 'currency'
  | 'endAt'
  | 'name'
  | 'ownerUserId'
  | 'singleSubmission'
  | 'startAt'
  | 'summary'
  | 'type'
>;

export interface CampaignChange extends CampaignPayload {
  coverStorageKey?: null | string;
  /**
   * The `updatedAt` of the campaign that the user was looking at. If the service answers 409, the
   * screen says that the record has changed and asks for a refresh.
   */
  expectedUpdatedAt: string;
}

export interface CampaignWriteReceipt {
  campaign: Campaign;
  /** Leads to the sign-up page; told this once. */
  publicToken: string;
}

/**
 * What happened, in contrast to the `CampaignAction` that was asked for: RESUME appears here as
 * RESUMED, while CREATED and UPDATED have no action of their own.
 */
export type CampaignHistoryAction =
  'ACTIVATED' | 'CREATED' | 'ENDED' | 'PAUSED' | 'RESUMED' | 'TOKEN_ROTATED' | 'UPDATED';

export interface CampaignHistoryEntry {
  action: CampaignHistoryAction;
  changedAt: string;
  /** `SYSTEM` for changes of the system's own */
  changedByUserId: string;
  changeReason?: null | string;
  id: string;
  reason?: null | string;
}

/**
 * Amounts are plain numbers here, unlike the decimal texts of opportunities and payment plans, so
 * both kinds must not be mixed in one calculation without converting.
 */
export interface CampaignMetrics {
  budget: number;
  /** A fraction */
  conversionRate: number;
  convertedLeads: number;
  /** None without new leads */
  costPerLead?: null | number;
  currency: string;
  linkedSubmissions: number;
  pendingSubmissions: number;
  rejectedSubmissions: number;
  shares: number;
  submissions: number;
  views: number;
}

export type SubmissionResolutionAction = 'CREATE' | 'LINK_CUSTOMER' | 'LINK_LEAD' | 'REJECT';

export interface SubmissionResolution {
  action: SubmissionResolutionAction;
  customerId?: null | string;
  leadId?: null | string;
  processedAt: string;
}

/**
 * `canResolve` and `canReveal` are separate permissions: a user may have one without the other.
 * `resolution` can be missing or null, so check it before reading its ids.
 */
export interface CampaignSubmissionRecord {
  canResolve: boolean;
  canReveal: boolean;
  resolution?: null | SubmissionResolution;
  submission: CampaignSubmission;
}

export interface CampaignSubmissionPage {
  items: CampaignSubmissionRecord[];
  page: number;
  size: number;
  total: number;
}

/** In plain: kept by the screen that shows it, and nowhere else. */
export interface RevealedCampaignSubmission {
  campaignId: string;
  company?: null | string;
  email?: null | string;
  fullName: string;
  id: string;
  mobile?: null | string;
  remark?: null | string;
  tenantId: string;
}

/**
 * The type does not tie the ids to the action: the compiler accepts LINK_LEAD without `leadId` and
 * LINK_CUSTOMER without `customerId`, so the caller has to fill in the matching one.
 */
export interface SubmissionResolveBody {
  action: SubmissionResolutionAction;
  customerId?: string;
  expectedUpdatedAt: string;
  leadId?: string;
  reason: string;
  requestId: string;
}

export interface SubmissionResolveReceipt {
  campaignId: string;
  submissionId: string;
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

/**
 * Three roots are in use: records carry the user's permissions and take the writes, campaigns
 * answer history and metrics, and submission records are addressed without their campaign. The ids
 * of a campaign and of a sign-up are both plain strings, so the compiler does not notice when they
 * are swapped.
 */
const records = '/v1/marketing-records';
const recordPath = (id: string) => `${records}/${encodePathSegment(id)}`;
const campaignPath = (id: string) => `/v1/marketing-campaigns/${encodePathSegment(id)}`;
const submissionPath = (id: string) => `/v1/marketing-submission-records/${encodePathSegment(id)}`;

/** What is empty sets no condition. */
const conditions = (query: object) => ({
  params: Object.fromEntries(
    Object.entries(query).filter(([, value]) => value !== undefined && value !== ''),
  ),
});

export function listMarketingRecordsApi(
  query: CampaignQuery,
  config?: CrmRequestConfig,
): Promise<CampaignRecordPage> {
  // With `{ keyword: '', page: 1, size: 20 }` only `page=1` and `size=20` are sent. The filter
  // drops just undefined and the empty text, so a 0 would still go out.
  return requestClient.get(records, mergeRequestConfig(conditions(query), config));
}

export function getMarketingRecordApi(
  id: string,
  config?: CrmRequestConfig,
): Promise<CampaignRecord> {
  return requestClient.get(recordPath(id), config);
}

/**
 * A number reserved beforehand with `reserveMarketingNumberApi` is named by `numberReservationId`.
 * Keep the answer: its `publicToken` is not told again.
 */
export function createMarketingRecordApi(
  body: CampaignPayload & { numberReservationId?: string },
): Promise<CampaignWriteReceipt> {
  return requestClient.post(records, body, CRM_CREATION_CONFIG);
}

export function reserveMarketingNumberApi(): Promise<NumberReservation> {
  return requestClient.post(`${records}/number-reservations`);
}

/**
 * The answer is typed as unknown, so a screen that goes on editing has to read the record again to
 * get the `updatedAt` for its next write.
 */
export function updateMarketingRecordApi(id: string, body: CampaignChange): Promise<unknown> {
  return requestClient.put(recordPath(id), body);
}

/** Only a rotated link answers a receipt. */
export function runMarketingRecordActionApi(
  id: string,
  action: CampaignAction,
  reason: string,
  expectedUpdatedAt: string,
): Promise<CampaignWriteReceipt | undefined> {
  // `reason` goes out as it is given; `validateMarketingReason` has to be asked before, as nothing
  // is trimmed or checked here.
  return requestClient.post(`${recordPath(id)}/actions`, { action, expectedUpdatedAt, reason });
}

export function getCampaignHistoryApi(id: string): Promise<CampaignHistoryEntry[]> {
  return requestClient.get(`${campaignPath(id)}/history`);
}

export function getCampaignMetricsApi(id: string): Promise<CampaignMetrics> {
  return requestClient.get(`${campaignPath(id)}/metrics`);
}

export function listCampaignSubmissionsApi(
  campaignId: string,
  query: Pick<CampaignQuery, 'keyword' | 'page' | 'size' | 'status'>,
  config?: CrmRequestConfig,
): Promise<CampaignSubmissionPage> {
  // The campaign is fixed by the path, so the query takes no filter for it. Empty conditions are
  // dropped as in the list of records.
  return requestClient.get(
    `${recordPath(campaignId)}/submissions`,
    mergeRequestConfig(conditions(query), config),
  );
}

export function getSubmissionRecordApi(id: string): Promise<CampaignSubmissionRecord> {
  return requestClient.get(submissionPath(id));
}

export function resolveSubmissionRecordApi(
  id: string,
  body: SubmissionResolveBody,
): Promise<SubmissionResolveReceipt> {
  // The receipt holds two ids and no status, so the outcome has to be read with
  // `getSubmissionRecordApi`.
  return requestClient.post(`${submissionPath(id)}/resolve`, body);
}

/** The service notes who looked and what for. */
export function revealSubmissionRecordApi(
  id: string,
  purpose: string,
): Promise<RevealedCampaignSubmission> {
  // A POST although it reads: the purpose travels in the body and stays out of the URL.
  return requestClient.post(`${submissionPath(id)}/reveal`, { purpose }, CRM_CREATION_CONFIG);
}

/**
 * Takes the id of a lead, not of a campaign, and answers a list, as one lead can have several
 * sign-ups as its source.
 */
export function listLeadMarketingSourcesApi(leadId: string): Promise<LeadMarketingSourceRecord[]> {
  return requestClient.get(`/v1/leads/${encodePathSegment(leadId)}/marketing-source-records`);
}
