/*
 * Turns a failed call into a short notice on the screen, unless someone else reports it. The
 * call's options and the failure's marks decide at once; the wording waits a turn and prefers the
 * server's own text to one chosen by status or code. The last text and its time are shared by all
 * calls, so that a burst of equal failures gives one notice.
 */
import {
  isRequestCancelled,
  NETWORK_ERROR_KINDS,
  safeServerMessage,
} from '../failures/request-error';
import { isMarked } from './failure-marks';
import type { HttpFailure } from './http-failure';
import type { CrmRequestConfig } from './request-config';
import { sessionHooks } from './session-hooks';

const TEXTS = {
  badRequest: '请求错误。请检查您的输入并重试。',
  forbidden: '禁止访问, 您没有权限访问此资源。',
  internalServerError: '内部服务器错误，请稍后再试。',
  networkError: '网络异常，请检查您的网络连接后重试。',
  notFound: '未找到, 请求的资源不存在。',
  requestTimeout: '请求超时，请稍后再试。',
  unauthorized: '登录认证过期，请重新登录后继续。',
};

/** Calls of one page fail together, and it words only the first of them. */
const ONE_TROUBLE = 1000;
let lastTold = { at: 0, text: '' };

/** The notice of failures that their callers do not show themselves. They are `given` it first. */
export function toastFailure(failure: HttpFailure, given: unknown, config: CrmRequestConfig): void {
  // The timer lets the caller's catch run first: `call` throws `given` right after this, and a
  // `takeOver` there must have left its mark before `tell` looks for it.
  if (isNews(failure, config)) setTimeout(() => tell(failure, given));
}

function tell(failure: HttpFailure, given: unknown): void {
  const at = Date.now();
  const text = toastText(failure);
  const repeated = text === lastTold.text && at - lastTold.at < ONE_TROUBLE;
  // Renewed even when nothing is shown: the same text at 0, 800 and 1600 ms gives one notice, each
  // being under a second after the one before.
  lastTold = { at, text };
  const told = isMarked(given, 'takenOver') && failure.response?.status !== 401;
  if (!repeated && !told) sessionHooks()?.showError(text);
}

function isNews(failure: HttpFailure, { crmSilent, crmTakeover }: CrmRequestConfig): boolean {
  if (crmSilent || isRequestCancelled(failure) || isMarked(failure, 'sessionHandled')) return false;
  const screenTells = crmTakeover === true || sessionHooks()?.screensTell === true;
  return !screenTells || failure.response?.status === 401;
}

function toastText(failure: HttpFailure): string {
  const sent = failure.response?.data;
  const body = (typeof sent === 'object' && sent !== null ? sent : {}) as Record<string, unknown>;
  const told = [body.detail, body.error, body.message].find(
    (text): text is string => typeof text === 'string' && text !== '',
  );
  if (told) return told;
  if (isMarked(failure, 'userCentreAuth')) return TEXTS.unauthorized;
  const readable = failure.response?.status === 424 ? '' : safeServerMessage(failure, '');
  return readable || standardText(failure);
}

function standardText({ code, response }: HttpFailure): string {
  // It came, but could not be read.
  if (!response && code !== 'ERR_BAD_RESPONSE') {
    return NETWORK_ERROR_KINDS[code] === 'timeout' ? TEXTS.requestTimeout : TEXTS.networkError;
  }
  // An unreadable answer carries no response and counts as 500. A 200 refused for its envelope's
  // code also ends in the default case, as `internalServerError`.
  const status = response?.status ?? 500;
  switch (status) {
    case 401: {
      return TEXTS.unauthorized;
    }
    case 403: {
      return TEXTS.forbidden;
    }
    case 404: {
      return TEXTS.notFound;
    }
    case 408:
    case 504: {
      return TEXTS.requestTimeout;
    }
    default: {
      return status >= 400 && status < 500 ? TEXTS.badRequest : TEXTS.internalServerError;
    }
  }
}
