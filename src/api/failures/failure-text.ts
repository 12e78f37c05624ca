import { cutText } from '@/shared/cut-text';

import { NOT_SENT_STATUS, takeOver } from '../client/failure-marks';
import { normalizeRequestError } from './request-error';
import type { NormalizedRequestError } from './request-error';

/** Why the server refused, as far as it says so in words that users read. */
export interface SalesFailureReason {
  /** Empty when there is nothing to show. */
  reason: string;
  status?: number;
  traceId?: string;
}

export function salesFailureReason(error: unknown): SalesFailureReason {
  takeOver(error);
  const normalized = normalizeRequestError(error);
  const { status, traceId } = normalized;
  return {
    reason: statedReason(normalized),
    ...(status !== undefined && { status }),
    ...(traceId && { traceId }),
  };
}

/** The words of the service itself, as far as users can read them. */
export function statedReason(
  failure: Pick<NormalizedRequestError, 'fieldErrors' | 'serverMessage'>,
): string {
  const { fieldErrors, serverMessage = '' } = failure;
  const fields = fieldErrors.map(({ message }) => message).filter(isReadable);
  const reason = fields.length > 0 ? fields.join('；') : serverMessage;
  return isReadable(reason) ? cutText(reason.trim(), 500) : '';
}

/** What failed, then why, then the number to look it up by. */
export function composeFailureText(
  prefix: string,
  { reason, traceId }: SalesFailureReason,
  fallback: string,
): string {
  return withDiagnosticId(prefix ? explained(prefix, reason) : reason || fallback, traceId);
}

export function withDiagnosticId(text: string, traceId: string | undefined): string {
  return traceId ? `${text}（诊断编号：${traceId}）` : text;
}

/** For steps that fail with words of their own, whatever the reason; unless they were never taken. */
export const failingWith =
  (text: string) =>
  (error: unknown): string => {
    const { reason, status, traceId } = salesFailureReason(error);
    return withDiagnosticId(status === NOT_SENT_STATUS ? reason : text, traceId);
  };

/** The text without its number, and the number. */
export function splitDiagnosticId(text: string): { reason: string; traceId: string } {
  const match = /（诊断编号：([^）]+)）$/.exec(text);
  return { reason: match ? text.slice(0, match.index) : text, traceId: match?.[1] ?? '' };
}

function explained(prefix: string, reason: string): string {
  if (!reason || reason === prefix) return prefix;
  return `${prefix}原因：${reason}${/[。！？]$/.test(reason) ? '' : '。'}`;
}

/** Texts in Latin letters are the programs' own, except for the product's name and, in quotes, others. */
function isReadable(text: string): boolean {
  const withoutNames = text.replaceAll(/“[^”]*\p{Script=Han}[^”]*”|CorvaneCRM/gu, '');
  return !/[a-z]/i.test(withoutNames);
}
