import { fieldsOf } from '@/shared/fields-of';

import { takeOver } from '../client/failure-marks';
import { withDiagnosticId } from '../failures/failure-text';
import { normalizeRequestError } from '../failures/request-error';

const STATUS_TEXTS: Readonly<Record<number, string>> = {
  401: '登录已过期，请重新登录后读取配置。',
  403: '用户中心未授权此菜单所属配置按钮。',
  404: '配置接口或所选资源不存在，请核对服务版本与入口地址。',
  409: '配置版本或请求内容已变化，请刷新核对。',
  424: '登录已过期，请重新登录后读取配置。',
  503: '共享配置暂不可用，请核对用户中心增量、服务版本和公共参数。',
};

export const UNCONFIRMED_REQUEST_TEXT = '操作结果未确认，请先核对上次请求，不会自动重复提交。';

/** A named secret with its value, a bearer token, an API key or a signed token. */
const SECRET =
  /(?:passw(?:or)?d|pwd|token|secret|(?:api|access|private)[\s_-]?key|密码|口令|令牌|密钥)["']?\s*[:=：]\s*["']?[\x21-\x7e]{4}|bearer\s+\S|\bsk-[\w-]{8}|\beyJ[\w-]+\.[\w-]+/i;

/**
 * The text of a failed call on screens of configuration, settings and attachments. What the server
 * says stands as it is, unless it carries a secret.
 */
export function describeConfigurationError(
  failure: unknown,
  mode: 'file' | 'read' | 'write' = 'write',
): string {
  takeOver(failure);
  const { status, traceId } = normalizeRequestError(failure);
  const known = serverText(failure) ?? (status === undefined ? undefined : STATUS_TEXTS[status]);
  if (mode === 'read') {
    const text = known ?? '配置读取失败，请刷新重试；本次读取没有提交修改。';
    return withDiagnosticId(text, traceId);
  }
  if (known) return known;
  if (mode === 'file') {
    return failure instanceof Error ? failure.message : '字段文件载入失败，请核对格式和版本。';
  }
  return UNCONFIRMED_REQUEST_TEXT;
}

/** An answered call fails with the answer's body, any other one with an error of the client. */
function serverText(failure: unknown): string | undefined {
  const { response } = fieldsOf(failure);
  if (!response && failure instanceof Error) return undefined;
  const { detail, message, msg } = fieldsOf(response ? fieldsOf(response).data : failure);
  return [detail, msg, message].find(
    (text): text is string => typeof text === 'string' && text !== '' && !SECRET.test(text),
  );
}
