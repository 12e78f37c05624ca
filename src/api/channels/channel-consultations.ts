import { encodePathSegment } from '../path-segment';
import { requestClient } from '../request';
import type { CrmRequestConfig } from '../request';
import type { ChannelPlatform } from './channel-management';
import { conversationPath } from './conversations';
import type { ConversationMessage } from './conversations';

export type ConsultationStatus = 'CLOSED' | 'OPEN';
/** What sales has made of it. */
export type ConsultationLeadState = 'CUSTOMER_LINKED' | 'LINKED' | 'NONE' | 'PENDING';

/** One need of a customer, with all messages about it. */
export interface Consultation {
  conversationId: string;
  createdAt: string;
  customerId?: null | string;
  id: string;
  /** Of its latest message */
  lastObservedAt?: null | string;
  leadId?: null | string;
  leadRequestState: ConsultationLeadState;
  messageCount: number;
  /** Why it was opened */
  reason: string;
  status: ConsultationStatus;
  tenantId: string;
  title: string;
  /** Its version, sent back as it is */
  updatedAt: string;
}

export interface ConsultationList {
  canManage: boolean;
  /** The one that new messages belong to */
  currentId: null | string;
  items: Consultation[];
}

export interface ConsultationOpening {
  /** Those of the current one; null when there is none. */
  expectedCurrentId: null | string;
  expectedUpdatedAt: null | string;
  reason: string;
  title: string;
}

export interface ConsultationLeadRequest {
  expectedUpdatedAt: string;
  name: string;
  requestId: string;
}

export interface ConsultationCustomerLink {
  customerId: string;
  expectedUpdatedAt: string;
  reason: string;
}

export interface ConsultationClosing {
  expectedUpdatedAt: string;
  reason: string;
}

/** The consultation that a lead was made of. */
export interface LeadChannelSource {
  /** The account that the customer wrote to */
  accountName?: string;
  /** The colleague who serves the customer there */
  agentName?: string;
  consultationId: string;
  conversationId: string;
  leadId: string;
  /** Those of the consultation, for whoever may see what is written to the account */
  messages?: Omit<ConversationMessage, 'channelAccountId' | 'conversationId' | 'platform'>[];
  platform: ChannelPlatform;
  sourceEventId: string;
}

const service: CrmRequestConfig = { baseURL: '/crm-channel' };

const listPath = (conversationId: string) => `${conversationPath(conversationId)}/consultations`;
const consultationPath = (consultationId: string) =>
  `/v1/consultations/${encodePathSegment(consultationId)}`;

export const listConsultationsApi = (conversationId: string) =>
  requestClient.get<ConsultationList>(listPath(conversationId), service);

export const openConsultationApi = (conversationId: string, opening: ConsultationOpening) =>
  requestClient.post<unknown>(listPath(conversationId), opening, service);

export const requestConsultationLeadApi = (
  consultationId: string,
  request: ConsultationLeadRequest,
) =>
  requestClient.post<unknown>(
    `${consultationPath(consultationId)}/lead-requests`,
    request,
    service,
  );

export const linkConsultationCustomerApi = (
  consultationId: string,
  link: ConsultationCustomerLink,
) =>
  requestClient.post<unknown>(`${consultationPath(consultationId)}/customer-links`, link, service);

export const closeConsultationApi = (consultationId: string, closing: ConsultationClosing) =>
  requestClient.post<unknown>(`${consultationPath(consultationId)}/close`, closing, service);

export const leadChannelSourceApi = (leadId: string, config?: CrmRequestConfig) =>
  requestClient.get<LeadChannelSource>(
    `/v1/leads/${encodePathSegment(leadId)}/channel-source`,
    config,
  );
