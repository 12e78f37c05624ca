import type { UiActionPlan, WriteApprovalMode } from './ui-actions';

export type CommanderSessionStatus =
  | 'COMPLETED'
  | 'FAILED'
  | 'IDLE'
  | 'RUNNING'
  | 'WAITING_MODEL'
  | 'WAITING_UI_ACTION'
  | 'WAITING_USER_QUESTION'
  | 'WAITING_WRITE_APPROVAL';

export interface CommanderTodo {
  id: string;
  /** Anything else than `IN_PROGRESS` and `COMPLETED` is still to come. */
  status: string;
  title: string;
}

interface PreparedWrite {
  domain?: string;
  entityType?: string;
  fields?: Record<string, unknown>;
  operation?: string;
  summary?: string;
  targetId?: string;
}

/** A write that the agent prepared and the user is to allow, once. */
export interface WriteApprovalGate extends PreparedWrite {
  actionFingerprint?: string;
  gateId?: string;
  /** Gives what the gate itself lacks. */
  mutation?: PreparedWrite;
  reason?: string;
}

export interface CommanderQuestion {
  /** Only `false` hides the free text. */
  allowFreeText?: boolean;
  gateId: string;
  options?: { id: string; label: string }[];
  question: string;
  reason?: string;
}

/** A record that the agent created in the session. */
export interface DraftReceipt {
  entityType: string;
  receiptId: string;
  state: 'CREATED' | 'WITHDRAWN';
  summary: string;
  targetId?: string;
  /** A path of this application, with a query that may name a document. */
  targetRoute?: string;
  withdrawable: boolean;
}

export interface CommanderSession {
  approvalMode: WriteApprovalMode;
  draftReceipts?: DraftReceipt[];
  latestReply?: null | string;
  pendingApproval?: null | WriteApprovalGate;
  pendingQuestion?: CommanderQuestion | null;
  pendingUiAction?: null | UiActionPlan;
  sessionId: string;
  status: CommanderSessionStatus;
  stepCount?: number;
  title?: string;
  todos?: CommanderTodo[];
}

/** One entry of a session's log. */
export interface CommanderEvent {
  eventType: string;
  payload?: null | Record<string, unknown>;
  /** Ascending; a later copy of the same one replaces the earlier. */
  sequence: number;
}

export interface CommanderPlaybook {
  content: string;
  playbookId: string;
  revision: number;
  title: string;
}

export interface CommanderBootstrap {
  activePlaybook?: null | { configured?: boolean; revision?: number };
  canManagePlaybook?: boolean;
  /** Most recent first. */
  recentSessions?: CommanderSession[];
  /** Only `ready: false` means that the agent cannot work. */
  runtimeReadiness?: null | { message?: string; ready?: boolean; reason?: string };
}
