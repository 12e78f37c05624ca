import type { Ref } from 'vue';

import type { MobileSubmitFailure } from '@/api/failures/mobile-failure';
import type { UnsavedRegistration } from '@/shell/mobile-unsaved';

export type MobileFormPhase =
  'editing' | 'saving' | 'unknown' | 'verified-saved' | 'verified-unsaved' | 'verifying';

export type FormVerifyResult = 'not-saved' | 'saved';

export interface FormAlert {
  /** Offers the verification of an unknown outcome. */
  action?: 'verify';
  detail?: string;
  message: string;
  traceId?: string;
  type: 'error' | 'info' | 'success' | 'warning';
}

export interface FormFieldError {
  /** Dotted path of the field in the model. */
  field: string;
  label: string;
  message: string;
}

export interface FormVerifyCopy {
  notSaved: string;
  saved: string;
  verifying: string;
}

export interface MobileFormOptions<Result = unknown> {
  /**
   * Writes text typed after an earlier try that was saved without an answer: changes the record
   * that came of it, in those fields. Without it such text needs a record of its own.
   */
  amend?: {
    fields: readonly string[];
    submit: (attempt: { requestId: string }) => Promise<Result>;
  };
  describeFailure?: (error: unknown) => MobileSubmitFailure;
  /** The fields that can carry errors, in the order in which errors are listed. */
  fields: Readonly<Record<string, { label: string }>>;
  formName?: string;
  /** The record as the verification found it; it is handed to `onSaved` like an answer. */
  found?: () => Result | undefined;
  kind?: 'create' | 'edit';
  model: object;
  /**
   * Puts the record as it is now into the model, after somebody else changed it; rejects when it
   * cannot be read, and with `RecordClosed` when it takes no changes any more. What the user typed
   * is kept by the form.
   */
  onConflict?: () => unknown;
  online?: () => boolean;
  onSaved?: (result: Result) => unknown;
  onVerifiedSaved?: () => unknown;
  /** A request id that the server knows with another body leaves the outcome unknown. */
  reusedRequestIsUnknown?: boolean;
  /** A write without a request id is not sent again before its outcome is known. */
  unknownOnUnavailable?: boolean;
  /** What is being written, for the question on leaving. */
  subject: () => string;
  submit: (attempt: { requestId: string }) => Promise<Result>;
  /** Asks more than the rules of the fields, which it checks itself; rejects when nothing may be sent. */
  validate?: (checkFields: FieldCheck) => Promise<unknown>;
  /** Finds out whether the write of that request id took effect. */
  verify: (attempt: { requestId: string }) => Promise<FormVerifyResult>;
  verifyCopy?: Partial<FormVerifyCopy>;
  /** The write carries the version that the user saw. */
  versioned?: boolean;
}

/** Rejects with the faulty fields when there are any. */
export type FieldCheck = () => Promise<unknown>;

export interface MobileFormController {
  alert: Readonly<Ref<FormAlert | undefined>>;
  /** Takes the check of the fields from what shows them. */
  checkWith: (check: FieldCheck) => void;
  dismissAlert: () => void;
  fieldError: (field: string) => string | undefined;
  fieldId: (field: string) => string;
  fieldStatus: (field: string) => 'error' | undefined;
  focusField: (field: string) => boolean;
  formName: string | undefined;
  isDirty: () => boolean;
  locked: Readonly<Ref<boolean>>;
  model: object;
  phase: Readonly<Ref<MobileFormPhase>>;
  registration: UnsavedRegistration;
  /** What the form holds now counts as unchanged; of the fields given, or the whole of it. */
  resetSnapshot: (fields?: readonly string[]) => void;
  save: () => Promise<void>;
  saving: Readonly<Ref<boolean>>;
  submitLabel: Readonly<Ref<string>>;
  summary: Readonly<Ref<readonly FormFieldError[]>>;
  summaryDetail: Readonly<Ref<string>>;
  summaryTitle: Readonly<Ref<string>>;
  summaryTraceId: Readonly<Ref<string>>;
  verify: () => Promise<void>;
}
