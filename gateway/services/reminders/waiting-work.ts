import type { ConversationUnread } from '../../../src/api/unread-counts';
import { seedId } from '../../core/seed';
import type { Gateway } from '../../core/types';

/** Customers who wait for an answer. */
function waitingWork() {
  const conversations = [3, 1].map((unread, nth) => ({
    conversationId: seedId('conversation', nth),
    unread,
  }));
  return { conversations };
}

export function registerWaitingWork(gateway: Gateway): void {
  const work = gateway.part(waitingWork);

  gateway.get<never, ConversationUnread>(
    '/crm-channel/v1/channels/conversation-unread',
    () => ({
      conversations: work.conversations,
      count: work.conversations.reduce((sum, { unread }) => sum + unread, 0),
      partial: false,
    }),
    { pages: ['/channels/conversations'] },
  );
}
