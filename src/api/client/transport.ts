import { takeEarly } from './early-answers';
import type { HttpAnswer, HttpFailureCode } from './http-failure';
import { HttpFailure } from './http-failure';
import type { CrmRequestConfig } from './request-config';

/** A call as it goes out. */
export interface SentRequest extends CrmRequestConfig {
  address: string;
  body?: FormData | string;
  method: string;
  timeout: number;
}

/** Answers with whatever status came, and fails when none did. */
type Transport = (request: SentRequest) => Promise<HttpAnswer>;

/** XMLHttpRequest tells how far an upload has come; fetch does not. */
export const sendFromPage: Transport = (request) =>
  new Promise((resolve, reject) => {
    const { signal } = request;
    const fail = (code: HttpFailureCode) => () => reject(new HttpFailure(code));
    if (signal?.aborted) return fail('ERR_CANCELED')();

    const call = new XMLHttpRequest();
    call.open(request.method, request.address);
    call.responseType = request.responseType ?? 'text';
    call.timeout = request.timeout;
    Object.entries(request.headers ?? {}).forEach((header) => call.setRequestHeader(...header));
    if (request.onUploadProgress) call.upload.onprogress = request.onUploadProgress;

    const cancel = () => {
      fail('ERR_CANCELED')();
      call.abort();
    };
    signal?.addEventListener('abort', cancel);
    call.onloadend = () => signal?.removeEventListener('abort', cancel);
    call.onload = () =>
      resolve({ data: call.response, headers: headersOf(call), status: call.status });
    call.onerror = fail('ERR_NETWORK');
    call.ontimeout = fail('ECONNABORTED');
    // The page itself is being left.
    call.onabort = fail('ECONNABORTED');
    call.send(request.body);
  });

let transport = sendFromPage;

/** What was asked early and got no answer is asked again, with the patience of whoever needs it. */
export const send: Transport = (request) =>
  takeEarly(request)?.catch(() => transport(request)) ?? transport(request);

/** For tests, which have their service in the page. */
export function sendThrough(other: Transport): void {
  transport = other;
}

function headersOf(call: XMLHttpRequest): Headers {
  const headers = new Headers();
  for (const [, name = '', value = ''] of call.getAllResponseHeaders().matchAll(/^(.+?):(.*)$/gm)) {
    headers.append(name, value);
  }
  return headers;
}

/** Lists repeat their name; what has no value is left out. */
export function addressOf(base: string, path: string, params: object = {}): string {
  const pairs = Object.entries(params).flatMap(([name, value]) =>
    [value]
      .flat()
      .filter((entry) => entry !== undefined && entry !== null)
      .map((entry) => `${encode(name)}=${encode(entry)}`),
  );
  const address = base.replace(/\/+$/, '') + path;
  return pairs.length === 0 ? address : `${address}?${pairs.join('&')}`;
}

function encode(value: unknown): string {
  const text = value instanceof Date ? value.toISOString() : String(value);
  return encodeURIComponent(text)
    .replace(/%(?:3A|24|2C)/g, decodeURIComponent)
    .replace(/%20/g, '+');
}
