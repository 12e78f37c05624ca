import type { ConversationUnread, PendingApproval } from '../../../src/api/unread-counts';
import { seedId } from '../../core/seed';
import type { Gateway } from '../../core/types';

/** What waits for everyone outside the reminders: approvals to decide, customers to answer. */
export function waitingWork(gateway: Gateway) {
  const approvals = gateway.users.flatMap((user) =>
    [0, 1].map((nth): PendingApproval & { id: string; tenantId: null | string } => ({
      approverUserId: user.id,
      id: seedId(`approval-${user.id}`, nth),
      status: 'PENDING',
      tenantId: user.tenantId,
    })),
  );
  const conversations = [3, 1].map((unread, nth) => ({
    conversationId: seedId('conversation', nth),
    unread,
  }));
  return { approvals, conversations };
}

export function registerWaitingWork(gateway: Gateway): void {
  const work = gateway.part(waitingWork);

  gateway.get<never, PendingApproval[]>(
    '/crm-workflow/v1/approval-tasks',
    ({ query, tenantId }) =>
      work.approvals.filter(
        (task) =>
          task.tenantId === tenantId && task.status === (query.get('status') ?? task.status),
      ),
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
