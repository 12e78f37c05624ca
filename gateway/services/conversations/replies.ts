/*
 * Takes replies written by hand to a customer and keeps track of their outcome. A reply is made as
 * a record, given the platform's result and stored on a message of its conversation; a request
 * cancelled before it was known here goes into a separate map instead. The routes that name a
 * request look in both places, so within a conversation one request id stands for one reply
 * however often it comes. Resolving changes the same stored record, and answers are built from it
 * afresh.
 */
import type {
  ManualReply,
  ManualReplyRequest,
  ReplyReadiness,
  ReplyResolution,
} from '../../../src/api/channels/manual-communication';
import { REPLY_BYTES, replyBytes } from '../../../src/api/channels/reply-rules';
import { checkedReason } from '../../core/checked-reason';
import { conflict, forbidden, invalid } from '../../core/error';
import { isAdministrator } from '../../core/rights';
import type { Gateway, GatewayUser } from '../../core/types';
import { channelPlatforms } from '../channels/channel-platforms';
import { conversationBook } from './conversation-book';
import { conversationsPath, deskPages } from './conversations';
import { repliesOf } from './stored-conversations';
import type { StoredConversation, StoredReply } from './stored-conversations';

/** Hands replies to the platform, which says what becomes of them. */
export function replySender(gateway: Gateway) {
  const platforms = gateway.part(channelPlatforms);

  return { newReply, send };

  function newReply(requestId: string, reason: string, { id }: GatewayUser): StoredReply {
    const sentAt = gateway.clock.iso();
    return {
      actorId: id,
      changedAt: sentAt,
      failureCategory: null,
      providerCode: null,
      reason,
      requestId,
      sentAt,
      state: 'ACCEPTED',
    };
  }

  // Mutates the reply it is given: the platform's result is laid over the starting values such as
  // ACCEPTED, and the same object goes into the message, which is how later changes to it show in
  // the conversation.
  function send({ messages }: StoredConversation, content: string, reply: StoredReply): void {
    Object.assign(reply, platforms.takeReply());
    const { sentAt } = reply;
    messages.push({ content, contentType: 'text', id: crypto.randomUUID(), reply, sentAt });
  }
}

