/*
 * Reads the channel consultation behind a lead and shapes it for display: facts about the channel,
 * messages with a heading and a text, a sentence for when there is nothing to list, and the route
 * to the conversation desk. It rejects when the request fails or the answer belongs to another
 * lead.
 */
import { leadChannelSourceApi } from '@/api/channels/channel-consultations';
import { CHANNEL_PLATFORMS } from '@/api/channels/channel-labels';
import { DELETED_TEXT, isTextMessage } from '@/api/channels/conversations';
import type { CrmRequestConfig } from '@/api/request';
import { formatSalesDateTime } from '@/shared/shanghai-time';

export const CONSULTATION_DESK = '/channels/conversations';
export const CONSULTATION_UNREADABLE =
  '来源咨询不可访问或属于旧版事件。未显示旧资料，也不会推测消息内容。';

/** Of what may never have reached the customer */
const IN_DOUBT: Readonly<Partial<Record<string, string>>> = {
  FAILED: '发送失败',
  UNKNOWN: '结果未知',
};

/** The consultation that a lead was made of, as both faces show it. */
export async function readLeadConsultation(leadId: string, config?: CrmRequestConfig) {
  const source = await leadChannelSourceApi(leadId, config);
  if (source.leadId !== leadId) throw new Error('The source of another lead was answered');
  const { accountName, agentName, consultationId, conversationId, messages } = source;
  const platform = CHANNEL_PLATFORMS.find(({ value }) => value === source.platform);
  // Absent and empty `messages` both give an empty list, and only `silence` tells them apart. In a
  // heading the empty parts are filtered out, so a failed outbound message ends in `发送失败`, while a
  // status outside `IN_DOUBT` leaves just the side and the time.
  return {
    facts: [
      { label: '沟通平台', value: platform?.label ?? '未知平台' },
      { label: '渠道账号', value: accountName || '名称暂不可用' },
      { label: '接待同事', value: agentName || '尚未分配' },
    ],
    messages: (messages ?? []).map((message) => ({
      head: [
        message.direction === 'INBOUND' ? '客户' : '客服',
        formatSalesDateTime(message.sentAt),
        IN_DOUBT[message.deliveryStatus],
      ]
        .filter(Boolean)
        .join(' · '),
      id: message.id,
      text: isTextMessage(message)
        ? message.content || DELETED_TEXT
        : '非文本消息，请前往官方平台查看。',
    })),
    /** The service leaves the messages out for whoever may not see the account. */
    silence: messages
      ? '这次咨询还没有消息。'
      : `线索权限不包含消息查看权限；咨询内容请向${agentName ? '接待同事' : '渠道账号管理员'}了解。`,
    way: { path: CONSULTATION_DESK, query: { consultationId, conversationId } },
  };
}
