/*
 * Turns whatever a failed call threw into one flat record, and sorts that record into a situation
 * that screens can act on. Request clients may first attach a context to the body they hand over;
 * normalizeRequestError and safeServerMessage read it back later, so it has to be attached before
 * them. classifyFailureSituation works on the normalized record alone, plus whether the device is
 * offline and whether the call was a read or a write. Picking a server text that is fit to show is
 * a separate path that starts again from the raw failure.
 */
import { BUSINESS_REASONS, isBusinessReason } from './business-reasons';

export {
  fieldErrorsText,
  PAYLOAD_TOO_LARGE_TEXT,
  REQUEST_FAILURE_TEXTS,
} from '@/shared/failure-texts';

export interface FieldError {
  field?: string;
  message: string;
}

/** What the request clients know of a failed answer, attached to its body out of sight. */
export interface RequestErrorContext {
  readonly method?: string;
  readonly nonJson: boolean;
  readonly rawText?: string;
  readonly retryAfter?: string;
  readonly status?: number;
  readonly traceId?: string;
}

export type NetworkFailure = 'timeout' | 'unreachable';

export interface NormalizedRequestError {
  /**
   * When true, nothing else was read from the failure: the field errors are empty and the optional
   * fields are missing.
   */
  aborted: boolean;
  code?: string;
  fieldErrors: FieldError[];
  /**
   * Set only when there was neither a response nor a usable status.
   */
  network?: NetworkFailure;
  nonJson: boolean;
  reason?: string;
  reasonItems?: unknown;
  /** As sent; not checked for being fit to show. */
  serverMessage?: string;
  status?: number;
  traceId?: string;
}

export type FailureSituation =
  | 'aborted'
  | 'business-rejected'
  | 'field-invalid'
  | 'forbidden'
  | 'not-found'
  | 'offline'
  | 'partial-failure'
  | 'session-expired'
  | 'unavailable'
  | 'unknown-outcome';

export type FailureAction =
  | 'action'
  | 'callback'
  | 'login'
  | 'open-record'
  | 'read-block'
  | 'read-main'
  | 'read-more'
  | 'route'
  | 'submit';

/** The status that stands for a backend code when a failure carries none of its own. */
const BACKEND_CODE_STATUS: Readonly<Record<string, number>> = Object.freeze({
  BAD_GATEWAY: 502,
  BAD_REQUEST: 400,
  CONFLICT: 409,
  DATA_ACCESS_FAILED: 500,
  FORBIDDEN: 403,
  GATEWAY_TIMEOUT: 504,
  INTERNAL_ERROR: 500,
  MENU_ACCESS_DENIED: 403,
  METHOD_NOT_ALLOWED: 405,
  NOT_ACCEPTABLE: 406,
  NOT_FOUND: 404,
  PARAMETER_INVALID: 400,
  PAYLOAD_TOO_LARGE: 413,
  RECORD_NOT_FOUND: 404,
  REQUEST_BODY_UNREADABLE: 400,
  REQUEST_FAILED: 400,
  REQUEST_TIMEOUT: 408,
  SERVICE_UNAVAILABLE: 503,
  TENANT_CONTEXT_FORBIDDEN: 403,
  TOO_MANY_REQUESTS: 429,
  UNAUTHORIZED: 401,
  UNPROCESSABLE_ENTITY: 422,
  UNSUPPORTED_MEDIA_TYPE: 415,
  VALIDATION_FAILED: 400,
});

export const NETWORK_ERROR_KINDS: Readonly<Record<string, NetworkFailure>> = Object.freeze({
  ECONNABORTED: 'timeout',
  ECONNREFUSED: 'unreachable',
  ERR_NETWORK: 'unreachable',
  ETIMEDOUT: 'timeout',
});

/**
 * Everything but action and submit counts as a read. This decides whether a missing answer means
 * unavailable or an unknown outcome.
 */
export const READ_FAILURE_ACTIONS: ReadonlySet<FailureAction> = new Set<FailureAction>([
  'callback',
  'login',
  'open-record',
  'read-block',
  'read-main',
  'read-more',
  'route',
]);

/**
 * Symbol.for uses the registry shared by the whole runtime, so a second loaded copy of this module
 * finds the same key.
 */
