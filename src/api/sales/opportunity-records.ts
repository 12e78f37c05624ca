import type { DataScope } from '@/framework/types';

import { encodePathSegment } from '../path-segment';
import type { CrmRequestConfig } from '../request';
import { CRM_CREATION_CONFIG, mergeRequestConfig, requestClient } from '../request';
import type { RequestReceipt } from '../failures/write-outcome';
import { sentOnce } from '../sent-once';

export type OpportunityStage =
  'LOST' | 'NEGOTIATION' | 'PROPOSAL' | 'PROSPECTING' | 'QUALIFICATION' | 'WON';

export type OpportunityReadOnlyReason =
  'CUSTOMER_INACTIVE' | 'NOT_OWNER' | 'READ_ONLY_SHARE' | 'TERMINAL';

export interface Opportunity {
  closedAt?: null | string;
  closeReason?: null | string;
  createdAt: string;
  currency: string;
  customerId: string;
  /** A calendar day in Shanghai */
  expectedCloseDate: string;
  id: string;
  name: string;
  ownerUserId: string;
  primaryContactId?: null | string;
  stage: OpportunityStage;
  /** Every write on the opportunity sends it back as `expectedUpdatedAt`. */
  updatedAt: string;
}

export interface OpportunityRecord {
  /** The stages to which this user may move the opportunity now, in the order to offer them. */
  availableStages: OpportunityStage[];
  canEdit: boolean;
  customerName: string;
  /** Decimal text, never a float */
  expectedAmountText: string;
  opportunity: Opportunity;
  readOnlyReason?: OpportunityReadOnlyReason;
}

export interface OpportunityRecordQuery {
  customerId?: string;
  dataScope?: DataScope;
  id?: string;
  keyword?: string;
  ownerUserId?: string;
  /** Only opportunities that are neither won nor lost */
  pipeline?: boolean;
  status?: '' | OpportunityStage;
}

export interface OpportunityRecordPage {
  items: OpportunityRecord[];
  page: number;
  size: number;
  total: number;
}

/** One of the plain list. */
export interface ListedOpportunity extends Opportunity {
  expectedAmount?: null | number | string;
  /** Decimal text; holds where both are given */
  expectedAmountText?: null | string;
}

export interface OpportunitySummaryAnswer {
  generatedAt: string;
  /** Of the current month in Shanghai, as is `monthWon`. */
  monthLost: number;
  monthWon: number;
  /** Decimal texts in yuan: only opportunities in CNY are added up, while all are counted. */
  pipelineAmount: string;
  pipelineCount: number;
  stages: { amount: string; count: number; stage: OpportunityStage }[];
  wonCount: number;
}

/** The fields as they are sent: trimmed, the amount as decimal text, the currency in capitals. */
export interface OpportunityFields {
  currency: string;
  expectedAmount: string;
  expectedCloseDate: string;
  name: string;
  primaryContactId: null | string;
}

export interface OpportunityCreateRequest extends OpportunityFields {
  customerId: string;
  ownerUserId: string;
  requestId?: string;
}

/** What a follow-up may still become. */
export interface FollowUpOpportunityCheck {
  /** It was turned into this one already; there is no second conversion. */
  existing?: null | { id: string; name: string };
  /** Open ones of its customer to which it can be linked instead. */
  openOpportunities: { id: string; name: string }[];
  suggestedName?: null | string;
}

/** `confirmed`: the user saw a real demand in the follow-up. */
export type FollowUpConversion = { confirmed: boolean; customerId: string } & (
  OpportunityFields | { existingOpportunityId: string }
);

const recordPath = (id: string) => `/v1/opportunity-records/${encodePathSegment(id)}`;
const conversionPath = (followUpId: string) =>
  `/v1/opportunities/from-follow-up/${encodePathSegment(followUpId)}`;

export function queryOpportunityRecordsApi(
  filters: OpportunityRecordQuery,
  page = 1,
  size = 20,
  config?: CrmRequestConfig,
): Promise<OpportunityRecordPage> {
  return requestClient.get(
    '/v1/opportunity-records/page',
    mergeRequestConfig({ params: { ...filters, page, size } }, config),
  );
}

/** All opportunities that the user may see. */
export function listOpportunitiesApi(): Promise<ListedOpportunity[]> {
  return requestClient.get('/v1/opportunities');
}

/** Without conditions it counts all opportunities that the user may see. */
export function getOpportunityRecordSummaryApi(
  conditions: Pick<OpportunityRecordQuery, 'dataScope' | 'ownerUserId'>,
  config?: CrmRequestConfig,
): Promise<OpportunitySummaryAnswer> {
  return requestClient.get(
    '/v1/opportunity-records/summary',
    mergeRequestConfig({ params: conditions }, config),
  );
}

export function getOpportunityRecordApi(
  id: string,
  config?: CrmRequestConfig,
): Promise<OpportunityRecord> {
  return requestClient.get(recordPath(id), config);
}

export function createOpportunityApi(body: OpportunityCreateRequest): Promise<Opportunity> {
  return requestClient.post('/v1/opportunities', sentOnce(body), CRM_CREATION_CONFIG);
}

export function getOpportunityReceiptApi(requestId: string): Promise<RequestReceipt<Opportunity>> {
  return requestClient.get(`/v1/opportunities/requests/${encodePathSegment(requestId)}`);
}

export function updateOpportunityApi(
  id: string,
  body: OpportunityFields & { expectedUpdatedAt: string },
): Promise<unknown> {
  return requestClient.put(`/v1/opportunities/${encodePathSegment(id)}`, body);
}

export function getOpportunityFromFollowUpApi(
  followUpId: string,
  customerId: string,
  config?: CrmRequestConfig,
): Promise<FollowUpOpportunityCheck> {
  return requestClient.get(
    conversionPath(followUpId),
    mergeRequestConfig({ params: { customerId } }, config),
  );
}

/** The new opportunity, or the one that the follow-up was linked to. */
export function convertFollowUpToOpportunityApi(
  followUpId: string,
  body: FollowUpConversion,
): Promise<Pick<Opportunity, 'id' | 'name'>> {
  return requestClient.post(conversionPath(followUpId), body, CRM_CREATION_CONFIG);
}
