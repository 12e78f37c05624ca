import { attachRequestErrorContext, DIAGNOSTIC_HEADER } from '../failures/request-error';
import type { HttpAnswer } from './http-failure';

const LONGEST_RAW_TEXT = 500;

/** The body of a failed answer, always an object, with what else is known of it out of sight. */
export function bodyWithContext({ data, headers, status }: HttpAnswer, method: string): object {
  const traceId = headers.get(DIAGNOSTIC_HEADER) || undefined;
  const known = { method, status, traceId };
  if (typeof data === 'object' && data !== null) {
    const retryAfter = headers.get('Retry-After')?.slice(0, 64) || undefined;
    attachRequestErrorContext(data, { ...known, nonJson: false, retryAfter });
    return data;
  }
  const rawText = typeof data === 'string' ? data.slice(0, LONGEST_RAW_TEXT) : undefined;
  const body = { status };
  attachRequestErrorContext(body, { ...known, nonJson: true, rawText });
  return body;
}
