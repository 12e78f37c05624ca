/*
 * Words a failed read or write of a record as one line of text, and keeps apart what the server
 * refused and what is still open. Both paths normalize the error and ask describeRefusal first.
 * Where that gives undefined, a write is reported as unconfirmed, while a read gets a text about
 * the connection or the service.
 */
import { takeOver } from '../client/failure-marks';
import { composeFailureText, salesFailureReason, withDiagnosticId } from './failure-text';
import type { NormalizedRequestError } from './request-error';
import {
  normalizeRequestError,
  PAYLOAD_TOO_LARGE_TEXT,
  REQUEST_FAILURE_TEXTS,
} from './request-error';
import { businessReasonText } from './request-failure';

export const UNCONFIRMED_WRITE_TEXT = '操作未确认，请刷新检查最新资料，系统不会自动重发。';
export const SESSION_LOST_TEXT = '登录已失效，请重新登录后核对当前状态。';

export interface RecordFailure {
  message: string;
  traceId?: string;
  /** Whether the request took effect is not known. */
  unknown: boolean;
}

/** The status of a refusal that the server surely made; none while the outcome is open. */
export function definiteRecordFailureStatus(error: NormalizedRequestError): number | undefined {
  const { code, status } = error;
  // Both a code and a 4xx status other than 408 are needed: 409 with CONFLICT gives 409, while a
  // bare 409, a 408 or a 500 gives undefined.
  const refused = status !== undefined && status >= 400 && status < 500 && status !== 408;
  return code && refused ? status : undefined;
}

export function classifyRecordFailure(error: unknown): RecordFailure {
  takeOver(error);
  const normalized = normalizeRequestError(error);
  const refusal = describeRefusal(error, normalized);
  return {
    message: refusal ?? UNCONFIRMED_WRITE_TEXT,
    unknown: refusal === undefined,
    ...(normalized.traceId && { traceId: normalized.traceId }),
  };
}

export function describeRecordWriteFailure(error: unknown): string {
  const { message, traceId } = classifyRecordFailure(error);
  return withDiagnosticId(message, traceId);
}

export function describeRecordReadFailure(error: unknown): string {
  takeOver(error);
  const normalized = normalizeRequestError(error);
  const text = describeRefusal(error, normalized) ?? unansweredReadText(normalized);
  return withDiagnosticId(text, normalized.traceId);
}

function describeRefusal(error: unknown, normalized: NormalizedRequestError): string | undefined {
  const status = definiteRecordFailureStatus(normalized);
  if (status === undefined) return undefined;
  const { reason } = salesFailureReason(error);
  // The line of a known business reason wins over the text for the status. Unknown reasons, and
  // those that stand for something not found, have no such line and fall through.
  return businessReasonText(error) ?? composeFailureText(recordRefusalText(status), { reason }, '');
}

function recordRefusalText(status: number): string {
  switch (status) {
    case 400:
    case 422: {
      return REQUEST_FAILURE_TEXTS.badRequest;
    }
    case 401: {
      return SESSION_LOST_TEXT;
    }
    case 403:
    case 404: {
      return '当前账号不能执行此操作，请核对客户范围与菜单授权。';
    }
    case 409: {
      return '客户、目标或授权状态已变化，请刷新后重新确认。';
    }
    case 413: {
      return PAYLOAD_TOO_LARGE_TEXT;
    }
    case 429: {
      return REQUEST_FAILURE_TEXTS.tooManyRequests;
    }
    default: {
      return REQUEST_FAILURE_TEXTS.requestFailed;
    }
  }
}

function unansweredReadText({ network, status }: NormalizedRequestError): string {
  // Answers without a code arrive here too, so a bare 404 ends at the last line as
  // serviceUnavailable.
  if (network === 'unreachable') return REQUEST_FAILURE_TEXTS.networkUnreachable;
  if (network === 'timeout' || status === 408 || status === 504) {
    return REQUEST_FAILURE_TEXTS.readTimeout;
  }
  return REQUEST_FAILURE_TEXTS.serviceUnavailable;
}