const CONTEXT_KEY = Symbol.for('corvane.crm.error-context');
export const DIAGNOSTIC_HEADER = 'X-Crm-Diagnostic-Id';
/**
 * Eight to 64 characters, the first a letter or digit; anything else is not taken for a trace id.
 */
const TRACE_ID = /^[A-Za-z0-9][\w.-]{7,63}$/;
const LONGEST_TEXT = 500;
const MOST_FIELD_ERRORS = 50;

export function attachRequestErrorContext(body: object, context: RequestErrorContext): void {
  // Reflect.defineProperty returns false on a frozen body where Object.defineProperty would throw,
  // so the context is then silently not attached. Being configurable and writable lets a later
  // call replace it. The context object passed in is itself frozen.
  Reflect.defineProperty(body, CONTEXT_KEY, {
    configurable: true,
    enumerable: false,
    value: Object.freeze(context),
    writable: true,
  });
}

export function readRequestErrorContext(value: unknown): RequestErrorContext | undefined {
  if (!isObject(value)) return undefined;
  const context: unknown = Reflect.get(value, CONTEXT_KEY);
  return isObject(context) ? (context as unknown as RequestErrorContext) : undefined;
}

export function isRequestCancelled(failure: unknown): boolean {
  const { __CANCEL__: marker, code, name } = recordOf(failure);
  return (
    marker === true || code === 'ERR_CANCELED' || name === 'CanceledError' || name === 'AbortError'
  );
}

/** One record for whatever a failed call threw. Never throws itself. */
export function normalizeRequestError(failure: unknown): NormalizedRequestError {
  // Checked before anything is read, so a cancelled call that also carries a 401 does not look
  // like a lost session.
  if (isRequestCancelled(failure)) return { aborted: true, fieldErrors: [], nonJson: false };

  const thrown = recordOf(failure);
  const response = responseOf(failure);
  // Without a response, the failure itself is treated as the body that was sent.
  const sent = response ? response.data : failure;
  const body = recordOf(sent);
  const context = readRequestErrorContext(sent);
  // The first valid status wins, in the order response, context, body; a value such as 0 or 99.5
  // is skipped and the search goes on.
  const status = [response?.status, context?.status, body.status].find(isHttpStatus);
  // A local Error with neither response nor context speaks for itself, so its message must not
  // pass as the server's.
  const spokenByServer = response || context || !(failure instanceof Error);

  // Absent facts are left out as keys. The network kind comes from the code of the thrown value
  // and only without a response or status, since any answer proves that the server was reached. A
  // trace id is sought in the body, then the context, then the response header, and a malformed
  // one does not stop the search.
  return withoutGaps({
    aborted: false,
    code: trimmedText(body.code, 64),
    fieldErrors: readFieldErrors(body.fieldErrors),
    network:
      response || status !== undefined || typeof thrown.code !== 'string'
        ? undefined
        : ownValue(NETWORK_ERROR_KINDS, thrown.code),
    nonJson:
      context?.nonJson === true ||
      (response?.data !== undefined && response.data !== null && !isObject(response.data)),
    reason: trimmedText(body.reason),
    reasonItems: body.reasonItems,
    serverMessage: spokenByServer
      ? (trimmedText(body.message) ?? trimmedText(body.detail))
      : undefined,
    status,
    traceId: [
      body.traceId,
      context?.traceId,
      response?.headers instanceof Headers && response.headers.get(DIAGNOSTIC_HEADER),
    ]
      .map((value) => (typeof value === 'string' ? value.trim() : ''))
      .find((value) => TRACE_ID.test(value)),
  });
}

export function effectiveFailureStatus(error: NormalizedRequestError): number | undefined {
  // A real status outranks the code; CONFLICT without a status counts as 409, and an unlisted code
  // gives undefined.
  return error.status ?? (error.code ? ownValue(BACKEND_CODE_STATUS, error.code) : undefined);
}

