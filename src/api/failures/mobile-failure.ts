/*
 * Narrows the description of a failed request to the few outcomes that a phone screen tells apart,
 * with separate shapes for reads, submits and uploads. The caught error goes to
 * describeRequestFailure with a mobile-page context, and the situation that comes back picks the
 * kind. The trace id is carried along where the chosen shape has a place for it. No state is kept
 * between calls.
 */
import type { FailureSituation } from './request-error';
import type { FailureOptions, RequestFailureDescription } from './request-failure';
import { describeRequestFailure, refusalDetail } from './request-failure';

export type MobileReadFailureKind =
  'forbidden' | 'offline' | 'session-expired' | 'unavailable' | 'unreadable';

export interface MobileReadFailure {
  kind: MobileReadFailureKind;
  message: string;
  situation: FailureSituation;
  traceId?: string;
}

export type MobileSubmitFailure =
  | {
      errors: { field: string; message: string }[];
      kind: 'fields';
      traceId?: string;
      /** Messages that name no field. */
      unmatched?: string[];
    }
  | { detail?: string; kind: 'rejected'; message: string; traceId?: string }
  | { detail?: string; kind: 'conflict' }
  | { kind: 'session-expired' }
  | { kind: 'unknown'; traceId?: string };

export type UploadFailure =
  { kind: 'failed'; message: string; traceId?: string } | { kind: 'unknown'; traceId?: string };

export function describeMobileReadFailure(
  error: unknown,
  options: { offline?: boolean; record?: boolean } = {},
): MobileReadFailure {
  // Opening a single record changes both the action, and so the wording of a 403, and the kind
  // that readKind picks for it.
  const { offline, record = false } = options;
  const description = describeRequestFailure(
    error,
    { action: record ? 'open-record' : 'read-main', surface: 'mobile-page' },
    { offline },
  );
  const { message, situation } = description;
  return { kind: readKind(description, record), message, situation, ...traceOf(description) };
}

export function describeMobileSubmitFailure(
  error: unknown,
  options: FailureOptions = {},
): MobileSubmitFailure {
  const description = describeRequestFailure(
    error,
    { action: 'submit', surface: 'mobile-page' },
    options,
  );
  switch (description.situation) {
    case 'field-invalid': {
      // A VALIDATION_FAILED answer may list no field errors; fieldFailure then gives undefined and
      // the failure is shown as a plain rejection.
      return fieldFailure(description) ?? rejection(description);
    }
    case 'session-expired': {
      return { kind: 'session-expired' };
    }
    case 'unknown-outcome': {
      return { kind: 'unknown', ...traceOf(description) };
    }
    default: {
      // The reread flag needs options.versioned, so a plain 409 from a form that sent no version
      // ends as rejected, with a message.
      return description.reread ? { kind: 'conflict' } : rejection(description);
    }
  }
}

/** The sign-in session shows its own dialog, so screens hold theirs back. */
export function isSessionExpiredFailure(
  failure: MobileReadFailure | MobileSubmitFailure | null | undefined,
): boolean {
  return failure?.kind === 'session-expired';
}

export function describeUploadFailure(error: unknown): UploadFailure {
  // An upload counts as a write, so a time-out or a lost connection gives unknown: the file may
  // have arrived.
  const description = describeRequestFailure(error, { action: 'submit', surface: 'mobile-page' });
  return description.situation === 'unknown-outcome'
    ? { kind: 'unknown', ...traceOf(description) }
    : { kind: 'failed', message: description.message, ...traceOf(description) };
}

function readKind(description: RequestFailureDescription, record: boolean): MobileReadFailureKind {
  switch (description.situation) {
    case 'forbidden': {
      return record ? 'unreadable' : 'forbidden';
    }
    case 'not-found': {
      return 'unreadable';
    }
    case 'offline':
    case 'session-expired': {
      return description.situation;
    }
    default: {
      // An unanswered read is classed as unavailable whatever the cause, so the network field is
      // asked again here: unreachable becomes offline, a time-out stays unavailable.
      return description.network === 'unreachable' ? 'offline' : 'unavailable';
    }
  }
}

function fieldFailure(description: RequestFailureDescription): MobileSubmitFailure | undefined {
  const { fieldErrors } = description;
  if (fieldErrors.length === 0) return undefined;
  // Entries are split by whether they name a field: name/A and a bare B give one error for name
  // and unmatched B.
  const errors = fieldErrors.flatMap(({ field, message }) => (field ? { field, message } : []));
  const unmatched = fieldErrors.filter((entry) => !entry.field).map((entry) => entry.message);
  return {
    errors,
    kind: 'fields',
    ...(unmatched.length > 0 && { unmatched }),
    ...traceOf(description),
  };
}

function rejection(description: RequestFailureDescription): MobileSubmitFailure {
  const { items, message, title } = description;
  // With items, the message already lists the blockers and is used whole. Otherwise a title, if
  // there is one, becomes the message and the detail stands apart, so that nothing is said twice.
  const detail = items ? undefined : refusalDetail(description);
  return {
    kind: 'rejected',
    message: (!items && title) || message,
    ...(detail && { detail }),
    ...traceOf(description),
  };
}

function traceOf({ traceId }: RequestFailureDescription): { traceId?: string } {
  return traceId ? { traceId } : {};
}
