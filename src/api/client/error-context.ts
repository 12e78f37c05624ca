import type { AxiosError, AxiosResponse } from 'axios';

import { attachRequestErrorContext, DIAGNOSTIC_HEADER, readHeader } from '../request-error';
import { isMarked } from './failure-marks';

const LONGEST_RAW_TEXT = 500;

/** Gives every failed answer an object as its body, with what else is known of it out of sight. */
export function errorContextInterceptor(failure: AxiosError): Promise<never> {
  const { response } = failure;
  if (response && !isMarked(failure, 'retrySettled')) attachContext(failure, response);
  return Promise.reject(failure);
}

function attachContext(failure: AxiosError, response: AxiosResponse<unknown>): void {
  const body = response.data;
  const status = typeof response.status === 'number' ? response.status : undefined;
  const known = {
    method: (failure.config?.method ?? response.config?.method)?.toUpperCase(),
    status,
    traceId: headerText(response, DIAGNOSTIC_HEADER),
  };
  if (typeof body === 'object' && body !== null) {
    const retryAfter = headerText(response, 'Retry-After')?.slice(0, 64);
    attachRequestErrorContext(body, { ...known, nonJson: false, retryAfter });
    return;
  }
  const rawText = typeof body === 'string' ? body.slice(0, LONGEST_RAW_TEXT) : undefined;
  const replacement = status === undefined ? {} : { status };
  attachRequestErrorContext(replacement, { ...known, nonJson: true, rawText });
  response.data = replacement;
}

function headerText(response: AxiosResponse, name: string): string | undefined {
  const value = readHeader(response.headers, name);
  const text = typeof value === 'number' || typeof value === 'string' ? String(value).trim() : '';
  return text || undefined;
}
