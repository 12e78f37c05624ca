import type { ConversationUnread, PendingApproval } from '../../../src/api/unread-counts';
import { asked } from '../../core/asked';
import { seedId } from '../../core/seed';
import type { Gateway } from '../../core/types';
import { pendingTasks } from '../approvals/pending-tasks';

/** Customers who wait for an answer. */
export function waitingWork() {
  const conversations = [3, 1].map((unread, nth) => ({
    conversationId: seedId('conversation', nth),
    unread,
  }));
  return { conversations };
}

export function registerWaitingWork(gateway: Gateway): void {
  const tasks = gateway.part(pendingTasks);
  const work = gateway.part(waitingWork);

  gateway.get<never, PendingApproval[]>(
    '/crm-workflow/v1/approval-tasks',
    ({ query, tenantId }) =>
      tasks
        .all()
        .filter((task) => task.tenantId === tenantId && asked(query).is('status', task.status)),
    { pages: ['/office/approvals'] },
  );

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
