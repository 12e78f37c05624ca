import { NOT_SENT_STATUS } from '../client/failure-marks';
import { HttpFailure } from '../client/http-failure';
import {
  composeFailureText,
  failingWith,
  salesFailureReason,
  withDiagnosticId,
} from './failure-text';
import { definiteRecordFailureStatus, SESSION_LOST_TEXT } from './record-failure';
import {
  isRequestCancelled,
  normalizeRequestError,
  readRequestErrorContext,
} from './request-error';
import { businessReasonText } from './request-failure';

/** The server's answer to whether a request arrived, read by its id. */
export interface RequestReceipt<Item> {
  found: boolean;
  receipt?: null | { recordId?: null | string };
  record?: Item | null;
  requestId: string;
}

export class RequestReceiptMismatch extends Error {
  override name = 'RequestReceiptMismatch';

  constructor() {
    super('回执与本次提交不符');
  }
}

/** After a conflict: the record as it is now takes no changes any more. */
export class RecordClosed extends Error {
  override name = 'RecordClosed';
}

/** Whether a record that was read after a refusal is out of the user's hands: ended, or another's. */
export const isClosedNow = (cause: unknown): boolean =>
  cause instanceof RecordClosed || definiteFailureStatus(cause) === 404;

/**
 * The status with which the server surely refused a write. None: the outcome is open, so the
 * screen keeps the request and offers to check on it.
 */
export function definiteFailureStatus(error: unknown): number | undefined {
  return definiteRecordFailureStatus(normalizeRequestError(error));
}

export function describeWriteFailure(error: unknown, fallback: string): string {
  const reason = salesFailureReason(error);
  const business = businessReasonText(error);
  if (business) return withDiagnosticId(business, reason.traceId);
  const status = definiteFailureStatus(error);
  if (status === NOT_SENT_STATUS) return composeFailureText('', reason, fallback);
  return composeFailureText(status === 401 ? SESSION_LOST_TEXT : fallback, reason, '');
}

/** Words a write that failed: what was refused with its reason, or else that the outcome is open. */
export const openOr =
  (open: string, refused = '操作未完成。') =>
  (error: unknown): string =>
    definiteFailureStatus(error) === undefined
      ? failingWith(open)(error)
      : describeWriteFailure(error, refused);

/** The outcome is open, and the same button finds out. */
export const SENT_AGAIN_TEXT = '结果未确认，填写的内容仍在。再次提交会先核对，不会重复保存。';

/** For a write that goes out again under its request id when the same button is pressed. */
export const describeSentAgain = openOr(SENT_AGAIN_TEXT, '操作未完成，可保留内容重试。');

/** Whether a request that was sent once more can no longer take effect. */
export function isReplayRejected(error: unknown): boolean {
  return [400, 409, 422].includes(definiteFailureStatus(error) ?? 0);
}

export function describeReplayRejected(error: unknown, fallback: string, followUp: string): string {
  const { reason, traceId } = salesFailureReason(error);
  const why = (businessReasonText(error) ?? (reason || fallback)).trim();
  const text = `这次请求已不能再生效：${why.replace(/[。！？.!?]+$/, '')}。${followUp}`;
  return withDiagnosticId(text, traceId);
}

export function describeVerifyFailure(error: unknown): string {
  const text = `${verificationLine(definiteFailureStatus(error))}原请求可能已生效；可稍后再核对，或先到来源历史核对后放弃这次请求。`;
  return withDiagnosticId(text, normalizeRequestError(error).traceId);
}

/** A 404 without any answer: there is no receipt, which is not the same as an error. */
export function isReceiptMissing(error: unknown): boolean {
  const context = readRequestErrorContext(error);
  return context?.status === 404 && context.nonJson && !context.rawText;
}

/** The words of an error that the program itself raised. */
export function localErrorMessage(error: unknown): string | undefined {
  const isOurs = error instanceof Error && !(error instanceof HttpFailure);
  if (!isOurs || isRequestCancelled(error)) return undefined;
  return error.message.trim() || undefined;
}

/** The record that the request created or changed, or none when it has not taken effect. */
export function readRequestReceipt<Item>(
  receipt: null | RequestReceipt<Item> | undefined,
  requestId: string,
  recordId: (record: Item) => null | string | undefined,
): Item | null {
  if (!isSameId(receipt?.requestId, requestId)) throw new RequestReceiptMismatch();
  if (receipt?.found !== true) return null;
  const { record } = receipt;
  if (!record || !isSameId(recordId(record), receipt.receipt?.recordId)) {
    throw new RequestReceiptMismatch();
  }
  return record;
}

function verificationLine(status: number | undefined): string {
  switch (status) {
    case 401: {
      return '登录已失效，请重新登录后再核对。';
    }
    case 403: {
      return '当前账号已不能核对这次请求。';
    }
    case 404: {
      return '记录已不存在或不可访问。';
    }
    case 429: {
      return '请求过于频繁，请稍后再核对。';
    }
    case undefined: {
      return '核对结果未确认，不会自动重发。';
    }
    default: {
      return '核对没有完成。';
    }
  }
}

function isSameId(one: unknown, other: unknown): boolean {
  if (typeof one !== 'string' || typeof other !== 'string' || one.trim() === '') return false;
  return one.trim().toLowerCase() === other.trim().toLowerCase();
}
