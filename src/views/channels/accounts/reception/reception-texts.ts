/*
 * Turns states, codes and form input of message reception into the texts that users read. The
 * functions are pure: they look a code up in a map or test conditions in a fixed order, where the
 * first match wins. Unknown codes get a general text or are shown as they are, so a new value from
 * the service does not leave a gap. The fault and note functions answer with the empty text when
 * nothing stands in the way, and callers can test for that.
 */
import type {
  DouyinWebhookConfiguration,
  WecomCallbackConfiguration,
  WecomCallbackPurpose,
  WecomControlEvent,
} from '@/api/channels/channel-reception';

export const WECOM_PURPOSE_LABELS: Readonly<Record<WecomCallbackPurpose, string>> = {
  WECHAT_KF: '微信客服 API 接收消息',
  SELF_APP: '自建应用员工消息/通知',
};

/** Stands where nothing can be changed. */
export const READ_ONLY_TEXT =
  '接收配置由账号管理员修改；企业管理员可先在“设置账号范围”中将本人设为账号管理员。';

export function wecomCallbackStateText(configuration: WecomCallbackConfiguration): string {
  const { configured, receivingState, verifiedAt } = configuration;
  // Order counts: a changed authorisation has to be told even when verifiedAt is still set from an
  // earlier check, so the date is looked at last.
  if (!configured) return '尚未配置';
  if (receivingState === 'STALE_AUTHORIZATION') {
    return '应用授权已变化，请重新保存材料并校验 URL';
  }
  if (receivingState === 'RECEPTION_ENABLED') return '消息接收已启用';
  return verifiedAt ? 'URL 已校验，消息接收待启用' : '待官方后台保存并校验 URL';
}

const INBOX_LABELS = new Map([
  ['internal:kf_recovery', '后台漏消息补拉'],
  ['event:kf_msg_or_event', '企业微信消息通知'],
]);

export const wecomInboxRecordLabel = (eventType: string): string =>
  INBOX_LABELS.get(eventType) ?? '其他接收记录';

const WECOM_PROCESSING_STATE_LABELS = new Map([
  ['PENDING_SYNC', '等待拉取客服消息'],
  ['CONTROL_ONLY', '已记录平台通知'],
  ['PROCESSED', '已处理'],
  ['STALE', '账号或回调版本已变化'],
  ['FAILED', '等待处理故障'],
]);

/**
 * A state without a label is shown as its raw code, unlike event types, which share one general
 * label.
 */
export const processingStateLabel = (state: string): string =>
  WECOM_PROCESSING_STATE_LABELS.get(state) ?? state;

/**
 * Keyed by the bare code. A code with the profile prefix is looked up here too, once the prefix is
 * cut off.
 */
const INBOX_FAILURES = new Map([
  ['TRANSPORT_UNAVAILABLE', '网络暂不可用，保留原游标等待重试'],
  ['HTTP_REJECTED', '平台暂未接受读取，保留原游标等待重试'],
  ['TRUSTED_IP_REQUIRED', '请核查自建应用的企业可信 IP'],
  ['INVALID_CREDENTIAL', '请重新核验应用凭据和令牌'],
  ['PERMISSION_DENIED', '请核查微信客服可调用 API 的应用授权'],
  ['MESSAGE_ID_CONFLICT', '同一消息标识内容变化，需人工核对'],
  ['ACCOUNT_OR_CALLBACK_CHANGED', '账号或回调已变化，旧批次不再接收'],
  ['CREDENTIAL_KEY_UNAVAILABLE', '同步密钥或密文不可用，需修复后重新核对'],
  ['MALFORMED_RESPONSE', '平台返回结构不符合当前接口规范'],
  ['SYNC_UNAVAILABLE', '同步未完成，保留原游标等待恢复'],
]);
const PROFILE = 'PROFILE_';

/** What the code of a failed record means; nothing without one. */
export function wecomInboxFailureText(code: null | string | undefined): string {
  if (!code) return '';
  const known = INBOX_FAILURES.get(code);
  if (known) return known;
  // PROFILE_INVALID_CREDENTIAL is not a key itself, so the part behind the prefix,
  // INVALID_CREDENTIAL, supplies the advice. Without the prefix this is false, with an unknown
  // rest undefined; both lead to the general text.
  const profile = code.startsWith(PROFILE) && INBOX_FAILURES.get(code.slice(PROFILE.length));
  return profile
    ? `客户昵称暂不可用，已使用临时称呼；${profile}`
    : '平台读取未完成，请核对账号与最新状态';
}

const SESSION_CHANGES = new Map([
  ['1', '平台客服接入会话'],
  ['2', '平台客服转接会话'],
  ['3', '平台客服结束会话'],
  ['4', '平台客服重新接入会话'],
]);
const CONTROL_EVENTS = new Map([
  ['enter_session', '客户进入平台会话'],
  ['user_recall_msg', '客户撤回消息'],
  ['servicer_recall_msg', '客服撤回消息'],
  ['msg_send_fail', '平台消息发送失败'],
  ['servicer_status_change', '平台客服接待状态变化'],
]);

export function wecomControlEventText({
  changeType,
  eventType,
}: Pick<WecomControlEvent, 'changeType' | 'eventType'>): string {
  if (eventType === 'session_status_change') {
    // The map has text keys, so a numeric 3 becomes '3' before the lookup. A missing change
    // becomes 'null', which has no entry and gets the general text.
    return SESSION_CHANGES.get(String(changeType)) ?? '平台接待状态变化';
  }
  return CONTROL_EVENTS.get(eventType) ?? '其他平台事件';
}

interface CallbackMaterial {
  encodingAesKey: string;
  reason: string;
  token: string;
}

/** What keeps the material from being saved, or the empty text. */
export function wecomMaterialFault({ encodingAesKey, reason, token }: CallbackMaterial): string {
  // Both limits are included: 3 and 128 characters pass, 2 and 129 do not. Nothing is trimmed, so
  // spaces count.
  if (token.length < 3 || token.length > 128) return '回调Token须为3至128个字符。';
  // The anchors make it exactly 43 characters of the Base64 alphabet, without the padding sign;
  // '-' and '_' of the URL variant are refused.
  if (!/^[A-Za-z0-9+/]{43}$/.test(encodingAesKey)) {
    return 'EncodingAESKey须为43位字母、数字、“+”或“/”。';
  }
  return reasonFault(reason);
}

export const reasonFault = (reason: string): string => (reason.trim() ? '' : '请填写操作理由。');

/** Why the reception of messages cannot be switched on; nothing when it can. */
export function receptionNote(
  { receptionReady, verifiedAt }: WecomCallbackConfiguration,
  enabled: boolean,
): string {
  // Only the first obstacle is told. With the account disabled and the URL unverified, the user is
  // sent to enable the account, and hears of the URL after that.
  if (!receptionReady) {
    return '接收启停控制已准备；客户资料与撤回事件处理完成前，启用入口保持关闭，请暂不切换官方 API 托管。';
  }
  if (!enabled) return '请先在渠道设置的账号列表中核验并启用应用账号，再启用微信客服接收。';
  return verifiedAt
    ? ''
    : '当前回调尚未通过 URL 校验；授权变更后须重新保存回调材料并在官方后台校验。';
}

export function douyinWebhookStateText({
  state,
  verifiedAt,
}: Pick<DouyinWebhookConfiguration, 'state' | 'verifiedAt'>): string {
  if (state === 'STALE_AUTHORIZATION') return '应用授权已变化，请重新配置';
  return verifiedAt ? 'URL 已校验，仅接收授权控制事件' : '尚未通过官方URL校验';
}
