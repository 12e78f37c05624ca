import type { Conversation, MessageDelivery, ReplyDecision } from '@/api/channels/conversations';
import type {
  ManualReply,
  ManualReplyState,
  ReplyFailureCategory,
  ReplyReadiness,
} from '@/api/channels/manual-communication';
import { isReplySent, replyProgress } from '@/api/channels/reply-rules';
import {
  addDays,
  formatShanghaiDate,
  formatShanghaiTime,
  shanghaiToday,
} from '@/shared/shanghai-time';

import { REPLY_FAILURES, REPLY_STATES } from '../reply/reply-texts';

export interface ReplyNotice {
  detail?: string;
  message: string;
  type: 'error' | 'info' | 'success' | 'warning';
}

const DELIVERY: Readonly<Record<MessageDelivery, string>> = {
  FAILED: '发送失败',
  PENDING: '正在发送',
  RECEIVED: '已接收',
  SENT: '已发送',
  UNKNOWN: '结果未知',
};

export const deliveryText = (status: MessageDelivery): string => DELIVERY[status] ?? '状态待核实';

export const conversationStatusText = ({ status }: Pick<Conversation, 'status'>): string =>
  status === 'OPEN' ? '进行中' : '已关闭';

const STATES: Readonly<Record<ManualReplyState, string>> = { ...REPLY_STATES, ACCEPTED: '已发送' };

const FAILURES: Readonly<Record<ReplyFailureCategory, string>> = {
  ...REPLY_FAILURES,
  HTTP_REJECTED: '平台响应未确认',
  INVALID_CREDENTIAL: '应用凭据不可用，请重新核验',
  MALFORMED_RESPONSE: '平台回执无法确认',
  NOT_ATTEMPTED: '检查阶段中断，尚未发送',
  TRUSTED_IP_REQUIRED: '企业微信可信地址未授权，请到渠道设置核验',
};

export const MISSING_REPLY_TEXT = '未发现原请求';

function replyStateText({ failureCategory, found, state }: ManualReply): string {
  if (!found) return MISSING_REPLY_TEXT;
  const text = (state && STATES[state]) || '状态待核实';
  if (!failureCategory) return text;
  return `${text}：${FAILURES[failureCategory] ?? '请求未完成，请核对发送记录'}`;
}

/** What has become of a reply, above the composer */
export function replyNotice(reply: ManualReply): ReplyNotice {
  const message = replyStateText(reply);
  if (replyProgress(reply) !== 'done') {
    const settled = reply.state === 'UNKNOWN' ? '收到与否请在电脑上人工核对处置。' : '';
    return { detail: `核对前不要重复发送。${settled}`, message, type: 'warning' };
  }
  return isReplySent(reply)
    ? { detail: '平台已接收不代表客户已读。', message, type: 'success' }
    : { message, type: 'error' };
}

/** Why no reply can be written here. */
export function readOnlyText(
  mayManage: boolean,
  decision: ReplyDecision | undefined,
  readiness: ReplyReadiness | undefined,
): string {
  if (!mayManage) return '当前账号没有回复权限，只能查看。';
  const direct = decision?.mode === 'DIRECT_AVAILABLE';
  if (!decision || (direct && !readiness)) return '暂时无法确认回复条件，请稍后重试。';
  const reason = direct ? readiness?.reason : decision.reason;
  return reason || '该账号未获官方发送权限，只能查看。请前往官方平台回复。';
}

/** The time of today, "昨天", or the day without its year */
export function conversationTimeLabel(
  instant: null | string | undefined,
  now = new Date(),
): string {
  const date = formatShanghaiDate(instant);
  if (date === '—') return '';
  const today = shanghaiToday(now);
  if (date === today) return formatShanghaiTime(instant);
  return date === addDays(today, -1) ? '昨天' : date.slice(5);
}
