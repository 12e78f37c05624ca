import { createUuid } from '@/shared/random';

import { encodePathSegment } from '../path-segment';
import { panelRequestClient } from '../request';
import type { CrmRequestConfig } from '../request';
import type {
  CommanderBootstrap,
  CommanderEvent,
  CommanderPlaybook,
  CommanderSession,
} from './commander-session';
import type {
  CreatedDraftReceipt,
  UiActionStatus,
  UiActionStepOutcome,
  WriteApprovalMode,
} from './ui-actions';

export type * from './commander-session';

/** A request that the service carries out once, however often it arrives. */
interface Known {
  requestId: string;
}

/** The open page, as `buildUiContext` describes it. */
interface OnPage {
  uiContext: object;
}

export interface CommanderSessionDraft extends OnPage {
  approvalMode: WriteApprovalMode;
  title: string;
}

export interface CommanderTurnRequest extends Known, OnPage {
  message: string;
}

export interface CommanderSteering extends Known {
  message: string;
}

export interface CommanderAnswer extends Known, OnPage {
  answerText?: string;
  gateId: string;
  selectedOptionId?: string;
}

export interface CommanderDecision extends Known, OnPage {
  actionFingerprint: string;
  approved: boolean;
  gateId: string;
  note?: string;
}

export interface UiActionReceipt extends Known, OnPage {
  actionToken: string;
  createdDraftReceipt: null | (CreatedDraftReceipt & { approvalMode: WriteApprovalMode });
  gateId: string;
  overallStatus: 'WAITING_CONFIRM' | UiActionStatus;
  stepOutcomes: UiActionStepOutcome[];
  summary: string;
}

export interface CommanderPollResult {
  events: CommanderEvent[];
  session: CommanderSession;
}

export interface CommanderPlaybooks {
  active?: CommanderPlaybook | null;
  /** Newest first. */
  versions?: CommanderPlaybook[];
}

const service = '/v1/assistant/commander';
const options = (timeout = 20_000): CrmRequestConfig => ({ baseURL: '/crm-agent', timeout });
/** For reads that may find nothing to say */
const sparse = (timeout?: number) => ({ ...options(timeout), crmMayBeEmpty: true });
const session = (id: string, part = '') =>
  `${service}/sessions/${encodePathSegment(id)}${part && `/${part}`}`;

/** The service takes the order and answers at once, while the run goes on. */
function drive(path: string, body: Known): Promise<CommanderSession> {
  return panelRequestClient.post(path, body, { ...options(25_000), params: { async: true } });
}

export function getCommanderBootstrapApi(): Promise<CommanderBootstrap> {
  return panelRequestClient.get(`${service}/bootstrap`, sparse());
}

export function createCommanderSessionApi(draft: CommanderSessionDraft): Promise<CommanderSession> {
  const body = { ...draft, harnessId: 'crm-general-harness' };
  return panelRequestClient.post(`${service}/sessions`, body, options());
}

export function getCommanderSessionApi(sessionId: string): Promise<CommanderSession> {
  return panelRequestClient.get(session(sessionId), options());
}

export function listCommanderEventsApi(sessionId: string, after = 0): Promise<CommanderEvent[]> {
  const params = { after: String(after) };
  return panelRequestClient.get(session(sessionId, 'events'), { ...options(), params });
}

/** The session and what its log has gained. */
export function pollCommanderSessionApi(
  sessionId: string,
  after = 0,
): Promise<Partial<CommanderPollResult>> {
  const params = { after: String(after) };
  return panelRequestClient.get(session(sessionId, 'poll'), { ...sparse(15_000), params });
}

export function sendCommanderTurnApi(
  sessionId: string,
  turn: CommanderTurnRequest,
): Promise<CommanderSession> {
  return drive(session(sessionId, 'turns'), turn);
}

export function steerCommanderSessionApi(
  sessionId: string,
  steering: CommanderSteering,
): Promise<{ session?: CommanderSession }> {
  return panelRequestClient.post(session(sessionId, 'steer'), steering, options(25_000));
}

export function answerCommanderQuestionApi(
  sessionId: string,
  answer: CommanderAnswer,
): Promise<CommanderSession> {
  return drive(session(sessionId, 'questions/answer'), answer);
}

export function decideCommanderApprovalApi(
  sessionId: string,
  decision: CommanderDecision,
): Promise<CommanderSession> {
  return drive(session(sessionId, 'approvals/decide'), decision);
}

export function sendUiActionReceiptApi(
  sessionId: string,
  receipt: UiActionReceipt,
): Promise<CommanderSession> {
  return drive(session(sessionId, 'ui-actions/receipt'), receipt);
}

export function setCommanderApprovalModeApi(
  sessionId: string,
  approvalMode: WriteApprovalMode,
): Promise<CommanderSession> {
  return panelRequestClient.put(session(sessionId, 'approval-mode'), { approvalMode }, options());
}

export function withdrawCommanderDraftApi(
  receiptId: string,
): Promise<{ message?: string; session?: CommanderSession }> {
  const path = `${service}/drafts/${encodePathSegment(receiptId)}/withdraw`;
  return panelRequestClient.post(path, { requestId: createUuid() }, options());
}

export function getCommanderPlaybookApi(): Promise<CommanderPlaybooks> {
  return panelRequestClient.get(`${service}/playbook`, sparse());
}

/** A new revision, which is not in force yet. */
export function saveCommanderPlaybookApi(
  draft: Known & Pick<CommanderPlaybook, 'content' | 'title'>,
): Promise<CommanderPlaybook> {
  return panelRequestClient.post(`${service}/playbook`, draft, options());
}

export function publishCommanderPlaybookApi(
  playbook: Known & Pick<CommanderPlaybook, 'playbookId'>,
): Promise<CommanderPlaybook> {
  return panelRequestClient.post(`${service}/playbook/publish`, playbook, options());
}
