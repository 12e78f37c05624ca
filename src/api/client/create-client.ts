import { preferences } from '@/framework/preferences';
import { withBasePath } from '@/framework/session/oauth-navigation';
import {
  getSessionTenant,
  refreshPaliskToken,
  storedSessionExpired,
} from '@/framework/session/palisk-session';

import { noteAnsweredWrite } from '../failures/writes';
import { keepEarly } from './early-answers';
import { bodyWithContext } from './error-context';
import { toastFailure } from './failure-toast';
import { sendWithRetry } from './get-503-retry';
import type { HttpAnswer } from './http-failure';
import { HttpFailure } from './http-failure';
import { notSent } from './not-sent';
import { readAnswer } from './read-answer';
import type { CrmClientConfig, CrmRequestConfig } from './request-config';
import { currentAuthorization, settleLostSignIn } from './session-road';
import type { SentRequest } from './transport';
import { addressOf, send } from './transport';

export interface CrmClientOptions {
  /** Sends the bearer token and settles a lost sign-in; true unless given. */
  authenticated?: boolean;
  /** Shows failures that their callers do not take over; true unless given. */
  showErrors?: boolean;
  /** The platform's user centre answers 424 where others answer 401. */
  userCentre?: boolean;
}

/**
 * Answers are given in the client's form. A failure that was answered rejects with the answer's
 * body, any other one with an `HttpFailure`.
 */
export interface CrmRequestClient {
  delete: <T = unknown>(url: string, config?: CrmRequestConfig) => Promise<T>;
  get: <T = unknown>(url: string, config?: CrmRequestConfig) => Promise<T>;
  /** Asks for what `get` will be asked for in a moment, and then has its answer. */
  getEarly: (url: string, config?: CrmRequestConfig) => void;
  post: <T = unknown>(url: string, body?: unknown, config?: CrmRequestConfig) => Promise<T>;
  put: <T = unknown>(url: string, body?: unknown, config?: CrmRequestConfig) => Promise<T>;
  request: <T = unknown>(url: string, config: CrmRequestConfig & { method: string }) => Promise<T>;
}

/** The platform's answer to a call of its user centre. */
interface PlatformEnvelope {
  code: number;
  data: unknown;
}

export function createCrmRequestClient(
  baseURL: string,
  { timeout = 10_000 }: CrmClientConfig,
  envelope = true,
  { authenticated = true, showErrors = true, userCentre = false }: CrmClientOptions = {},
): CrmRequestClient {
  const requestOf = (
    method: string,
    path: string,
    body: unknown,
    config: CrmRequestConfig,
  ): SentRequest => ({
    ...config,
    address: addressOf(withBasePath(config.baseURL ?? baseURL), path, config.params),
    body: body instanceof FormData ? body : JSON.stringify(body),
    method: method.toUpperCase(),
    timeout: config.timeout ?? timeout,
  });

  /** Goes out at once: the calls of a page's setup are under way before the page is drawn. */
  async function call<T>(
    method: string,
    path: string,
    body: unknown,
    config: CrmRequestConfig = {},
  ): Promise<T> {
    const request = requestOf(method, path, body, config);
    try {
      return (await signAndSend(request)) as T;
    } catch (error) {
      const failure = error as HttpFailure;
      const given = failure.response ? bodyWithContext(failure.response, request.method) : failure;
      if (showErrors) toastFailure(failure, given, request);
      throw given;
    } finally {
      if (request.method !== 'GET') noteAnsweredWrite();
    }
  }

  async function signAndSend(request: SentRequest, isResend = false): Promise<unknown> {
    // Once refused, a silent call is not sent again: what it counts would be missing.
    if (authenticated && request.crmSilent && storedSessionExpired()) {
      await refreshPaliskToken().catch(() => undefined);
    }
    const signature = authenticated ? currentSignature() : {};
    try {
      return await exchange({ ...request, headers: headersOf(request, signature) });
    } catch (error) {
      const failure = error as HttpFailure;
      const status = failure.response?.status;
      const isLost = status === 401 || (userCentre && status === 424);
      if (!authenticated || !isLost || request.crmSilent) throw failure;
      const resend = isResend ? undefined : () => signAndSend(request, true);
      return settleLostSignIn(failure, signature.Authorization, resend);
    }
  }

  async function exchange(request: SentRequest): Promise<unknown> {
    const isOffline = globalThis.navigator?.onLine === false;
    // Without a network no write goes out, and none is left open.
    if (isOffline && request.method !== 'GET') throw notSent('NETWORK_UNREACHABLE');
    const answer = await readAnswer(await sendWithRetry(request), request);
    if (envelope) return openEnvelope(answer);
    return request.responseReturn === 'raw' ? answer : answer.data;
  }

  return {
    delete: (url, config) => call('delete', url, config?.data, config),
    get: (url, config) => call('get', url, undefined, config),
    getEarly(url, config = {}) {
      const request = requestOf('get', url, undefined, config);
      const signed = { ...request, headers: headersOf(request, currentSignature()) };
      keepEarly(signed, send(signed));
    },
    post: (url, body, config) => call('post', url, body, config),
    put: (url, body, config) => call('put', url, body, config),
    request: (url, config) => call(config.method, url, config.data, config),
  };
}

function currentSignature(): { Authorization?: string; 'J-Cat'?: string } {
  const authorization = currentAuthorization();
  const tenant = getSessionTenant();
  return {
    ...(authorization && { Authorization: authorization }),
    ...(tenant && { 'J-Cat': tenant }),
  };
}

function headersOf({ body, headers }: SentRequest, signature: object): Record<string, string> {
  const all: Record<string, string> = {
    Accept: 'application/json, text/plain, */*',
    'Content-Type': 'application/json;charset=utf-8',
    ...headers,
    'Accept-Language': preferences.app.locale,
    ...signature,
  };
  // The browser itself names the boundary of a form.
  if (typeof body !== 'string') delete all['Content-Type'];
  return all;
}

function openEnvelope(answer: HttpAnswer): unknown {
  const { code, data } = (answer.data ?? {}) as Partial<PlatformEnvelope>;
  if (code !== 0) throw new HttpFailure('ERR_BAD_RESPONSE', answer);
  return data;
}
