/*
 * Keeps the conversations in one map and answers what others ask about them: who sees and who
 * serves them, what was said, what is unread and whether a reply may go out. Little of this is
 * stored; platform, delivery, time of change and readiness are worked out from the messages and
 * the channel book at each call. Callers fetch a conversation through `conversation`, which checks
 * sight of the account, and call `checkServes` before changing it. A customer's message enters
 * through `receive`, which then tells the listeners in `arrivals`.
 */
import type {
  Conversation,
  ConversationMessage,
  MessageDelivery,
} from '../../../src/api/channels/conversations';
import type { ReplyReadiness } from '../../../src/api/channels/manual-communication';
import { directory } from '../../core/directory';
import { forbidden, notFound } from '../../core/error';
import { isAdministrator } from '../../core/rights';
import type { Gateway, GatewayUser } from '../../core/types';
import { channelBook } from '../channels/channel-book';
import { maySetUpChannels } from '../channels/channel-rights';
import { customerBook } from '../customers/customer-book';
import { seedConversations } from './conversation-seed';
import { inboundOf, repliesOf } from './stored-conversations';
import type { StoredConversation, StoredMessage, StoredReply } from './stored-conversations';
import { wantsNoReplies } from './stored-governance';

/**
 * In milliseconds, like the clock: the 48 hours below come to 172,800,000.
 */
const hour = 60 * 60 * 1000;
/** What the platforms allow after each message of a customer. */
const limits = { replies: 5, time: 48 * hour };

