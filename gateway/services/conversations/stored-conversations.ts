import type {
  CommunicationHistoryEntry,
  IdentityAction,
  ManualReply,
} from '../../../src/api/channels/manual-communication';
import type { ReplyDraft, ReplyDraftWrite } from '../../../src/api/channels/reply-drafts';
import { isReplySent } from '../../../src/api/channels/reply-rules';
import type { StoredConsultation } from './stored-consultations';
import type { StoredGovernance } from './stored-governance';

/** A reply as it was sent from here, and what has become of it. */
export interface StoredReply extends Required<
  Pick<ManualReply, 'changedAt' | 'failureCategory' | 'providerCode' | 'requestId' | 'state'>
> {
  actorId: string;
  reason: string;
  sentAt: string;
}

export interface StoredMessage {
  content: string;
  contentType: string;
  id: string;
  /** None on what the customer wrote. */
  reply?: StoredReply;
  sentAt: string;
}

export interface StoredDraft extends Omit<ReplyDraft, 'conversationId'> {
  /** What the user did under which request id. */
  writes: Map<string, ReplyDraftWrite['action']>;
}

export interface StoredConversation {
  accountId: string;
  agentId: null | string;
  /** Requests that were cancelled before they arrived; should they still come, nothing is sent. */
  cancelled: Map<string, StoredReply>;
  /** The current one first */
  consultations: StoredConsultation[];
  customerId: null | string;
  displayName: string;
  /** By user id. */
  drafts: Map<string, StoredDraft>;
  governance: StoredGovernance;
  /** Newest first. */
  history: CommunicationHistoryEntry[];
  id: string;
  identityGroup: null | string;
  /** Oldest first. */
  messages: StoredMessage[];
  /** Ends on the platform, and starts again when the customer writes. */
  open: boolean;
  operations: Map<string, IdentityAction>;
  /** How many of the customer's messages a user has read; `seen` counts for everybody else. */
  readBy: Map<string, number>;
  /** Of who the customer is and who looks after them. */
  revision: number;
  seen: number;
  tenantId: string;
}

export const inboundOf = ({ messages }: StoredConversation): StoredMessage[] =>
  messages.filter(({ reply }) => !reply);

/** Oldest first, as the messages. */
export const repliesOf = ({ messages }: StoredConversation): StoredReply[] =>
  messages.flatMap(({ reply }) => reply ?? []);

export const lastInboundAt = (stored: StoredConversation): null | string =>
  inboundOf(stored).at(-1)?.sentAt ?? null;

/** When the last reply went out that has surely arrived at the platform. */
export const lastReplyAt = (stored: StoredConversation): null | string =>
  repliesOf(stored).filter(isReplySent).at(-1)?.sentAt ?? null;

export const isWaiting = (stored: StoredConversation): boolean =>
  stored.open && (lastInboundAt(stored) ?? '') > (lastReplyAt(stored) ?? '');
