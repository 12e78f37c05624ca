/*
 * Answers the route that lists an account's conversations by the work left to do. The query is
 * read with defaults, the stored conversations are turned into rows, and the rows are narrowed in
 * steps: account and platform first, then name and assignment, then the view. The summary is
 * counted before the last step and the page is cut after it, so the counts stay the same while the
 * user switches views.
 */
import type {
  ChannelOperationRow,
  ChannelOperationsPage,
  ChannelOperationsQuery,
  OperationsView,
} from '../../../src/api/channels/channel-operations';
import { matchesKeyword } from '../../../src/shared/search-text';
import type { Gateway } from '../../core/types';
import { channelBook } from '../channels/channel-book';
import { conversationBook } from './conversation-book';
import { deskPages } from './conversations';
import { isWaiting, lastInboundAt, lastReplyAt, repliesOf } from './stored-conversations';
import type { StoredConversation, StoredReply } from './stored-conversations';

/**
 * A row may pass several tests, so the counts of the views need not add up to the total.
 */
const isIn: Record<OperationsView, (row: ChannelOperationRow) => boolean> = {
  ALL: () => true,
  FAILED: ({ failedCount }) => failedCount > 0,
  UNASSIGNED: ({ unassigned }) => unassigned,
  UNKNOWN: ({ unknownCount }) => unknownCount > 0,
  WAITING: ({ waiting }) => waiting,
};

/** The conversations of an account by what still has to be done. */
export function registerOperations(gateway: Gateway): void {
  const book = gateway.part(conversationBook);
  const channels = gateway.part(channelBook);

  gateway.get<never, ChannelOperationsPage>(
    '/crm-channel/v1/channel-operations',
    ({ query: asked, tenantId, user }) => {
      const text = (key: string) => asked.get(key) ?? '';
      // An absent limit reads as Number('') = 0 and falls back to 20, as does one that is no
      // number; an absent offset stays 0.
      const query = {
        accountId: text('accountId'),
        assignment: text('assignment') || 'ALL',
        keyword: text('keyword'),
        limit: Number(text('limit')) || 20,
        offset: Number(text('offset')),
        platform: text('platform'),
        view: text('view') || 'ALL',
      } as ChannelOperationsQuery;
      const { accountId, assignment, keyword, limit, offset, platform, view } = query;
      const rows = book
        .conversationsFor(user)
        .filter((stored) => stored.accountId === accountId && book.platformOf(stored) === platform)
        .map(rowOf)
        .filter(({ displayName }) => matchesKeyword([displayName], keyword))
        .filter(({ agentId, unassigned }) => {
          // MINE goes by the stored agent id; any value other than MINE and ALL keeps the
          // unassigned rows.
          if (assignment === 'MINE') return agentId === user.id;
          return assignment === 'ALL' || unassigned;
        });
      const countOf = (wanted: OperationsView) => rows.filter(isIn[wanted]).length;
      const matching = rows.filter(isIn[view]);
      // With 45 matching rows, a limit of 20 and an offset of 40, items holds the last 5 and total
      // stays 45.
      return {
        items: matching.slice(offset, offset + limit),
        query,
        summary: {
          failed: countOf('FAILED'),
          total: rows.length,
          unassigned: countOf('UNASSIGNED'),
          unknown: countOf('UNKNOWN'),
          waiting: countOf('WAITING'),
        },
        tenantId,
        total: matching.length,
      };
    },
    deskPages,
  );

  function rowOf(stored: StoredConversation): ChannelOperationRow {
    const { accountId, agentId, displayName, id, tenantId } = stored;
    const countOf = (wanted: StoredReply['state']) =>
      repliesOf(stored).filter(({ state }) => state === wanted).length;
    // Whoever has left, or no longer looks after the account, answers nobody.
    const agent = book.agentsOf(stored).find((one) => one.id === agentId);
    // A row is also unassigned when an agent id is stored but agentsOf does not have it; it then
    // keeps agentId with a null name.
    return {
      accountId,
      active: channels.isEnabled(accountId),
      agentId,
      agentName: agent?.name ?? null,
      displayName,
      failedCount: countOf('FAILED'),
      id,
      lastInboundAt: lastInboundAt(stored),
      lastReplyAt: lastReplyAt(stored),
      platform: book.platformOf(stored),
      tenantId,
      unassigned: !agent,
      unknownCount: countOf('UNKNOWN'),
      waiting: isWaiting(stored),
    };
  }
}
