/*
 * Offers the analysis behind reply suggestions: it quotes the latest messages, joins what the
 * customer has asked since the last reply and puts a fitting knowledge entry into the draft, or
 * else a holding answer. The quoted texts also serve for comparison later, when isForgotten looks
 * for them among the current messages.
 */
import type { ConversationMessage } from '../../../src/api/channels/conversations';
import type { Gateway } from '../../core/types';
import { conversationBook } from '../conversations/conversation-book';
import { inboundOf, isWaiting, lastReplyAt } from '../conversations/stored-conversations';
import { analysisBook } from './analysis-book';
import { answerKnowledge } from './consultation-answers';

/**
 * Begins each excerpt taken from knowledge; isForgotten tells by it that no message has to match.
 */
const knowledge = '应答知识';

/**
 * Used for quoting and for finding the quotation again: with another format, excerpts kept from
 * before would count as forgotten.
 */
const quote = ({ content, direction, sentAt }: ConversationMessage): string =>
  `${direction === 'INBOUND' ? '客户' : '客服'} ${sentAt}：${content}`;

/** A reply to what a customer asked since the last one, by what is known of the channel account. */
export function offerReplySuggestions(gateway: Gateway): void {
  const book = gateway.part(conversationBook);

  gateway.part(analysisBook).offer('CONVERSATION_REPLY', {
    isForgotten(quoted, id, user) {
      const messages = book.messagesOf(book.conversation(id, user));
      return !quoted.startsWith(knowledge) && !messages.some((said) => quote(said) === quoted);
    },
    read(id, user) {
      const stored = book.conversation(id, user);
      const basis = book
        .messagesOf(stored)
        .slice(-6)
        // What never reached the customer was not said.
        .filter(({ content, deliveryStatus }) => content && deliveryStatus !== 'FAILED')
        .map((said) => ({ cited: said.direction === 'INBOUND', text: quote(said) }));
      // The conversation is still quoted here, but nothing is drafted.
      if (!isWaiting(stored)) {
        return { basis, draft: '', reviewed: true, waitsFor: '客户没有等待回复的消息。' };
      }
      // Without a reply so far, the empty string sorts before every timestamp, so all inbound
      // messages count.
      const answeredAt = lastReplyAt(stored) ?? '';
      const asked = inboundOf(stored)
        .filter(({ sentAt }) => sentAt > answeredAt)
        .map(({ content }) => content)
        .join('\n');
      const entry = gateway.part(answerKnowledge).about(stored.accountId, asked);
      const pictures = stored.messages.some(({ contentType }) => contentType !== 'text');
      return {
        basis: entry
          ? [...basis, { cited: true, text: `${knowledge}“${entry.title}”：${entry.body}` }]
          : basis,
        draft: entry
          ? `您好，${entry.body}如需进一步确认，我马上为您跟进。`
          : '您好，您的问题已经收到，我核实后尽快回复您。',
        missing: [
          ...(pictures ? ['图片消息的内容未纳入本次分析'] : []),
          '价格、交期等承诺请先与负责人核对',
        ],
        reviewed: true,
      };
    },
    title: '回复建议',
  });
}
