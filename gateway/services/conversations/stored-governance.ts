import type {
  ConsentPurpose,
  ConversationConsent,
  ConversationDataRequest,
  GovernanceHistoryEntry,
  GovernanceReceipt,
} from '../../../src/api/channels/conversation-governance';

export interface StoredDataRequest extends ConversationDataRequest {
  /** What it was executed on: message ids, and after a deletion the texts that can come back */
  batch?: { recoverUntil?: string; texts: Map<string, string> };
}

/** Consents, requests and their history of one conversation, the newest first */
export interface StoredGovernance {
  consents: Map<ConsentPurpose, ConversationConsent>;
  history: GovernanceHistoryEntry[];
  /** By request id; also of what was cancelled before it arrived */
  receipts: Map<string, GovernanceReceipt>;
  requests: StoredDataRequest[];
  revision: number;
}

export const newGovernance = (): StoredGovernance => ({
  consents: new Map(),
  history: [],
  receipts: new Map(),
  requests: [],
  revision: 1,
});

/** No reply may reach a customer who does not want any. */
export const wantsNoReplies = ({ consents }: StoredGovernance): boolean =>
  consents.get('SERVICE_COMMUNICATION')?.state === 'WITHDRAWN';
