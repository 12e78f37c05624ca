import { composeFailureText, salesFailureReason, withDiagnosticId } from '../failure-text';

export const CAMPAIGN_CHANNEL_LABELS: Readonly<Record<string, string>> = Object.freeze({
  WEB: '网站',
  WECHAT: '微信公众号',
  WECOM: '企业微信',
  DOUYIN: '抖音',
  OFFLINE: '线下',
  OTHER: '其他',
});

/** A text that names the service's own code is none for users. */
const OF_THE_SERVICE = /exception|org\.springframework|com\.corvane/i;

/** Whether a write may have taken effect although it failed: the page blocks further ones until it knows. */
export function isUnconfirmedWriteFailure(failure: unknown): boolean {
  const { status = 0 } = salesFailureReason(failure);
  return status < 400 || status >= 500 || [408, 409, 429].includes(status);
}

/** The one text that a screen shows for a failed call on campaigns, intake and the values of leads. */
export function describeMarketingFailure(failure: unknown): string {
  const reason = salesFailureReason(failure);
  const { status, traceId } = reason;
  if ((status === 400 || status === 422) && !reason.reason) {
    const sent = sentText(failure);
    if (/[\u4e00-\u9fff]/.test(sent) && !OF_THE_SERVICE.test(sent)) {
      return withDiagnosticId(sent, traceId);
    }
  }
  return composeFailureText(
    refusalText(reason),
    reason,
    '操作未完成，请核对网络、权限和最新状态。',
  );
}

function refusalText({ reason, status }: { reason: string; status?: number }): string {
  if (status === 409) return '记录已变化，请刷新并重新确认。';
  if (status === 403 || status === 404) return '当前资料不可访问或权限已变化，请刷新范围。';
  const refusedInput = (status === 400 || status === 422) && !reason;
  return refusedInput ? '填写资料未通过校验，请核对各项内容后重新保存。' : '';
}

/** A field code in a sentence for users makes it no worse, so this looks at what the server wrote. */
function sentText(failure: unknown): string {
  const { data, response } = recordOf(failure);
  const text = [recordOf(response).data, data, failure]
    .map(recordOf)
    .flatMap(({ detail, message, msg }) => [message, msg, detail])
    .find(Boolean);
  return typeof text === 'string' ? text.trim() : '';
}

function recordOf(value: unknown): Record<string, unknown> {
  return typeof value === 'object' && value !== null ? (value as Record<string, unknown>) : {};
}
