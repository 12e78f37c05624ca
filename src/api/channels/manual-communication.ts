import { encodePathSegment } from '../path-segment';
import { mergeRequestConfig, requestClient, type CrmRequestConfig } from '../request';
import type { ChannelPlatform } from './channel-management';
import { conversationPath } from './conversations';

export type IdentityAction =
  'ASSIGN' | 'CORRECT_NAME' | 'LINK_CUSTOMER' | 'MERGE_IDENTITY' | 'SEPARATE_IDENTITY';

export interface CommunicationHistoryEntry {
  action: IdentityAction;
  /** User id of whoever did it. */
  actorId: string;
  changedAt: string;
  /** What changed, in words. */
  detail: string;
  reason: string;
}

/** Who the customer of a conversation is for the CRM, and who looks after them. */
export interface ConversationCommunication {
  agentId: null | string;
  agentName: null | string;
  conversationId: string;
  customerId: null | string;
  displayName: string;
  history: CommunicationHistoryEntry[];
  /** Shared with other conversations of the same customer. */
  identityGroup: null | string;
  revision: number;
}

/** It says all of the record, though only the action's own value changes. */
export interface IdentityOperation {
  action: IdentityAction;
  /** Empty for nobody. */
  agentId: string;
  customerId: null | string;
  displayName: string;
  expectedRevision: number;
  reason: string;
  requestId: string;
  targetConversationId?: string;
  targetRevision?: number;
}

export interface IdentityOperationReceipt {
  action?: IdentityAction | null;
  conversationId: string;
  found: boolean;
  requestId: string;
}

/** Somebody who can look after a conversation. */
export interface ConversationAgent {
  id: string;
  name: string;
}

/** Another conversation that can be the same customer's. */
export interface IdentityTarget {
  accountName: string;
  displayName: string;
  id: string;
  platform: ChannelPlatform;
}

export interface ReplyReadiness {
  canSend: boolean;
  conversationId: string;
  /** Changes with every message of the customer; a reply names the one that was seen, as `revision`. */
  generation: number | string;
  reason: string;
  /** How many replies the platform still takes. */
  remaining: number;
  revision: number | string;
}

export interface ManualReplyRequest {
  /** Just as it was typed. */
  content: string;
  expectedGeneration: number | string;
  expectedRevision: number | string;
  reason: string;
  requestId: string;
}

export type ManualReplyState =
  | 'ACCEPTED'
  | 'CANCELLED'
  | 'CHECKING'
  | 'FAILED'
  | 'RESOLVED_NOT_SENT'
  | 'RESOLVED_SENT'
  | 'SENDING'
  | 'UNKNOWN';

export type ReplyFailureCategory =
  | 'DELIVERY_FAILED'
  | 'HTTP_REJECTED'
  | 'INTERRUPTED_AFTER_CLAIM'
  | 'INVALID_CREDENTIAL'
  | 'MALFORMED_RESPONSE'
  | 'MANUAL_RECONCILIATION'
  | 'NOT_ATTEMPTED'
  | 'PERMISSION_DENIED'
  | 'PLATFORM_SESSION_2'
  | 'PLATFORM_SESSION_4'
  | 'PRE_SEND_REJECTED'
  | 'PROVIDER_REJECTED'
  | 'RESULT_UNKNOWN'
  | 'TRANSPORT_UNAVAILABLE'
  | 'TRUSTED_IP_REQUIRED';

/** What has become of a reply. */
export interface ManualReply {
  changedAt?: null | string;
  conversationId: string;
  failureCategory?: '' | null | ReplyFailureCategory;
  /** False when no such request has arrived; then nothing else is said. */
  found: boolean;
  /** The platform's own error code. */
  providerCode?: null | number | string;
  requestId: string;
  state?: ManualReplyState | null;
}

/** What a person found out about a reply of unknown outcome. */
export interface ReplyResolution {
  outcome: 'NOT_SENT' | 'SENT';
  reason: string;
}

const service: CrmRequestConfig = { baseURL: '/crm-channel' };

const communicationPath = (conversationId: string) =>
  `${conversationPath(conversationId)}/communication`;

const replyPath = (conversationId: string, requestId: string) =>
  `${communicationPath(conversationId)}/replies/${encodePathSegment(requestId)}`;

export const conversationCommunicationApi = (conversationId: string, config?: CrmRequestConfig) =>
  requestClient.get<ConversationCommunication>(
    communicationPath(conversationId),
    mergeRequestConfig(service, config),
  );

export const manageConversationIdentityApi = (
  conversationId: string,
  operation: IdentityOperation,
) =>
  requestClient.post<ConversationCommunication>(
    communicationPath(conversationId),
    operation,
    service,
  );

export const identityOperationApi = (conversationId: string, requestId: string) =>
  requestClient.get<IdentityOperationReceipt>(
    `${communicationPath(conversationId)}/operations/${encodePathSegment(requestId)}`,
    service,
  );

export const conversationAgentsApi = (conversationId: string) =>
  requestClient.get<ConversationAgent[]>(`${communicationPath(conversationId)}/agents`, service);

export const identityTargetsApi = (conversationId: string, keyword = '') =>
  requestClient.get<IdentityTarget[]>(
    `${communicationPath(conversationId)}/identity-targets`,
    mergeRequestConfig(service, { params: { keyword } }),
  );

export const replyReadinessApi = (conversationId: string, config?: CrmRequestConfig) =>
  requestClient.get<ReplyReadiness>(
    `${communicationPath(conversationId)}/reply-readiness`,
    mergeRequestConfig(service, config),
  );

export const sendManualReplyApi = (
  conversationId: string,
  request: ManualReplyRequest,
  config?: CrmRequestConfig,
) =>
  requestClient.post<ManualReply>(
    `${communicationPath(conversationId)}/replies`,
    request,
    mergeRequestConfig(service, config),
  );

export const manualReplyApi = (
  conversationId: string,
  requestId: string,
  config?: CrmRequestConfig,
) =>
  requestClient.get<ManualReply>(
    replyPath(conversationId, requestId),
    mergeRequestConfig(service, config),
  );

/** The last ones of the conversation, whoever sent them. */
export const listManualRepliesApi = (conversationId: string, config?: CrmRequestConfig) =>
  requestClient.get<ManualReply[]>(
    `${communicationPath(conversationId)}/replies`,
    mergeRequestConfig(service, config),
  );

export const resolveManualReplyApi = (
  conversationId: string,
  requestId: string,
  resolution: ReplyResolution,
) =>
  requestClient.post<ManualReply>(
    `${replyPath(conversationId, requestId)}/resolve`,
    resolution,
    service,
  );

/** Only for a request that never arrived: should it still come, nothing is sent. */
export const cancelManualReplyApi = (conversationId: string, requestId: string, reason: string) =>
  requestClient.post<ManualReply>(
    `${replyPath(conversationId, requestId)}/cancel`,
    { outcome: 'NOT_SENT', reason } satisfies ReplyResolution,
    service,
  );
