import { encodePathSegment } from '../path-segment';
import { mergeRequestConfig, requestClient, type CrmRequestConfig } from '../request';
import type { ChannelPlatform } from './channel-management';

/** One customer's conversation with a channel account. */
export interface Conversation {
  channelAccountId: string;
  contactDisplayName: string;
  id: string;
  platform: ChannelPlatform;
  /** `OPEN`, or anything else once it has ended. */
  status: string;
  /** Of the last activity. */
  updatedAt: string;
}

export type MessageDelivery = 'FAILED' | 'PENDING' | 'RECEIVED' | 'SENT' | 'UNKNOWN';

export interface ConversationMessage {
  channelAccountId: string;
  content: string;
  /** `text`, whichever way it is written; anything else is seen on the platform alone. */
  contentType: string;
  conversationId: string;
  deliveryStatus: MessageDelivery;
  direction: 'INBOUND' | 'OUTBOUND';
  id: string;
  platform: ChannelPlatform;
  sentAt: string;
}

/** Whether a conversation can be answered here at this moment. */
export interface ReplyDecision {
  conversationId: string;
  /** `DIRECT_AVAILABLE`; with anything else customers are answered on the platform. */
  mode: string;
  platform: ChannelPlatform;
  reason?: null | string;
}

const service: CrmRequestConfig = { baseURL: '/crm-channel' };

export const conversationPath = (conversationId: string): string =>
  `/v1/conversations/${encodePathSegment(conversationId)}`;

/** Of all platforms and accounts that the user may see. */
export const listConversationsApi = (config?: CrmRequestConfig) =>
  requestClient.get<Conversation[]>('/v1/conversations', mergeRequestConfig(service, config));

/** The oldest first. */
export const listConversationMessagesApi = (conversationId: string, config?: CrmRequestConfig) =>
  requestClient.get<ConversationMessage[]>(
    `${conversationPath(conversationId)}/messages`,
    mergeRequestConfig(service, config),
  );

export const createReplyDecisionApi = (conversationId: string, config?: CrmRequestConfig) =>
  requestClient.post<ReplyDecision>(
    `${conversationPath(conversationId)}/reply-decisions`,
    undefined,
    mergeRequestConfig(service, config),
  );

/** In the place of a text that was deleted on request */
export const DELETED_TEXT = '消息正文已删除';

export const isTextMessage = ({ contentType }: Pick<ConversationMessage, 'contentType'>): boolean =>
  contentType.toLowerCase() === 'text';
