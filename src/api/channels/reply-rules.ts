import type { ManualReply, ManualReplyRequest } from './manual-communication';

/** What one reply can hold, in bytes. */
export const REPLY_BYTES = 2048;

export const replyBytes = (content: string): number => new TextEncoder().encode(content).length;

export const isReplyTooLong = (content: string): boolean =>
  content.length > 2000 || replyBytes(content) > REPLY_BYTES;

/** The platform has it, or a person knows that the customer does. */
export const isReplySent = ({ state }: Pick<ManualReply, 'state'>): boolean =>
  state === 'ACCEPTED' || state === 'RESOLVED_SENT';

/**
 * How far a reply has come, in the words of `usePendingWrite`: also one of unknown outcome is still
 * running, until somebody finds out.
 */
export function replyProgress(reply: ManualReply): 'absent' | 'done' | 'running' {
  if (!reply.found) return 'absent';
  const ended = ['CANCELLED', 'FAILED', 'RESOLVED_NOT_SENT'].includes(reply.state ?? '');
  return ended || isReplySent(reply) ? 'done' : 'running';
}

/** An answer about another reply, or half an answer, says nothing about this one. */
export function checkedReply(
  reply: ManualReply,
  conversationId: string,
  { requestId }: Pick<ManualReplyRequest, 'requestId'>,
): ManualReply {
  const fits = reply?.conversationId === conversationId && reply.requestId === requestId;
  if (!fits) throw new Error('发送回执与原请求不符');
  return reply;
}
