import type { UiActionPlan, WriteApprovalMode } from './ui-actions';

type CommanderSessionStatus =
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

/** The entries of a log that are shown; others stay in it unseen. */
export type CommanderEventType =
  | 'APPROVAL_DECIDED'
  | 'APPROVAL_REQUESTED'
  | 'ASSISTANT_REPLY'
  | 'COMBINATOR_RUN'
  | 'DRAFT_AUTO_SAVED'
  | 'DRAFT_WITHDRAWN'
  | 'FINAL_ANSWER'
  | 'MODEL_UNAVAILABLE'
  | 'PROGRESS_FEEDBACK'
  | 'QUESTION_ANSWERED'
  | 'QUESTION_ASKED'
  | 'SKILL_LOADED'
  | 'STEER_INJECTED'
  | 'SUBAGENT_COMPLETED'
  | 'SUBAGENT_RUN'
  | 'TOOL_CALL_COMPLETED'
  | 'TOOL_RESULT'
  | 'TURN_FAILED'
  | 'UI_ACTION_COMPLETED'
  | 'UI_ACTION_REQUESTED'
  | 'USER_TURN';

/** The tools whose steps have a name for people. */
export type CommanderToolName =
  | 'contract_scan_compliance'
  | 'crm_aggregate_stats'
  | 'crm_data_combinator'
  | 'crm_discover_schema'
  | 'crm_execute_draft_mutation'
  | 'crm_get_record_graph'
  | 'crm_search_records'
  | 'crm_ui_action'
  | 'load_skill'
  | 'read_spill_slice'
  | 'spawn_readonly_subagent'
  | 'update_todos'
  | 'wps_generate_contract'
  | 'wps_read_document';

/** One entry of a session's log. */
export interface CommanderEvent {
  /** One of `CommanderEventType`, or one that this client does not show. */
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
