import { withoutTurns } from '@/shared/named';
import { sameContent } from '@/shared/same-content';

import { DIAGNOSTIC_HEADER } from '../failures/request-error';
import type { HttpAnswer } from './http-failure';
import { HttpFailure } from './http-failure';
import type { SentRequest } from './transport';

/** The answer with its content read, unless it is none. */
export async function readAnswer(
  answer: HttpAnswer,
  { method, responseType, crmMayBeEmpty = method !== 'GET' }: SentRequest,
): Promise<HttpAnswer> {
  if (answer.status < 200 || answer.status > 299 || isWebPage(answer)) {
    const data = await readRefusal(answer.data);
    throw new HttpFailure('ERR_BAD_RESPONSE', { ...answer, data });
  }
  if (responseType || answer.data === '') return answer;
  const data = parsed(answer.data as string);
  // Half an answer is a failure, no text.
  if (data === undefined) throw unread(answer);
  if (!crmMayBeEmpty && sameContent(data, {})) throw unread(answer);
  return { ...answer, data };
}

/** The service may have done what was asked: the same as if its answer had been lost. */
function unread({ headers }: HttpAnswer): HttpFailure {
  const traceId = headers.get(DIAGNOSTIC_HEADER);
  return Object.assign(new HttpFailure('ERR_BAD_RESPONSE'), { traceId });
}

/** From some proxy on the way: nothing was read or saved, whatever its status says. */
function isWebPage({ data, headers }: HttpAnswer): boolean {
  const type = headers.get('Content-Type') ?? '';
  // A file of that type is sent as one.
  return /^text\/html\b/i.test(type) && data !== '' && !headers.has('Content-Disposition');
}

/** A call for bytes is refused in bytes too. */
async function readRefusal(data: unknown): Promise<unknown> {
  const text = typeof data === 'string' ? data : await new Response(data as Blob).text();
  const body = parsed(text);
  return body === undefined ? text : body;
}

/** What others wrote turns none of our sentences, wherever it is shown. */
function parsed(text: string): unknown {
  try {
    return JSON.parse(withoutWrittenTurns(withoutTurns(text)));
  } catch {
    return undefined;
  }
}

const WRITTEN_TURN = /\\u(?:202[a-e]|206[6-9])/i;
/** Whatever follows a backslash belongs to it, another backslash too. */
const WRITTEN = /\\(?:u[\da-f]{4}|.)/gi;

function withoutWrittenTurns(json: string): string {
  if (!WRITTEN_TURN.test(json)) return json;
  return json.replace(WRITTEN, (sign) => (WRITTEN_TURN.test(sign) ? '' : sign));
}
