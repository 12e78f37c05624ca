/*
 * Turns a failed call into what a screen shows and what it does next. describeRequestFailure
 * normalizes the failure, classifies it as a read or a write, and then words it either from the
 * table of business reasons or from the general texts for the situation. refusalDetail works on
 * such a finished description, while businessReasonOf and businessReasonText start from the raw
 * failure, for callers that need only the reason. No state is kept here between calls.
 */
import type { BusinessReason, BusinessReasonEntry } from './business-reasons';
import {
  BUSINESS_REASONS,
  isBusinessReason,
  OTHER_BLOCKER_LABEL,
  POOL_RELEASE_BLOCKER_LABELS,
} from './business-reasons';
import { takeOver } from '../client/failure-marks';
import { statedReason } from './failure-text';
import type {
  FailureAction,
  FailureSituation,
  FieldError,
  NetworkFailure,
  NormalizedRequestError,
} from './request-error';
import {
  classifyFailureSituation,
  effectiveFailureStatus,
  fieldErrorsText,
  normalizeRequestError,
  PAYLOAD_TOO_LARGE_TEXT,
  READ_FAILURE_ACTIONS,
  REQUEST_FAILURE_TEXTS,
} from './request-error';

export type { BusinessReason } from './business-reasons';

export interface FailureContext {
  /**
   * Decides whether the failure is judged as a read or as a write; open-record also changes the
   * text for a 403.
   */
  action: FailureAction;
  surface: 'desktop-overlay' | 'desktop-page' | 'mobile-page' | 'mobile-sheet' | 'public';
}

export interface FailureOptions {
  /** The device is known to be offline. */
  offline?: boolean;
  /** The write carried the version that the user saw. */
  versioned?: boolean;
}

/** What a screen shows of a failed request, and what it does besides. */
export interface RequestFailureDescription {
  code?: string;
  detail?: string;
  fieldErrors: FieldError[];
  items?: string[];
  /** Empty for a cancelled call, which is never shown. */
  message: string;
  network?: NetworkFailure;
  reason?: BusinessReason;
  /** The list behind it shows something that is no longer so. */
  refreshList: boolean;
  /** Somebody else changed the record: it is read again below what was typed. */
  reread: boolean;
  /**
   * As the server sent it, with no check that users may read it.
   */
  serverMessage?: string;
  situation: FailureSituation;
  status?: number;
  title?: string;
  traceId?: string;
}

/**
 * The part that a business reason supplies; describeRequestFailure adds the rest.
 */
type FailureWording = Pick<RequestFailureDescription, 'detail' | 'items' | 'message' | 'title'>;

/** What to say about a failed request and what to do besides. Never throws. */
export function describeRequestFailure(
  failure: unknown,
  context: FailureContext,
  options: FailureOptions = {},
): RequestFailureDescription {
  takeOver(failure);
  const error = normalizeRequestError(failure);
  const operation = READ_FAILURE_ACTIONS.has(context.action) ? 'read' : 'write';
  const situation = classifyFailureSituation(error, { offline: options.offline, operation });
  const known = isBusinessReason(error.reason) ? error.reason : undefined;
  // These situations outrank a reason: POOL_NOT_IN_POOL with a 401 gets the session text, and the
  // reason is left out of the result.
  const reason = ['aborted', 'offline', 'session-expired'].includes(situation) ? undefined : known;

  const { code, fieldErrors, network, serverMessage, status, traceId } = error;
  // Missing facts add no key, because spreading undefined or an empty string adds nothing. The
  // list is refreshed when the record is not found or the reason asks for it. A re-read needs a
  // versioned write that met a 409, given by status or by code, and no known reason, since a
  // reason explains the conflict in its own way.
  return {
    ...(reason
      ? describeBusinessReason(reason, error, context)
      : { message: genericFailureMessage(situation, error, context, options) }),
    fieldErrors,
    refreshList: situation === 'not-found' || (reason !== undefined && refreshesList(reason)),
    reread:
      situation === 'business-rejected' &&
      !reason &&
      options.versioned === true &&
      operation === 'write' &&
      effectiveFailureStatus(error) === 409,
    situation,
    ...(code && { code }),
    ...(network && { network }),
    ...(reason && { reason }),
    ...(serverMessage && { serverMessage }),
    ...(status && { status }),
    ...(traceId && { traceId }),
  };
}

/** Why the service refused, where our own words say only that it did. */
export function refusalDetail(description: RequestFailureDescription): string | undefined {
  const { detail, reason, reread, situation } = description;
  // With a reason, the detail comes from its table entry. After a versioned conflict there is
  // none, because the general message already explains it.
  if (reason || reread) return detail;
  const refused = situation === 'business-rejected' || situation === 'field-invalid';
  return (refused && statedReason(description)) || undefined;
}

/** The known business reason that a failure carries. */
export function businessReasonOf(failure: unknown): BusinessReason | undefined {
  // The situation is not looked at, so a reason is returned here even with a 401, unlike in
  // describeRequestFailure.
  const { reason } = normalizeRequestError(failure);
  return isBusinessReason(reason) ? reason : undefined;
}

