import { encodePathSegment } from '../path-segment';
import { requestClient } from '../request';
import type { CrmRequestConfig } from '../request';
import type {
  ConversationExport,
  DataExecution,
  DataRequestKind,
  ExecutableRequest,
} from './conversation-data';
import { conversationPath } from './conversations';

export type ConsentPurpose = 'MARKETING' | 'SERVICE_COMMUNICATION';
export type ConversationConsentState = 'GRANTED' | 'NOT_RECORDED' | 'WITHDRAWN';

/** What the customer agreed to, and where that stands written. */
export interface ConversationConsent {
  effectiveAt?: null | string;
  /** A reference, never a message or a credential */
  evidenceReference: string;
  noticeVersion: string;
  purpose: ConsentPurpose;
  state: ConversationConsentState;
}

export type DataRequestState = 'ACCEPTED' | 'CANCELLED' | 'REJECTED' | 'REQUESTED';

/** What was asked for with the messages of the conversation, and how far it has come. */
export interface ConversationDataRequest extends ExecutableRequest {
  /** Who registered it */
  actorId: string;
  createdAt: string;
  reason: string;
  /** Of whoever accepted, rejected or cancelled it */
  reviewReason?: null | string;
  state: DataRequestState;
}

export type GovernanceAction =
  | 'ACCEPT_REQUEST'
  | 'CANCEL_REQUEST'
  | 'EXECUTE_DATA'
  | 'OPEN_REQUEST'
  | 'RECORD_CONSENT'
  | 'REJECT_REQUEST';

export interface GovernanceHistoryEntry {
  action: GovernanceAction;
  actorId: string;
  changedAt: string;
  consent?: null | Pick<
    ConversationConsent,
    'evidenceReference' | 'noticeVersion' | 'purpose' | 'state'
  >;
  reason: string;
  requestId: string;
  /** The state that a request or its execution came to, or another word of the service */
  result: string;
}

export interface ConversationGovernance {
  canManage: boolean;
  consents: ConversationConsent[];
  conversationId: string;
  history: GovernanceHistoryEntry[];
  requests: ConversationDataRequest[];
  revision: number;
  tenantId: string;
}

interface KnownChange {
  expectedRevision: number;
  reason: string;
  requestId: string;
}

export interface ConsentChange extends KnownChange {
  action: 'RECORD_CONSENT';
  consentState: Exclude<ConversationConsentState, 'NOT_RECORDED'>;
  effectiveAt: string;
  evidenceReference: string;
  noticeVersion: string;
  purpose: ConsentPurpose;
}

export interface OpeningChange extends KnownChange {
  action: 'OPEN_REQUEST';
  kind: DataRequestKind;
}

export interface ReviewChange extends KnownChange {
  action: 'ACCEPT_REQUEST' | 'CANCEL_REQUEST' | 'REJECT_REQUEST';
  targetRequestId: string;
}

export interface ExecutionChange extends KnownChange {
  action: 'EXECUTE_DATA';
  execution: DataExecution;
}

export type GovernanceChange = ConsentChange | ExecutionChange | OpeningChange | ReviewChange;

/** What has become of a change. */
export interface GovernanceReceipt {
  /** Of the conversation's governance, once the change is made */
  appliedRevision?: null | number;
  conversationId: string;
  download?: ConversationExport | null;
  found: boolean;
  requestId: string;
  /** `NOT_APPLIED` when it changed nothing and never will */
  result?: null | string;
}

/** What the service takes for an execution; its `action` is in the address. */
export type ExecutionWrite = DataExecution & KnownChange;

export interface ExecutionAnswer {
  download?: ConversationExport | null;
  receipt: GovernanceReceipt;
}

const service: CrmRequestConfig = { baseURL: '/crm-channel' };

const governancePath = (conversationId: string) => `${conversationPath(conversationId)}/governance`;
const receiptPath = (conversationId: string, requestId: string) =>
  `${governancePath(conversationId)}/requests/${encodePathSegment(requestId)}`;

/** The customer's consents and what is asked for with the messages of one conversation. */
export const conversationGovernanceApi = {
  /** Only for a change that never arrived: should it still come, it does nothing. */
  cancelAbsent: (conversationId: string, requestId: string, reason: string) =>
    requestClient.post<GovernanceReceipt>(
      `${receiptPath(conversationId, requestId)}/cancel-absent`,
      { reason },
      service,
    ),

  async change(conversationId: string, change: GovernanceChange): Promise<GovernanceReceipt> {
    const path = governancePath(conversationId);
    if (change.action !== 'EXECUTE_DATA') {
      return requestClient.post<GovernanceReceipt>(path, change, service);
    }
    const { execution, expectedRevision, reason, requestId } = change;
    const { download, receipt } = await requestClient.post<ExecutionAnswer>(
      `${path}/data`,
      { expectedRevision, reason, requestId, ...execution } satisfies ExecutionWrite,
      service,
    );
    return { ...receipt, download };
  },

  read: (conversationId: string) =>
    requestClient.get<ConversationGovernance>(governancePath(conversationId), service),

  receipt: (conversationId: string, requestId: string) =>
    requestClient.get<GovernanceReceipt>(receiptPath(conversationId, requestId), service),
};