/** The conversations of all tenants; everything about one hangs on it. */
export function conversationBook(gateway: Gateway) {
  const channels = gateway.part(channelBook);
  const people = gateway.part(directory);
  const conversations = new Map(seedConversations(gateway).map((stored) => [stored.id, stored]));

  const ofCustomer = (customerId: string) =>
    [...conversations.values()].filter((stored) => stored.customerId === customerId);
  // Lets the customer book count the conversations of a customer and hand them over to another
  // one.
  gateway.part(customerBook).belongings.push({
    count: (customerId) => ofCustomer(customerId).length,
    kind: 'channelConversations',
    move(from, to) {
      for (const stored of ofCustomer(from)) stored.customerId = to;
      // A consultation can be linked to a customer other than that of its conversation, so all
      // conversations are searched, not just those moved above.
      for (const { consultations } of conversations.values()) {
        for (const consultation of consultations) {
          if (consultation.customerId === from) consultation.customerId = to;
        }
      }
    },
  });

  /** Told of every message of a customer */
  const arrivals: ((stored: StoredConversation, message: StoredMessage) => void)[] = [];

  return {
    agentsOf,
    answerOf,
    arrivals,
    checkServes,
    conversation,
    conversations,
    conversationsFor,
    markRead,
    messagesOf,
    platformOf,
    readinessOf,
    receive,
    serves,
    unreadOf,
  };

  /** Those of the accounts that a user may see, the last one written to first. */
  function conversationsFor(user: GatewayUser): StoredConversation[] {
    const accounts = new Set(channels.accountsFor(user).map(({ id }) => id));
    // The filter yields a new array, so sorting leaves the order of the map alone. The times are
    // compared as text, which works because they share the ISO form.
    return [...conversations.values()]
      .filter(({ accountId }) => accounts.has(accountId))
      .sort((one, other) => (updatedAt(one) < updatedAt(other) ? 1 : -1));
  }

  /** One that the user may see; any other does not exist for the call. */
  function conversation(id: string | undefined, user: GatewayUser): StoredConversation {
    const found = conversations.get(id ?? '');
    if (!found) throw notFound();
    // The account is not needed here; the call throws if the user may not see it.
    channels.account(found.accountId, user);
    return found;
  }

  // Takes both: the right to set up channels, and being an administrator or a manager of this
  // account. A manager without that right can only read.
  function serves({ accountId }: StoredConversation, user: GatewayUser): boolean {
    const manages = isAdministrator(user) || channels.managersOf(accountId).includes(user.id);
    return maySetUpChannels(user) && manages;
  }

  /** Viewers of an account change nothing in its conversations. */
  function checkServes(stored: StoredConversation, user: GatewayUser): void {
    if (!serves(stored, user)) throw forbidden('您只能查看该账号的会话。');
  }

  /** Those who look after the account and have a desk to answer on. */
  function agentsOf({ accountId, tenantId }: StoredConversation) {
    // Narrower than `serves`: an administrator who does not manage the account may answer in it,
    // but is not offered as its agent.
    const managers = channels.managersOf(accountId);
    const agents = gateway.users
      .filter((user) => managers.includes(user.id) && maySetUpChannels(user))
      .map(({ id }) => id);
    return people
      .membersOf(tenantId)
      .filter(({ userId }) => agents.includes(userId))
      .map(({ displayName, userId }) => ({ id: userId, name: displayName }));
  }

  function answerOf(stored: StoredConversation): Conversation {
    return {
      channelAccountId: stored.accountId,
      contactDisplayName: stored.displayName,
      id: stored.id,
      platform: platformOf(stored),
      status: stored.open ? 'OPEN' : 'CLOSED',
      updatedAt: updatedAt(stored),
    };
  }

  function platformOf({ accountId }: StoredConversation) {
    const account = channels.accounts.get(accountId);
    if (!account) throw notFound();
    return account.platform;
  }

  function messagesOf(stored: StoredConversation): ConversationMessage[] {
    const platform = platformOf(stored);
    // Whether a message went out or came in is not stored; it follows from whether a `reply` hangs
    // on it.
    return stored.messages.map(({ content, contentType, id, reply, sentAt }) => ({
      channelAccountId: stored.accountId,
      content,
      contentType,
      conversationId: stored.id,
      deliveryStatus: reply ? deliveryOf(reply) : 'RECEIVED',
      direction: reply ? 'OUTBOUND' : 'INBOUND',
      id,
      platform,
      sentAt,
    }));
  }

  /** Whether a reply can be sent, and if not, why. */
  function readinessOf(stored: StoredConversation, user: GatewayUser): ReplyReadiness {
    const inbound = inboundOf(stored);
    const last = inbound.at(-1);
    // The current round: what follows the customer's last message, or the whole thread if they
    // never wrote. With customer, reply, customer, reply, reply, the last customer message is at
    // index 2, so the slice from 3 holds two replies.
    const since = stored.messages.slice(last ? stored.messages.indexOf(last) + 1 : 0);
    // Failed replies give their place back, while pending and unknown ones count, since they may
    // have arrived. Five replies with one failed make 4 used and 1 remaining.
    const used = since.filter(({ reply }) => reply && deliveryOf(reply) !== 'FAILED').length;
    const sends = maySend(stored);
    const remaining = sends ? Math.max(0, limits.replies - used) : 0;
    // Counted over the whole thread and without the user's own replies, so that these do not
    // outdate the user's own view.
    const byColleagues = stored.messages.filter(
      ({ reply }) => reply && reply.actorId !== user.id && deliveryOf(reply) !== 'FAILED',
    );
    // Exactly 48 hours is still in time. A thread without a customer message counts as late.
    const late = !last || gateway.clock.now() - Date.parse(last.sentAt) > limits.time;
    // The order matters, as the first obstacle that stands becomes the reason. An account that
    // cannot send also has 0 remaining, so it must come before the used-up round to be named
    // correctly.
    const obstacles: [string, boolean][] = [
      ['您只能查看该账号的会话', !serves(stored, user)],
      ['该账号目前不能发送消息，请到渠道设置核对', !sends],
      ['客户已撤回服务沟通同意，不能再发送新回复', wantsNoReplies(stored.governance)],
      ['会话已关闭，请等待客户重新咨询', !stored.open],
      ['客户最近一条消息已超过48小时，请等待客户再次来信', late],
      ['本轮回复次数已用完，请等待客户再次来信', remaining === 0],
    ];
    const obstacle = obstacles.find(([, stands]) => stands);
    // A sender hands `generation` and `revision` back. The first grows with each customer message;
    // the second joins the stored revision and the colleagues' replies, as in `3.1` for revision 3
    // and one such reply.
    return {
      canSend: !obstacle,
      conversationId: stored.id,
      generation: inbound.length,
      reason: obstacle?.[0] ?? '该会话支持站内回复',
      remaining,
      // Two who answer at once do not both reach the customer.
      revision: `${stored.revision}.${byColleagues.length}`,
    };
  }

  // A missing account means no here, whereas `platformOf` throws for it.
  function maySend({ accountId }: StoredConversation): boolean {
    const account = channels.accounts.get(accountId);
    return account ? channels.answerOf(account).capabilities.includes('MESSAGE_SEND') : false;
  }

  /** The customer writes. */
  function receive(id: string, content: string, contentType = 'text'): StoredMessage {
    const stored = conversations.get(id);
    if (!stored) throw notFound();
    const sentAt = gateway.clock.iso();
    const message = { content, contentType, id: crypto.randomUUID(), sentAt };
    stored.messages.push(message);
    // A new message reopens a closed conversation.
    stored.open = true;
    const [serving] = channels.servingOf(stored.accountId);
    serving?.inbox.unshift({
      eventType: 'event:kf_msg_or_event',
      id: crypto.randomUUID(),
      lastFailure: null,
      processingState: 'PROCESSED',
      receivedAt: sentAt,
    });
    // Comes last, so that listeners find the message in the thread and the conversation open.
    for (const tell of arrivals) tell(stored, message);
    return message;
  }

  function markRead(stored: StoredConversation, { id }: GatewayUser): void {
    // Keeps how many customer messages there were, not which. This relies on messages being
    // appended and not removed.
    stored.readBy.set(id, inboundOf(stored).length);
  }

  function unreadOf(stored: StoredConversation, { id }: GatewayUser): number {
    // Whoever has not read yet starts from the shared `seen`: with 5 customer messages and 2 seen,
    // 3 are unread. After `markRead` it is 0, and 1 after the next message.
    return inboundOf(stored).length - (stored.readBy.get(id) ?? stored.seen);
  }
}

/** When something last happened in it. */
function updatedAt(stored: StoredConversation): string {
  // A reply whose state changes later, for instance when its outcome is settled by hand, also
  // moves the conversation up in the list.
  const times = repliesOf(stored).map(({ changedAt }) => changedAt ?? '');
  return [stored.messages.at(-1)?.sentAt ?? '', ...times].sort().at(-1) ?? '';
}

/**
 * Reduces the states of a reply to what the thread shows. States not named here fall to `FAILED`
 * and so do not use up a reply in `readinessOf`.
 */
function deliveryOf({ state }: StoredReply): MessageDelivery {
  switch (state) {
    case 'ACCEPTED':
    case 'RESOLVED_SENT': {
      return 'SENT';
    }
    case 'CHECKING':
    case 'SENDING': {
      return 'PENDING';
    }
    case 'UNKNOWN': {
      return 'UNKNOWN';
    }
    default: {
      return 'FAILED';
    }
  }
}
