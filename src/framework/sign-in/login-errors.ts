/*
 * Turns the ways a sign-in can fail into a kind with a title and a description, and checks
 * beforehand whether the platform answers. The callback's query goes through `callbackParamsError`
 * and a thrown exchange error through `exchangeErrorKind`; both end in `loginError`, which takes
 * the texts from one table. The probe stands apart and yields a plain boolean.
 */
import { STATE_MISMATCH_TEXT } from '@/framework/session/palisk-session';
import { parseUrl } from '@/shared/parse-url';

/**
 * Title first, then description: `loginError` unpacks by position. The keys form `LoginErrorKind`,
 * so a new entry adds a kind.
 */
const LOGIN_ERRORS = {
  denied: [
    '统一认证未完成本次登录',
    '登录已取消，或统一认证拒绝了本次请求（例如账号尚未开通CorvaneCRM）。请重新登录；如持续出现，请联系系统管理员。',
  ],
  'missing-params': [
    '登录信息不完整',
    '统一认证返回的登录信息不完整，可能是链接被截断或页面被重复打开。请重新登录。',
  ],
  session: ['账号信息加载失败', '已通过统一认证，但暂时无法读取账号信息。请重新登录。'],
  'state-mismatch': [
    '登录校验未通过',
    '本次登录与发起登录的页面不一致，可能已在其他窗口重新登录或登录等待过久。为保护账号安全，请重新登录。',
  ],
  'token-exchange': [
    '登录凭证获取失败',
    '统一认证已确认身份，但未能取得登录凭证。请重新登录；如持续出现，请联系系统管理员。',
  ],
  unreachable: [
    '暂时无法连接统一认证平台',
    'Corvane统一认证平台暂时无法访问，可能是网络不通或服务维护中。请检查网络后重新登录；如持续出现，请联系系统管理员。',
  ],
} as const;

export type LoginErrorKind = keyof typeof LOGIN_ERRORS;

export interface LoginError {
  description: string;
  kind: LoginErrorKind;
  title: string;
}

export function loginError(kind: LoginErrorKind): LoginError {
  const [title, description] = LOGIN_ERRORS[kind];
  return { description, kind, title };
}

/** What the address that the platform sent the user back to says of a failure. */
export function callbackParamsError(query: Record<string, unknown>): LoginError | undefined {
  // An error wins over a code and state that arrive with it.
  const error = textOf(query.error);
  if (error) {
    const down = error === 'server_error' || error === 'temporarily_unavailable';
    return loginError(down ? 'unreachable' : 'denied');
  }
  return textOf(query.code) && textOf(query.state) ? undefined : loginError('missing-params');
}

export function exchangeErrorKind(error: unknown): LoginError {
  if (error instanceof TypeError) return loginError('unreachable');
  // The mismatch is told by its message alone, so whoever throws it must use this same constant.
  const mismatch = error instanceof Error && error.message === STATE_MISMATCH_TEXT;
  return loginError(mismatch ? 'state-mismatch' : 'token-exchange');
}

/** Whether leaving for the platform makes sense; a slow platform never keeps anybody out. */
export async function probeSignInPlatform(
  url: string,
  options: { fetch?: typeof fetch; origin?: string; timeoutMs?: number } = {},
): Promise<boolean> {
  const { origin = window.location.origin, timeoutMs = 8000 } = options;
  const target = parseUrl(url, origin);
  if (!target) return false;
  const own = target.origin === origin;
  const controller = new AbortController();
  const timer = setTimeout(() => controller.abort(), timeoutMs);
  try {
    const { status } = await (options.fetch ?? fetch)(target.origin + target.pathname, {
      cache: 'no-store',
      credentials: 'omit',
      mode: own ? 'same-origin' : 'no-cors',
      redirect: own ? 'manual' : 'follow',
      signal: controller.signal,
    });
    // A `no-cors` answer and an unfollowed redirect both read as status 0, which counts as
    // reachable.
    return ![502, 503, 504].includes(status);
  } catch {
    // True when the timeout aborted the request, false when it failed earlier, as with a refused
    // connection.
    return controller.signal.aborted;
  } finally {
    clearTimeout(timer);
  }
}

function textOf(value: unknown): string {
  return typeof value === 'string' ? value.trim() : '';
}