/** Replies sent by hand, each known by its request id for good. */
export function registerReplies(gateway: Gateway): void {
  const book = gateway.part(conversationBook);
  const { newReply, send } = gateway.part(replySender);
  const path = `${conversationsPath}/:id/communication`;

  gateway.get<never, ReplyReadiness>(
    `${path}/reply-readiness`,
    ({ params, user }) => book.readinessOf(book.conversation(params.id, user), user),
    deskPages,
  );

  gateway.get<never, ManualReply[]>(
    `${path}/replies`,
    ({ params, user }) => {
      const stored = book.conversation(params.id, user);
      // Cancelled requests have no message, so they are merged in before the ten newest are taken.
      return [...repliesOf(stored), ...stored.cancelled.values()]
        .sort((one, other) => (one.sentAt < other.sentAt ? 1 : -1))
        .slice(0, 10)
        .map((reply) => answerOf(stored, reply));
    },
    deskPages,
  );

  gateway.post<ManualReplyRequest, ManualReply>(
    `${path}/replies`,
    ({ body, params, user }) => {
      const stored = book.conversation(params.id, user);
      book.checkServes(stored, user);
      const { content, requestId } = body;
      const known = find(stored, requestId);
      // Comes before the checks below: a repeat gets the stored outcome even if the conversation
      // has moved on since, and a request cancelled earlier is not sent.
      if (known) return answerOf(stored, known);

      const reason = checkedReason(body.reason);
      if (!content?.trim()) throw invalid({ content: '请填写回复内容。' });
      if (replyBytes(content) > REPLY_BYTES) throw invalid({ content: '回复内容过长。' });
      const { canSend, generation, reason: obstacle, revision } = book.readinessOf(stored, user);
      // Compared as text, so that 7 and '7' agree. Generation and revision are checked before
      // canSend, so a stale page hears about the news first and not about an obstacle.
      if (String(body.expectedGeneration) !== String(generation)) {
        throw conflict('客户刚刚发来新消息，本次回复未发送，请查看后再发送。');
      }
      if (String(body.expectedRevision) !== String(revision)) {
        throw conflict('同事刚刚回复了客户或更新了沟通资料，本次回复未发送，请查看后再发送。');
      }
      if (!canSend) throw conflict(`${obstacle}。`);
      const reply = newReply(requestId, reason, user);
      send(stored, content, reply);
      return answerOf(stored, reply);
    },
    {
      ...deskPages,
      // Swaps an earlier answer for the reply's present state, such as RESOLVED_SENT where UNKNOWN
      // was answered; without a stored reply the earlier answer stands.
      repeated: (answer) => {
        const { conversationId, requestId } = answer as ManualReply;
        const stored = book.conversations.get(conversationId);
        const reply = stored && find(stored, requestId);
        return reply ? answerOf(stored, reply) : answer;
      },
    },
  );

  gateway.get<never, ManualReply>(
    `${path}/replies/:requestId`,
    ({ params, user }) => {
      const stored = book.conversation(params.id, user);
      const { requestId = '' } = params;
      const reply = find(stored, requestId);
      if (reply) return answerOf(stored, reply);
      // An id that is not found is a regular answer with found false, not an error.
      return { conversationId: stored.id, found: false, requestId };
    },
    deskPages,
  );

  gateway.post<ReplyResolution, ManualReply>(
    `${path}/replies/:requestId/resolve`,
    ({ body, params, user }) => {
      const stored = book.conversation(params.id, user);
      book.checkServes(stored, user);
      checkedReason(body.reason);
      const reply = find(stored, params.requestId ?? '');
      // Only UNKNOWN can be settled, and settling leaves that state, so a second attempt ends in a
      // conflict.
      if (!reply || reply.state !== 'UNKNOWN') throw conflict('该请求的结果已经确认，请刷新核对。');
      if (reply.actorId !== user.id && !isAdministrator(user)) {
        throw forbidden('只有发送人或管理员可以处置该请求。');
      }
      // Any outcome but SENT counts as not sent.
      change(reply, {
        failureCategory: 'MANUAL_RECONCILIATION',
        state: body.outcome === 'SENT' ? 'RESOLVED_SENT' : 'RESOLVED_NOT_SENT',
      });
      return answerOf(stored, reply);
    },
    deskPages,
  );

  gateway.post<ReplyResolution, ManualReply>(
    `${path}/replies/:requestId/cancel`,
    ({ body, params, user }) => {
      const stored = book.conversation(params.id, user);
      book.checkServes(stored, user);
      const reason = checkedReason(body.reason);
      const { requestId = '' } = params;
      const known = find(stored, requestId);
      // It did arrive: what became of it stands.
      if (known) return answerOf(stored, known);
      const reply = newReply(requestId, reason, user);
      reply.state = 'CANCELLED';
      // Stored under its request id without a message, so that a post with this id, arriving
      // later, finds it and stops before send.
      stored.cancelled.set(requestId, reply);
      return answerOf(stored, reply);
    },
    deskPages,
  );

  function change(reply: StoredReply, changes: Partial<StoredReply>): void {
    Object.assign(reply, changes, { changedAt: gateway.clock.iso() });
  }
}

/**
 * Sent replies win over cancelled ones; either way the stored object itself is returned, so change
 * works on it in place.
 */
function find(stored: StoredConversation, requestId: string): StoredReply | undefined {
  const sent = repliesOf(stored).find((reply) => reply.requestId === requestId);
  return sent ?? stored.cancelled.get(requestId);
}

function answerOf({ id }: StoredConversation, reply: StoredReply): ManualReply {
  const { changedAt, failureCategory, providerCode, requestId, state } = reply;
  return {
    changedAt,
    conversationId: id,
    failureCategory,
    found: true,
    providerCode,
    requestId,
    state,
  };
}
