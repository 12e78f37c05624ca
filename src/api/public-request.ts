import { readGatewayOrigin } from '@/framework/runtime-config';

interface ReceivedError {
  data?: unknown;
  headers: Headers;
  status: number;
}

type TransportFailure = 'ECONNABORTED' | 'ERR_NETWORK';

/** Has the shape of an `HttpFailure`, so that the same words describe both. */
export class PublicRequestError extends Error {
  override readonly name = 'PublicRequestError';

  constructor(
    message: string,
    readonly response?: ReceivedError,
    readonly code?: TransportFailure,
  ) {
    super(message);
  }
}

/** Nothing of the page leaves with these calls: no cookie, no sign-in, no address with its token. */
const ANONYMOUS: RequestInit = {
  cache: 'no-store',
  credentials: 'omit',
  redirect: 'error',
  referrerPolicy: 'no-referrer',
};
const WRITE_TIMEOUT = 15_000;
const LONGEST_WAIT = 3600;

/** Where the links to published forms lead. */
export function publicGatewayOrigin(): string {
  return readGatewayOrigin() || window.location.origin;
}

/** Reads once more, at once, when the service is not there for the moment. */
export async function fetchPublicRead<T>(
  address: string,
  headers: Record<string, string>,
  message: string,
): Promise<T> {
  const read = () => send(address, { headers }, message);
  const answer = await read();
  return readPublicJson(answer.status === 503 ? await read() : answer, message);
}

/** Writes once. */
export async function fetchPublicWrite<T>(
  address: string,
  headers: Record<string, string>,
  body: unknown,
  message: string,
  timeout = WRITE_TIMEOUT,
): Promise<T> {
  const abort = new AbortController();
  const timer = setTimeout(() => abort.abort(), timeout);
  try {
    const request = {
      body: JSON.stringify(body),
      headers: { 'Content-Type': 'application/json', ...headers },
      method: 'POST',
      signal: abort.signal,
    };
    return await readPublicJson(await send(address, request, message), message);
  } catch (error) {
    if (!abort.signal.aborted) throw error;
    throw new PublicRequestError(message, undefined, 'ECONNABORTED');
  } finally {
    clearTimeout(timer);
  }
}

/** How long the service wants to be left alone; none when it does not say so in seconds. */
export function retryAfterSeconds(error: unknown): number | undefined {
  if (!(error instanceof PublicRequestError)) return undefined;
  const text = error.response?.headers.get('Retry-After')?.trim() ?? '';
  const seconds = /^\d{1,5}$/.test(text) ? Number(text) : 0;
  return seconds > 0 ? Math.min(seconds, LONGEST_WAIT) : undefined;
}

async function send(address: string, request: RequestInit, message: string): Promise<Response> {
  try {
    return await fetch(address, { ...ANONYMOUS, ...request });
  } catch {
    throw new PublicRequestError(message, undefined, 'ERR_NETWORK');
  }
}

async function readPublicJson<T>(answer: Response, message: string): Promise<T> {
  const type = answer.headers.get('Content-Type') ?? '';
  if (!answer.ok) {
    const { headers, status } = answer;
    const data: unknown = type.includes('json')
      ? await answer.json().catch(() => undefined)
      : undefined;
    throw new PublicRequestError(message, { data, headers, status });
  }
  if (!/^application\/(?:[\w.-]+\+)?json(?:\s*;|$)/i.test(type)) {
    throw new Error('The answer is no JSON');
  }
  return answer.json() as Promise<T>;
}
