import type { Ref } from 'vue';

import type { RequestFailureDescription } from '@/api/failures/request-failure';

export type SheetCommandPhase = 'editing' | 'rejected' | 'saving' | 'unknown' | 'verifying';

export interface SheetAlertModel {
  detail?: string;
  /** Single facts below the text, such as what blocks the command. */
  items?: readonly string[];
  message: string;
  traceId?: string;
  type: 'error' | 'info' | 'warning';
  /** Offers the verification of an unknown outcome. */
  verify?: boolean;
}

/** `settled`: the record reached another state meanwhile, so the command is over. */
export type SheetVerifyResult = 'not-saved' | 'saved' | { alert: SheetAlertModel; kind: 'settled' };

export interface SheetCommandFailure {
  description: RequestFailureDescription;
  error: unknown;
  /** The list behind the sheet should be loaded again. */
  refreshList: boolean;
  /** The record should be read again. */
  reread: boolean;
}

export interface SheetCommandOptions<Result = unknown> {
  notSavedCopy: { detail: string; message: string };
  onFailure?: (failure: SheetCommandFailure) => void;
  /** An earlier try has taken effect, what was changed since has not: the record is another one now. */
  onOvertaken?: () => void;
  /** After a verification that found the command done there is no result. */
  onSaved: (result: Result | undefined, verified: boolean) => void;
  /** After a conflict: why nothing is left to be sent, if the record has come to its end. */
  overAfterConflict?: () => Promise<SheetAlertModel | undefined>;
  submit: (requestId: string) => Promise<Result>;
  /** A failing service leaves the outcome unknown. */
  unknownOnUnavailable?: boolean;
  verify: () => Promise<SheetVerifyResult>;
  verifyingCopy: string;
  /** The command carries the version that the user saw. */
  versioned?: boolean;
}

export interface SheetCommandController {
  alert: Readonly<Ref<SheetAlertModel | undefined>>;
  canSubmit: Readonly<Ref<boolean>>;
  closable: Readonly<Ref<boolean>>;
  failure: Readonly<Ref<RequestFailureDescription | undefined>>;
  phase: Readonly<Ref<SheetCommandPhase>>;
  /** The user changed what the command sends. */
  renew: () => void;
  reset: () => void;
  settled: Readonly<Ref<boolean>>;
  submit: () => Promise<void>;
  verify: () => Promise<void>;
  working: Readonly<Ref<boolean>>;
}
