import type { AxiosRequestConfig, AxiosResponse } from 'axios';
import axios, { AxiosError, isAxiosError } from 'axios';

import { preferences } from '@/framework/preferences';
import { withBasePath } from '@/framework/session/oauth-navigation';
import { getSessionTenant } from '@/framework/session/palisk-session';
import { sameContent } from '@/shared/same-content';

import { DIAGNOSTIC_HEADER, readHeader } from '../request-error';
import { noteAnsweredWrite } from '../writes';
import { errorContextInterceptor } from './error-context';
import { toastFailure } from './failure-toast';
import { withGet503Retry } from './get-503-retry';
import { needsNetwork } from './not-sent';
import { readErrorBytes } from './read-error-bytes';
import type { CrmClientConfig, CrmRequestConfig, SentConfig } from './request-config';
import { createSessionRoad, currentAuthorization, sessionStep } from './session-road';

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
 * body, any other one with the HTTP client's error.
 */
export interface CrmRequestClient {
  delete: <T = unknown>(url: string, config?: CrmRequestConfig) => Promise<T>;
  get: <T = unknown>(url: string, config?: CrmRequestConfig) => Promise<T>;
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
  config: CrmClientConfig,
  envelope = true,
  options: CrmClientOptions = {},
): CrmRequestClient {
  const { authenticated = true, showErrors = true, userCentre = false } = options;
  const http = axios.create({
    headers: { 'Content-Type': 'application/json;charset=utf-8' },
    paramsSerializer: { indexes: null },
    timeout: 10_000,
    // Half an answer is a failure, no text.
    responseType: 'json',
    transitional: { silentJSONParsing: false },
    // The client would look for a cookie before each call, which takes a turn of the event loop.
    xsrfCookieName: '',
    ...config,
    baseURL: withBasePath(baseURL),
  } as AxiosRequestConfig);
  const adapter = axios.getAdapter(http.defaults.adapter);
  http.defaults.adapter = needsNetwork(withGet503Retry(adapter));

  const prepare = (sent: SentConfig) => {
    sent.baseURL = withBasePath(sent.baseURL ?? baseURL);
    sent.headers.set('Accept-Language', preferences.app.locale);
    // The browser itself names the boundary of a form.
    if (sent.data instanceof FormData) sent.headers.delete('Content-Type');
    if (authenticated) signRequest(sent);
    return sent;
  };
  // Requests of a page's setup are under way before the page is drawn.
  http.interceptors.request.use(prepare, undefined, { synchronous: true });

  // From here on the answer stands in the response's place, which the HTTP client's types cannot say.
  const readAnswer = envelope ? readEnvelope : readBody;
  http.interceptors.response.use(
    (response) => {
      if (isWebPage(response)) return readErrorBytes(refusal(response));
      if (saysNothing(response)) throw unread(response);
      return readAnswer(response) as AxiosResponse;
    },
    (failure: AxiosError) => {
      const { response } = failure;
      const isCutOff = response && response.status < 300 && !isWebPage(response);
      return readErrorBytes(isCutOff ? unread(response) : failure);
    },
  );
  if (authenticated) {
    const road = createSessionRoad((sent) => http.request(sent));
    http.interceptors.response.use(undefined, sessionStep(road, 401));
    if (userCentre) http.interceptors.response.use(undefined, sessionStep(road, 424));
  }
  if (showErrors) http.interceptors.response.use(undefined, toastFailure);
  http.interceptors.response.use(undefined, errorContextInterceptor);

  async function send<T>(request: AxiosRequestConfig): Promise<T> {
    try {
      return (await http.request({ ...request, data: wholeBody(request.data) })) as T;
    } catch (error) {
      throw deliverable(error);
    } finally {
      if (request.method !== 'get') noteAnsweredWrite();
    }
  }

  return {
    delete: (url, perCall) => send({ ...perCall, method: 'delete', url }),
    get: (url, perCall) => send({ ...perCall, method: 'get', url }),
    post: (url, data, perCall) => send({ ...perCall, data, method: 'post', url }),
    put: (url, data, perCall) => send({ ...perCall, data, method: 'put', url }),
    request: (url, perCall) => send({ ...perCall, url }),
  };
}

/** The HTTP client copies plain objects without keys like `constructor`, which a field may have. */
function wholeBody(body: unknown): unknown {
  const isPlain = Object.prototype.toString.call(body) === '[object Object]';
  return isPlain ? JSON.stringify(body) : body;
}

function deliverable(error: unknown): unknown {
  if (!isAxiosError(error)) return error;
  if (error.response) return error.response.data;
  // Config and request hold the bearer token, and an uncaught failure ends up on the console.
  delete error.config;
  delete error.request;
  return error;
}

function signRequest({ headers }: SentConfig): void {
  const authorization = currentAuthorization();
  if (authorization) headers.set('Authorization', authorization);
  else headers.delete('Authorization');
  const tenant = getSessionTenant();
  if (tenant) headers.set('J-Cat', tenant);
}

/** From some proxy on the way: nothing was read or saved, whatever its status says. */
function isWebPage({ data, headers }: AxiosResponse): boolean {
  // A file of that type is sent as one.
  if (data === '' || readHeader(headers, 'Content-Disposition')) return false;
  return /^text\/html\b/i.test(String(readHeader(headers, 'Content-Type')));
}

function saysNothing({ config, data }: AxiosResponse<unknown>): boolean {
  const { crmMayBeEmpty = config.method !== 'get' } = config as SentConfig;
  return !crmMayBeEmpty && sameContent(data, {});
}

/** The service may have done what was asked: the same as if its answer had been lost. */
function unread({ config, headers, request }: AxiosResponse): AxiosError {
  const failure = new AxiosError('Unreadable answer', AxiosError.ERR_BAD_RESPONSE, config, request);
  return Object.assign(failure, { traceId: readHeader(headers, DIAGNOSTIC_HEADER) });
}

function readBody(response: AxiosResponse): unknown {
  const { responseReturn } = response.config as CrmRequestConfig;
  return responseReturn === 'raw' ? response : response.data;
}

function readEnvelope(response: AxiosResponse<Partial<PlatformEnvelope> | null>): unknown {
  if (response.data?.code === 0) return response.data.data;
  throw refusal(response);
}

/** The failure of a call whose answer says 200 and yet is none. */
function refusal(response: AxiosResponse): AxiosError {
  const { config, request } = response;
  return new AxiosError('No usable answer', AxiosError.ERR_BAD_RESPONSE, config, request, response);
}
