import type { LogoutOutcome } from './session-revocation';

/** What the login page tells about the sign-out that led to it. */
export interface LogoutNotice {
  text: string;
  title: string;
  tone: 'success' | 'warning';
}

const LOGOUT_NOTICE_KEY = 'corvane-crm:logout-notice';
/** The container keeps its own, since it may clear the page's storage as a whole. */
const NATIVE_LOGOUT_NOTICE_KEY = 'corvane-crm-native:logout-notice';

export const LOGOUT_DONE_TEXT = '已退出登录';

export function logoutResultNotice(outcome: LogoutOutcome): LogoutNotice {
  return outcome === 'confirmed'
    ? {
        text: '本机的登录状态已清除，统一认证平台上的登录也已退出。',
        title: '已退出登录',
        tone: 'success',
      }
    : {
        text: '本机的登录状态和缓存资料已清除，但因网络或服务暂时不可用，没能确认统一认证平台上的登录已经退出。这次登录会在有效期结束后自动失效；如果这台设备不是本人专用，请联系管理员。',
        title: '已退出此设备，统一认证平台上的退出尚未确认',
        tone: 'warning',
      };
}

export function saveLogoutResult(outcome: LogoutOutcome, storage?: Storage): void {
  writeNotice(LOGOUT_NOTICE_KEY, outcome, storage);
}

/** The outcome of the last sign-out, told once. */
export function takeLogoutResult(storage?: Storage): LogoutOutcome | null {
  const value = takeNotice(LOGOUT_NOTICE_KEY, storage);
  // Older pages wrote 1 for a confirmed sign-out.
  return value === '1' ? 'confirmed' : outcomeOf(value);
}

export function storeLogoutNotice(
  storage: Storage | undefined,
  result: { remote: LogoutOutcome },
): void {
  writeNotice(NATIVE_LOGOUT_NOTICE_KEY, result.remote, storage);
}

export function consumeLogoutNoticeFrom(storage?: Storage): LogoutNotice | null {
  const outcome = outcomeOf(takeNotice(NATIVE_LOGOUT_NOTICE_KEY, storage));
  return outcome && logoutResultNotice(outcome);
}

/** What the personal page asks before it signs out. */
export function logoutConfirmContent(user: { account: string; tenant: string }) {
  return {
    cancel: '取消',
    confirm: '退出登录',
    facts: [
      { label: '账号', value: user.account },
      { label: '企业', value: user.tenant },
      { label: '本机缓存', value: '将清除' },
    ],
    text: '退出后将清除本机的登录状态和缓存资料，再次使用需要重新登录。',
    title: '退出登录？',
  };
}

function outcomeOf(value: null | string): LogoutOutcome | null {
  return value === 'confirmed' || value === 'unconfirmed' ? value : null;
}

function writeNotice(key: string, outcome: LogoutOutcome, storage?: Storage): void {
  try {
    const value = outcome === 'confirmed' ? 'confirmed' : 'unconfirmed';
    (storage ?? sessionStorage).setItem(key, value);
  } catch {
    // Only the notice is lost.
  }
}

function takeNotice(key: string, storage?: Storage): null | string {
  try {
    const from = storage ?? sessionStorage;
    const value = from.getItem(key);
    from.removeItem(key);
    return value;
  } catch {
    return null;
  }
}
