/*
 * Turns the short sample talks into full stored conversations with messages, one consultation,
 * history and consent. Ids follow from the position of a talk and its lines, so other samples can
 * point to them, and times are counted back from the clock's present. Customers are looked up in
 * the customer book, and the conversation book fills its map with the result.
 */
import type { CommunicationHistoryEntry } from '../../../src/api/channels/manual-communication';
import { staff } from '../../core/people';
import { seedId } from '../../core/seed';
import type { Gateway } from '../../core/types';
import { channelSamples } from '../channels/channel-seed';
import { customerBook } from '../customers/customer-book';
import type { StoredCustomer } from '../customers/customer-book';
import { sampleTalks } from './sample-talks';
import type { SampleTalk } from './sample-talks';
import { inboundOf } from './stored-conversations';
import type { StoredConversation, StoredMessage, StoredReply } from './stored-conversations';
import { newGovernance } from './stored-governance';
import type { StoredGovernance } from './stored-governance';

const minute = 60 * 1000;
const day = 24 * 60 * minute;
const tenantId = staff.everything.tenantId ?? '';

/** Sample conversations, for whatever hangs on them: `conversationSample(0)`. */
export const conversationSample = (nth: number): string => seedId('conversation', nth);

export function seedConversations(gateway: Gateway): StoredConversation[] {
  // Read once, so that the distances between the talks are exact.
  const start = gateway.clock.now();
  const { customers } = gateway.part(customerBook);
  return sampleTalks.map((talk, nth) => {
    // Compared with undefined because 0 is a valid sample customer. If the book does not know the
    // id, the conversation is simply not linked.
    const linked = talk.customer === undefined ? '' : seedId('customer', talk.customer);
    return seedConversation(talk, nth, start, customers.get(linked));
  });
}

function seedConversation(
  talk: SampleTalk,
  nth: number,
  start: number,
  customer: StoredCustomer | undefined,
): StoredConversation {
  const { agent = null, lines, minutes, name, unread = 0 } = talk;
  const agentId = agent && staff[agent].id;
  const last = start - minutes * minute;
  const messages = lines.map((line, index) => {
    // Lines lie 7 minutes apart and end at `last`. With three lines and `minutes` 10 they were
    // written 24, 17 and 10 minutes before the start.
    const sentAt = new Date(last - (lines.length - 1 - index) * 7 * minute).toISOString();
    // Replies in a talk without an agent are put down to the manager, since a reply needs an
    // author.
    return messageOf(line, sentAt, `${nth}-${index}`, agentId ?? staff.manager.id);
  });
  // A day and 7 minutes before the first message, so that the history entries are older than the
  // thread.
  const at = new Date(last - lines.length * 7 * minute - day).toISOString();
  const history: CommunicationHistoryEntry[] = [];
  // Puts the newest entry first, so the customer link ends up ahead of the assignment.
  const note = (entry: Pick<CommunicationHistoryEntry, 'action' | 'detail' | 'reason'>) =>
    history.unshift({ ...entry, actorId: staff.manager.id, changedAt: at });
  if (agent) {
    note({ action: 'ASSIGN', detail: `未分配 → ${staff[agent].name}`, reason: '按区域接待' });
  }
  if (customer) {
    note({ action: 'LINK_CUSTOMER', detail: customer.name, reason: '名片与采购单抬头一致' });
  }
  // The revision starts one above the history entries: 3 with an agent and a customer, 1 with
  // neither. Callers that state an expected revision depend on this.
  const conversation: StoredConversation = {
    accountId: channelSamples[talk.account ?? 'wecom'],
    agentId,
    cancelled: new Map(),
    consultations: [
      {
        createdAt: messages[0]?.sentAt ?? at,
        customerId: null,
        id: seedId('consultation', nth),
        leadId: null,
        leadRequestState: 'NONE',
        reason: '客户首次来信',
        status: talk.closed ? 'CLOSED' : 'OPEN',
        title: talk.need ?? topicOf(lines[0]),
        updatedAt: messages.at(-1)?.sentAt ?? at,
      },
    ],
    customerId: customer?.id ?? null,
    displayName: name,
    drafts: new Map(),
    governance: seedGovernance(talk, nth, messages[0]?.sentAt ?? at),
    history,
    id: conversationSample(nth),
    identityGroup: null,
    messages,
    open: !talk.closed,
    operations: new Map(),
    readBy: new Map(),
    revision: history.length + 1,
    seen: 0,
    tenantId,
  };
  // Can only be set once the messages are in place. With 4 customer messages and 3 unread it
  // becomes 1, the value `unreadOf` uses for users who have not read yet.
  conversation.seen = inboundOf(conversation).length - unread;
  return conversation;
}

/** What a customer wrote first, up to the end of the sentence */
const topicOf = (line = ''): string => line.slice(1).split(/[。？，]/u, 1)[0] ?? '';

/** Whoever wrote by way of a form agreed to be answered there. */
function seedGovernance({ consent }: SampleTalk, nth: number, at: string): StoredGovernance {
  const governance = newGovernance();
  // Without a stated consent the governance stays as `newGovernance` made it.
  if (!consent) return governance;
  // Used twice: with its effective time as the consent in force, and as it is in the history entry
  // that records it.
  const given = {
    evidenceReference: `LZ-202612-${String(415 + nth).padStart(4, '0')}`,
    noticeVersion: '2026-09',
    purpose: 'SERVICE_COMMUNICATION',
    state: consent,
  } as const;
  governance.consents.set(given.purpose, { ...given, effectiveAt: at });
  governance.history.push({
    action: 'RECORD_CONSENT',
    actorId: staff.manager.id,
    changedAt: at,
    consent: given,
    reason: consent === 'GRANTED' ? '客户提交表单时同意' : '客户来电要求不再发送消息',
    requestId: seedId('conversation-consent', nth),
    result: consent,
  });
  return governance;
}

/** Each line says by its first character who wrote it, and what became of it. */
function messageOf(line: string, sentAt: string, key: string, actorId: string): StoredMessage {
  // The key holds talk and line, as in `2-0`, which keeps the ids of the messages apart.
  const id = seedId(`conversation-message-${key}`, 0);
  const [mark, content] = [line.charAt(0), line.slice(1)];
  // A line such as `[image]` becomes a message of type `image` without text. It gets no reply part
  // and so counts as the customer's.
  if (mark === '[') return { content: '', contentType: line.slice(1, -1), id, sentAt };
  const message: StoredMessage = { content, contentType: 'text', id, sentAt };
  if (mark === '<') return message;
  const outcomes: Record<string, Pick<StoredReply, 'failureCategory' | 'state'>> = {
    '!': { failureCategory: 'PLATFORM_SESSION_2', state: 'FAILED' },
    '?': { failureCategory: 'TRANSPORT_UNAVAILABLE', state: 'UNKNOWN' },
  };
  // Any mark other than `[` and `<` makes a reply, accepted by default. The outcome is spread last
  // to override state and failure category; for a mark without an entry it adds nothing.
  message.reply = {
    actorId,
    changedAt: sentAt,
    failureCategory: null,
    providerCode: null,
    reason: '人工客户沟通',
    requestId: seedId(`conversation-reply-${key}`, 0),
    sentAt,
    state: 'ACCEPTED',
    ...outcomes[mark],
  };
  return message;
}
