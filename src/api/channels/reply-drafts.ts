/*
 * Reads and writes the reply draft of a conversation, which has a single path. Saving and
 * discarding are the same POST, told apart by `action`, and both bring a request id under which a
 * receipt can be asked for later.
 */
import { encodePathSegment } from '../path-segment';
import { requestClient, type CrmRequestConfig } from '../request';
import { conversationPath } from './conversations';

/** What the user has prepared for a customer; nobody else sees it. */
export interface ReplyDraft {
  content: string;
  conversationId: string;
  revision: number;
  /** `EMPTY` until something is saved for the first time. */
  state: 'DISCARDED' | 'EMPTY' | 'SAVED';
  updatedAt?: null | string;
}

export interface ReplyDraftWrite {
  action: 'DISCARD' | 'SAVE';
  content: string;
  expectedRevision: number;
  reason: string;
  requestId: string;
}

export interface ReplyDraftReceipt {
  action?: null | ReplyDraftWrite['action'];
  found: boolean;
  requestId: string;
}

const service: CrmRequestConfig = { baseURL: '/crm-channel' };

const draftPath = (conversationId: string) => `${conversationPath(conversationId)}/reply-draft`;

export const getReplyDraftApi = (conversationId: string) =>
  requestClient.get<ReplyDraft>(draftPath(conversationId), service);

export const writeReplyDraftApi = (conversationId: string, write: ReplyDraftWrite) =>
  requestClient.post<ReplyDraft>(draftPath(conversationId), write, service);

/**
 * Takes the `requestId` that was given to `writeReplyDraftApi`, so a write whose answer got lost
 * can be looked up instead of being made again.
 */
export const replyDraftReceiptApi = (conversationId: string, requestId: string) =>
  requestClient.get<ReplyDraftReceipt>(
    `${draftPath(conversationId)}/receipts/${encodePathSegment(requestId)}`,
    service,
  );