/** One line for a known business reason, for screens that word a failure themselves. */
export function businessReasonText(failure: unknown): string | undefined {
  const { reason, reasonItems } = normalizeRequestError(failure);
  if (!isBusinessReason(reason)) return undefined;
  // The only reason that is worded from its items; the ending differs from that of
  // describeBusinessReason.
  if (reason === 'POOL_RELEASE_BLOCKED') {
    const blockers = listPoolReleaseBlockers(reasonItems);
    return blockers.length > 0
      ? `客户暂不能进入公海：${blockers.join('、')}。请先核对相关业务。`
      : '客户暂不能进入公海，请先核对相关业务。';
  }
  const { situation, title } = BUSINESS_REASONS[reason];
  // Undefined lets the caller fall back to its own text for something that was not found.
  return situation === 'not-found' ? undefined : title;
}

/** Labels of what keeps a customer out of the pool; anything that has none is named once, last. */
export function listPoolReleaseBlockers(reasonItems: unknown): string[] {
  if (!Array.isArray(reasonItems)) return [];
  // A set names each label once, in the order of first appearance.
  const labels = new Set<string>();
  let others = false;
  reasonItems.forEach((item: unknown, index) => {
    // Object.hasOwn keeps names inherited from Object.prototype from counting as blockers.
    const known = typeof item === 'string' && Object.hasOwn(POOL_RELEASE_BLOCKER_LABELS, item);
    // Items from the eleventh on are not looked up but still set others, so the list admits that
    // there is more. Eleven equal known items give one label and the general entry.
    const label = known && index < 10 ? POOL_RELEASE_BLOCKER_LABELS[item] : undefined;
    if (label) labels.add(label);
    else others = true;
  });
  return others ? [...labels, OTHER_BLOCKER_LABEL] : [...labels];
}

function refreshesList(reason: BusinessReason): boolean {
  return BUSINESS_REASONS[reason].refreshList === true;
}

function describeBusinessReason(
  reason: BusinessReason,
  error: NormalizedRequestError,
  context: FailureContext,
): FailureWording {
  const entry: BusinessReasonEntry = BUSINESS_REASONS[reason];
  if (entry.itemized) {
    const items = listPoolReleaseBlockers(error.reasonItems);
    // The refusal may come without usable items; the sentence then leaves out the colon and the
    // list, and there is no detail.
    if (items.length === 0) {
      return { message: `${entry.title}，请先处理相关业务后再操作。`, title: entry.title };
    }
    return {
      detail: entry.detail,
      items,
      message: `${entry.title}：${items.join('、')}。请先处理相关业务后再操作。`,
      title: entry.title,
    };
  }
  const onPublicPage = context.surface === 'public';
  // A reason without public wording keeps its ordinary title and detail on public pages.
  const title = (onPublicPage && entry.publicTitle) || entry.title;
  const detail = (onPublicPage && entry.publicDetail) || entry.detail;
  // A full stop is added only if the title does not already end a sentence, so that the detail can
  // follow directly.
  const sentence = /[。！？]$/.test(title) ? title : `${title}。`;
  return { message: `${sentence}${detail ?? ''}`, title, ...(detail && { detail }) };
}

function genericFailureMessage(
  situation: FailureSituation,
  error: NormalizedRequestError,
  context: FailureContext,
  options: FailureOptions,
): string {
  const texts = REQUEST_FAILURE_TEXTS;
  // Includes a status derived from the code, so PAYLOAD_TOO_LARGE without a status still reaches
  // the text for 413.
  const status = effectiveFailureStatus(error);
  // There is no default case: under strict type checks, a situation added without a text here does
  // not compile.
  switch (situation) {
    case 'aborted': {
      return '';
    }
    case 'business-rejected': {
      if (status === 409) return options.versioned ? texts.versionConflict : texts.conflict;
      if (status === 413) return PAYLOAD_TOO_LARGE_TEXT;
      if (status === 429) return texts.tooManyRequests;
      return status === 400 || status === 422 ? texts.badRequest : texts.requestFailed;
    }
    case 'field-invalid': {
      const { length } = error.fieldErrors;
      // VALIDATION_FAILED may come without a list, and a count of zero would tell the user
      // nothing.
      return length > 0 ? fieldErrorsText(length) : texts.badRequest;
    }
    case 'forbidden': {
      return context.action === 'open-record' ? texts.recordUnreadable : texts.forbidden;
    }
    case 'not-found': {
      return texts.recordUnreadable;
    }
    case 'offline': {
      return texts.networkUnreachable;
    }
    case 'partial-failure': {
      return texts.serviceUnavailable;
    }
    case 'session-expired': {
      return texts.sessionExpired;
    }
    case 'unavailable': {
      // Unanswered reads end here, since only writes become unknown-outcome. The network kind is
      // asked first, then time-outs; what is left is an answer that was not JSON or a service that
      // failed.
      if (error.network === 'unreachable') return texts.networkUnreachable;
      if (error.network === 'timeout' || status === 408 || status === 504) return texts.readTimeout;
      return error.nonJson ? texts.nonJson : texts.serviceUnavailable;
    }
    case 'unknown-outcome': {
      return texts.unknownOutcome;
    }
  }
}
