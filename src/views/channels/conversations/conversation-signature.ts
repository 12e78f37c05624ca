import type { Conversation, ConversationMessage } from '@/api/channels/conversations';

/** A text that changes with everything in a conversation that a reply depends on. */
export function conversationSignature(
  conversation: Conversation | undefined,
  messages: readonly ConversationMessage[],
): string {
  const { id, status, updatedAt } = conversation ?? {};
  const parts = messages.map((message) => [
    message.id,
    message.direction,
    message.sentAt,
    message.contentType,
    message.content,
    message.deliveryStatus,
  ]);
  return JSON.stringify([id, status, updatedAt, parts]);
}
