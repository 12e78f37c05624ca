/*
 * Registers what the desk reads of conversations: the list, the messages of one, the way a reply
 * may go out, and the unread counts. Its handlers ask the conversation book on behalf of the
 * signed-in user. The base path and desk pages exported here also serve the governance, data and
 * identity routes.
 */
import type {
  Conversation,
  ConversationMessage,
  ReplyDecision,
} from '../../../src/api/channels/conversations';
import type { ConversationUnread } from '../../../src/api/unread-counts';
import type { Gateway } from '../../core/types';
import { channelBook } from '../channels/channel-book';
import { conversationBook } from './conversation-book';

export const conversationsPath = '/crm-channel/v1/conversations';
export const deskPages = { pages: ['/channels/conversations'] };

export function registerConversationReading(gateway: Gateway): void {
  const book = gateway.part(conversationBook);
  const channels = gateway.part(channelBook);

  gateway.get<never, Conversation[]>(
    conversationsPath,
    ({ user }) => book.conversationsFor(user).map(book.answerOf),
    deskPages,
  );

  gateway.get<never, ConversationMessage[]>(
    `${conversationsPath}/:id/messages`,
    ({ params, user }) => {
      const stored = book.conversation(params.id, user);
      // Fetching the messages is what marks them as read for this user, so this GET changes state.
      book.markRead(stored, user);
      return book.messagesOf(stored);
    },
    deskPages,
  );

  gateway.post<never, ReplyDecision>(
    `${conversationsPath}/:id/reply-decisions`,
    ({ params, user }) => {
      const stored = book.conversation(params.id, user);
      const { capabilities } = channels.answerOf(channels.account(stored.accountId, user));
      return {
        conversationId: stored.id,
        mode: capabilities.includes('MESSAGE_SEND') ? 'DIRECT_AVAILABLE' : 'OFFICIAL_PLATFORM',
        platform: book.platformOf(stored),
        reason: null,
      };
    },
    deskPages,
  );

  gateway.get<never, ConversationUnread>(
    '/crm-channel/v1/channels/conversation-unread',
    ({ user }) => {
      // Conversations of disabled accounts go before counting and zero counts after it, so the
      // total matches what is listed: unread counts of 2, 0 and 3 give two entries and a count of
      // 5.
      const conversations = book
        .conversationsFor(user)
        .filter(({ accountId }) => channels.isEnabled(accountId))
        .map((stored) => ({ conversationId: stored.id, unread: book.unreadOf(stored, user) }))
        .filter(({ unread }) => unread > 0);
      const count = conversations.reduce((sum, { unread }) => sum + unread, 0);
      return { conversations, count, partial: false };
    },
    deskPages,
  );
}
