/*
 * Words the alerts of a sheet command. An unknown outcome comes with the offer to verify; a
 * refusal takes the most specific text at hand: blocking items, then a title that comes with a
 * reason, then the plain message.
 */
import { refusalDetail, type RequestFailureDescription } from '@/api/failures/request-failure';
import { REQUEST_FAILURE_TEXTS } from '@/shared/failure-texts';
import { MOBILE_COPY } from '@/shared/mobile-copy';

import type { SheetAlertModel } from './command-types';

export function unknownOutcomeAlert({ traceId }: { traceId?: string }): SheetAlertModel {
  return { message: MOBILE_COPY.unknownOutcome, traceId, type: 'warning', verify: true };
}

/** What was typed last stays in the sheet, to be taken elsewhere. */
export const OVERTAKEN_ALERT: SheetAlertModel = {
  message: '先前提交的内容已生效，之后修改的内容没有保存。',
  type: 'warning',
};

/** What a sheet says when the server definitely refused its command. */
export function refusalAlert(description: RequestFailureDescription): SheetAlertModel {
  const { detail, items, message, reason, situation, status, title, traceId } = description;
  if (reason === 'POOL_RELEASE_BLOCKED') {
    // Without items the message moves into the detail, so the sheet still tells why.
    return items?.length
      ? { detail, items, message: title || message, type: 'error' }
      : { detail: message, message: title || message, type: 'error' };
  }
  const byBusinessRule = situation === 'business-rejected';
  if (reason && title) {
    return {
      detail,
      message: title,
      traceId: byBusinessRule ? undefined : traceId,
      type: byBusinessRule ? 'warning' : 'error',
    };
  }
  // A business rejection with status 409 is a warning here, the same with status 400 an error.
  return {
    detail: refusalDetail(description),
    message: message || REQUEST_FAILURE_TEXTS.serviceUnavailable,
    traceId,
    type: byBusinessRule && status === 409 ? 'warning' : 'error',
  };
}
