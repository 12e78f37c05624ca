import { requestClient } from '../request';
import { conversationPath } from './conversations';

/** What can be done with the messages of a conversation once a request for it is accepted. */
export type DataExecutionMode = 'DELETE' | 'DOWNLOAD' | 'EXPORT' | 'PURGE' | 'RESTORE' | 'REVIEW';

export type DataExecutionStatus =
  | 'BODIES_DELETED'
  | 'EXPORT_PREPARED'
  | 'EXPORT_REBUILT'
  | 'MATERIAL_PURGED'
  | 'RESTORED'
  | 'REVIEW_COMPLETED';

export type DataRequestKind = 'DELETE' | 'EXPORT' | 'RETENTION_REVIEW';

/** A request for the messages of a conversation, and what it was executed on last */
export interface ExecutableRequest {
  executionExpiredOnly?: boolean | null;
  executionFrom?: null | string;
  executionStatus?: '' | DataExecutionStatus | null;
  executionTo?: null | string;
  id: string;
  kind: DataRequestKind;
}

export interface DataExecutionScope {
  /** Only messages past the retention period */
  expiredOnly: boolean;
  /** Both ends are included. */
  from: string;
  mode: DataExecutionMode;
  targetRequestId: string;
  to: string;
}

interface ConversationRetentionPolicy {
  messageRetentionDays: number;
  recoveryDays: number;
  tenantId: string;
  version: number;
}

/** What an execution would touch; only that is ever executed. */
export interface DataExecutionPreview {
  bytes: number;
  conversationId: string;
  /** Messages, or materials that bring them back */
  count: number;
  fingerprint: string;
  policy: ConversationRetentionPolicy;
  /** Until then a deletion can be taken back. */
  recoverUntil?: null | string;
  revision: number;
  scope: DataExecutionScope;
  tenantId: string;
}

export interface DataExecution {
  expectedPolicyVersion: number;
  previewFingerprint: string;
  scope: DataExecutionScope;
}

/** Saved as it comes; only whose it is matters here. */
export interface ConversationExport {
  conversationId: string;
}

export const previewConversationDataApi = (conversationId: string, scope: DataExecutionScope) =>
  requestClient.get<DataExecutionPreview>(
    `${conversationPath(conversationId)}/governance/data/preview`,
    { baseURL: '/crm-channel', params: { ...scope, expiredOnly: String(scope.expiredOnly) } },
  );