export function classifyFailureSituation(
  error: NormalizedRequestError,
  circumstances: { offline?: boolean; operation: 'read' | 'write' },
): FailureSituation {
  if (error.aborted) return 'aborted';
  if (circumstances.offline) return 'offline';
  const status = effectiveFailureStatus(error);
  // Stands before the business reasons, so that a lost session is reported as such even when the
  // answer names a reason.
  if (status === 401) return 'session-expired';
  // The reason says more than the status: a 403 with INBOUND_FORM_CLOSED becomes not-found.
  if (isBusinessReason(error.reason)) return BUSINESS_REASONS[error.reason].situation;

  // A read without an answer can simply be called unavailable, but a write may have taken effect.
  const unanswered = circumstances.operation === 'write' ? 'unknown-outcome' : 'unavailable';
  if (error.network) return unanswered;
  if (status === 403) return 'forbidden';
  if (status === 404) return 'not-found';
  const refusedInput = (status === 400 || status === 422) && error.fieldErrors.length > 0;
  if (error.code === 'VALIDATION_FAILED' || refusedInput) return 'field-invalid';
  // Has to come before the 4xx check, which would call a 408 a refusal; a 504 would otherwise end
  // as unavailable and hide that a write may have gone through.
  if (status === 408 || status === 504) return unanswered;
  if (status !== undefined && status >= 400 && status < 500) return 'business-rejected';
  // With no status, a non-JSON body still shows that something answered, so only its absence
  // leaves the outcome open.
  if (status === undefined && !error.nonJson) return unanswered;
  return 'unavailable';
}

/**
 * Covers control and invisible format characters, links and technical words, in any case. Without
 * the g flag, test keeps no position between calls.
 */
const UNFIT_TO_SHOW = /[\p{Cc}\p{Cf}]|https?:|sql|exception|bearer|password|sk-|api[_-]?key/iu;

/** The first text of the server that users may read, else the fallback. */
export function safeServerMessage(failure: unknown, fallback: string): string {
  const response = responseOf(failure);
  // The response body comes before the failure's own fields, and within each the order is msg,
  // detail, message, error. An unfit text is passed over, not cut or repaired.
  for (const source of [recordOf(response?.data), recordOf(failure)]) {
    for (const candidate of [source.msg, source.detail, source.message, source.error]) {
      const text = typeof candidate === 'string' ? candidate.trim() : '';
      // At least one Chinese character is required, which also rules out an empty text.
      const readable = text.length <= 160 && /[\u4e00-\u9fff]/.test(text);
      if (readable && !UNFIT_TO_SHOW.test(text)) return text;
    }
  }
  const context = readRequestErrorContext(response ? response.data : failure);
  return response?.status === 409 || context?.status === 409
    ? '请求内容与已有记录冲突，请核对原申请或已有资料。'
    : fallback;
}

function isObject(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null;
}

function recordOf(value: unknown): Record<string, unknown> {
  return isObject(value) ? value : {};
}

function responseOf(failure: unknown): Record<string, unknown> | undefined {
  const { response } = recordOf(failure);
  return isObject(response) && !Array.isArray(response) ? response : undefined;
}

function isHttpStatus(value: unknown): value is number {
  return Number.isInteger(value) && (value as number) >= 100 && (value as number) <= 599;
}

function trimmedText(value: unknown, longest = LONGEST_TEXT): string | undefined {
  // Trimmed before it is cut, so leading blanks do not use up the limit; blank text becomes
  // undefined.
  return (typeof value === 'string' && value.trim().slice(0, longest)) || undefined;
}

function readFieldErrors(value: unknown): FieldError[] {
  if (!Array.isArray(value)) return [];
  // The cap applies to the entries read, not to those kept, so dropped ones are not made up for by
  // later ones.
  return value.slice(0, MOST_FIELD_ERRORS).flatMap((entry: unknown) => {
    const message = trimmedText(recordOf(entry).message);
    const field = trimmedText(recordOf(entry).field);
    if (!message) return [];
    return field ? { field, message } : { message };
  });
}

function ownValue<T>(table: Readonly<Record<string, T>>, key: string): T | undefined {
  // A key such as constructor would otherwise find a member inherited from Object.prototype.
  return Object.hasOwn(table, key) ? table[key] : undefined;
}

function withoutGaps<T extends object>(record: T): T {
  // Only undefined is dropped; false, 0 and null stay.
  return Object.fromEntries(Object.entries(record).filter(([, value]) => value !== undefined)) as T;
}
