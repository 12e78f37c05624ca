/** Whether new drafts are saved without a question, or every write is confirmed one by one. */
export type WriteApprovalMode = 'AUTO_SAVE_DRAFTS' | 'CONFIRM_ALL_WRITES';

/** What this client carries out. */
export type UiActionType =
  | 'APPLY_QUERY_FILTER'
  | 'FILL_FORM_DRAFT'
  | 'NAVIGATE_MENU'
  | 'REQUEST_SUBMIT_CONFIRM'
  | 'SAVE_NEW_DRAFT_RECORD'
  | 'SELECT_ENTITY_REF'
  | 'TRIGGER_TOOLBAR';

export interface UiActionStep {
  /** One of `UiActionType`, or one that this client does not carry out. */
  actionType: string;
  /** False for a save that always asks the user. */
  draftModeEligible?: boolean;
  params?: Record<string, unknown>;
  /** Read when there are no `params`. */
  payload?: Record<string, unknown>;
  routePath?: string;
  stepId: string;
  /** Shown when the step waits for the user. */
  summary?: string;
  /** A surface, a path, a toolbar code or a field, as the type wants it. */
  targetRef?: string;
  targetSurface?: string;
}

/** What the agent wants done on the open page, step by step. */
export interface UiActionPlan {
  /** The receipt must carry it. */
  actionToken: string;
  gateId: string;
  steps: UiActionStep[];
  summary?: string;
}

export type UiActionStatus =
  | 'AMBIGUOUS_ENTITY_CANDIDATES'
  | 'BLOCKED_DIRTY_DRAFT'
  | 'CANCELLED_EPOCH_CHANGED'
  | 'EXECUTED'
  | 'REDLINE_BLOCKED'
  | 'USER_CANCELLED'
  | 'VALIDATION_FAILED';

export interface UiActionStepOutcome {
  actionType: string;
  createdRecordId?: string;
  message: string;
  /** Where the step ran; for a change of page, where it led. */
  routePath: string;
  status: UiActionStatus;
  stepId: string;
  validationErrors?: Record<string, string>;
}

/** The record that a plan saved last. */
export interface CreatedDraftReceipt {
  domain: string;
  entityType: string;
  summary: string;
  targetId: string;
  targetRoute: string;
  withdrawable: boolean;
}
