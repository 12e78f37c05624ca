/*
 * Turns the states, failure categories and remaining count of a reply into the Chinese text shown
 * to the user. The two tables hold the fixed wording, and the functions pick from them and join
 * the parts into one sentence, with fallbacks for values that are absent or not in a table.
 */
import type {
  ManualReply,
  ManualReplyState,
  ReplyFailureCategory,
  ReplyReadiness,
} from '@/api/channels/manual-communication';

/**
 * Record over the whole union makes the type checker demand a text for each state that is added to
 * it.
 */
export const REPLY_STATES: Readonly<Record<ManualReplyState, string>> = {
  ACCEPTED: '平台已接收',
  CANCELLED: '原请求已取消，未发送',
  CHECKING: '正在检查发送条件',
  FAILED: '发送失败',
  RESOLVED_NOT_SENT: '人工确认未发送',
  RESOLVED_SENT: '人工确认已发送',
  SENDING: '正在发送',
  UNKNOWN: '结果未知，禁止重发',
};

export const REPLY_FAILURES: Readonly<Record<ReplyFailureCategory, string>> = {
  DELIVERY_FAILED: '平台接受后通知投递失败',
  HTTP_REJECTED: '平台HTTP响应未确认',
  INTERRUPTED_AFTER_CLAIM: '发送中断，结果未知',
  INVALID_CREDENTIAL: '应用凭据或令牌不可用，请重新核验',
  MALFORMED_RESPONSE: '平台回执格式无法确认',
  MANUAL_RECONCILIATION: '已记录人工核对结果',
  NOT_ATTEMPTED: '检查阶段中断，尚未调用发送接口',
  PERMISSION_DENIED: '应用没有官方发送权限',
  PLATFORM_SESSION_2: '平台会话正在排队，未擅自转接',
  PLATFORM_SESSION_4: '平台会话已结束，请等待客户重新咨询',
  PRE_SEND_REJECTED: '发送前授权、账号或沟通资料已变化，请刷新核对',
  PROVIDER_REJECTED: '官方平台拒绝请求',
  RESULT_UNKNOWN: '发送结果未知，请先核对',
  TRANSPORT_UNAVAILABLE: '网络结果未确认',
  TRUSTED_IP_REQUIRED: '企业微信可信IP未授权，请到渠道设置核验',
};

export const replyStateText = ({ state }: Pick<ManualReply, 'state'>): string =>
  (state && REPLY_STATES[state]) || '未发现原请求';

/**
 * Without a category the empty value itself is returned, which lets the caller leave out the
 * colon. A category the table lacks at run time gets the general text.
 */
export function replyFailureText({ failureCategory }: Pick<ManualReply, 'failureCategory'>) {
  return failureCategory && (REPLY_FAILURES[failureCategory] ?? '请求未完成，请核对发送记录');
}

export const MISSING_REPLY_TEXT = '尚未发现原请求；核对后可重试同一请求，不能自动换编号。';

/** What has become of a reply, in one sentence. */
export function replyOutcomeText(reply: ManualReply): string {
  // Comes first because a reply that was not found has no outcome to describe.
  if (!reply.found) return MISSING_REPLY_TEXT;
  const why = replyFailureText(reply);
  const code = reply.providerCode ? `（平台错误码 ${reply.providerCode}）` : '';
  // State FAILED with PROVIDER_REJECTED and code 5 gives "发送失败：官方平台拒绝请求（平台错误码 5）。"; ACCEPTED with
  // neither gives "平台已接收。".
  return `${replyStateText(reply)}${why ? `：${why}` : ''}${code}。`;
}

/** Below zero the platform does not count them. */
export const remainingText = ({ remaining }: Pick<ReplyReadiness, 'remaining'>): string =>
  remaining >= 0 ? `当前剩余 ${remaining} 次回复` : '';
