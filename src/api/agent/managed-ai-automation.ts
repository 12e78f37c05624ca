/*
 * Reads and changes what the AI does unattended for channel accounts, inbound sources,
 * conversations and inbound submissions. Account and conversation calls carry the `channel`
 * config, while those for inbound sources and submissions stay on the request client's own base.
 * The writes for an authorisation, a knowledge entry and a mode carry an expected revision and a
 * request id, so a caller reads the present state first and sends its revision along. Nothing is
 * kept here between calls.
 */
import { encodePathSegment } from '../path-segment';
import { requestClient } from '../request';

/** What runs by itself: analyses of an inbound source (`intake`), answers of a channel account. */
export type AutomationResourceKind = 'channel' | 'intake';

/**
 * Its `revision` goes into the next write as `expectedRevision`. Expiry and reason are not part of
 * the answer, so a form cannot be refilled with them from here.
 */
export interface AiAuthorization {
  dailyLimit: number;
  enabled: boolean;
  revision: number;
  sendingEnabled: boolean;
}

export interface AiAuthorizationWrite {
  dailyLimit: number;
  enabled: boolean;
  /** 0 while there is no authorisation yet */
  expectedRevision: number;
  /**
   * The key has to be present even without a date, as `null`; a knowledge entry needs a string
   * instead.
   */
  expiresAt: null | string;
  reason: string;
  requestId: string;
  sendingEnabled: boolean;
}

export interface AiKnowledgeItem {
  body: string;
  id: string;
  revision: number;
  /** `PUBLISHED`, `WITHDRAWN`, `EXPIRED`; any other one is a draft. */
  state: string;
  title: string;
}

export type AiKnowledgeAction = 'PUBLISH' | 'SAVE' | 'WITHDRAW';

/**
 * No field is optional, so `WITHDRAW` carries title, body and expiry just as `SAVE` does.
 */
export interface AiKnowledgeWrite {
  action: AiKnowledgeAction;
  body: string;
  expectedRevision: number;
  expiresAt: string;
  reason: string;
  requestId: string;
  title: string;
}

export interface ConversationAiMode {
  message: string;
  /** `AUTO` or `HUMAN` */
  mode: string;
  revision: number;
}

/**
 * The mode is narrower than the plain string that is read, so a mode that was read must be checked
 * before it is sent back.
 */
export interface ConversationAiModeWrite {
  expectedRevision: number;
  mode: 'AUTO' | 'HUMAN';
  reason: string;
  requestId: string;
}

/** What the automation made of a customer's question. */
export interface AiObservation {
  draft: string;
  eventId: string;
  message: string;
  title: string;
}

export interface IntakeAiAnalysis {
  /** `HUMAN_REQUIRED`: somebody has to verify it. */
  disposition: string;
  draft: string;
  missing: string[];
  runId: string;
}

export interface IntakeAiStatus {
  message: string;
}

export interface IntakeAiCorrection {
  content: string;
  reason: string;
}

/**
 * `runId` ties the correction to one run of the analysis; the corrections that are listed do not
 * name theirs.
 */
export interface IntakeAiCorrectionWrite extends IntakeAiCorrection {
  requestId: string;
  runId: string;
}

/**
 * Goes in as the last argument: second for a GET, third after the body for a POST. Without it the
 * path would be looked up under the client's default base.
 */
const channel = { baseURL: '/crm-channel' };

/**
 * Yields path and service together, so that reading and saving cannot end up at different places.
 * With id `a1`, `channel` gives `/v1/channel-accounts/a1/ai-authorization` under `/crm-channel`;
 * `intake` gives `/v1/inbound-sources/a1/ai-authorization` and an undefined config, which leaves
 * the default base.
 */
function authorization(kind: AutomationResourceKind, resourceId: string) {
  const id = encodePathSegment(resourceId);
  return kind === 'channel'
    ? { path: `/v1/channel-accounts/${id}/ai-authorization`, service: channel }
    : { path: `/v1/inbound-sources/${id}/ai-authorization`, service: undefined };
}

export function getAiAuthorizationApi(
  kind: AutomationResourceKind,
  resourceId: string,
): Promise<AiAuthorization> {
  const { path, service } = authorization(kind, resourceId);
  return requestClient.get(path, service);
}

/**
 * Serves the first authorisation as well as later changes; only `expectedRevision` tells them
 * apart.
 */
export function saveAiAuthorizationApi(
  kind: AutomationResourceKind,
  resourceId: string,
  write: AiAuthorizationWrite,
): Promise<AiAuthorization> {
  const { path, service } = authorization(kind, resourceId);
  return requestClient.post(path, write, service);
}

const knowledgePath = (accountId: string) =>
  `/v1/channel-accounts/${encodePathSegment(accountId)}/ai-knowledge`;

export const listAiKnowledgeApi = (accountId: string) =>
  requestClient.get<AiKnowledgeItem[]>(knowledgePath(accountId), channel);

/** A new entry has an id that was made here. */
export const saveAiKnowledgeApi = (
  accountId: string,
  knowledgeId: string,
  write: AiKnowledgeWrite,
) =>
  requestClient.post(
    `${knowledgePath(accountId)}/${encodePathSegment(knowledgeId)}`,
    write,
    channel,
  );

/**
 * `part` enters the path as it stands, so pass fixed words such as `ai-mode`, not input.
 */
const conversationPath = (conversationId: string, part: string) =>
  `/v1/conversations/${encodePathSegment(conversationId)}/${part}`;

export const getConversationAiModeApi = (conversationId: string) =>
  requestClient.get<ConversationAiMode>(conversationPath(conversationId, 'ai-mode'), channel);

/**
 * The answer has the same shape as the read, including the revision that a following change needs.
 */
export const setConversationAiModeApi = (conversationId: string, write: ConversationAiModeWrite) =>
  requestClient.post<ConversationAiMode>(
    conversationPath(conversationId, 'ai-mode'),
    write,
    channel,
  );

export const listConversationAiObservationsApi = (conversationId: string) =>
  requestClient.get<AiObservation[]>(conversationPath(conversationId, 'ai-observations'), channel);

const analysisPath = (submissionId: string) =>
  `/v1/inbound-submissions/${encodePathSegment(submissionId)}/ai-analysis`;

/** Empty when there is none */
export const getIntakeAiAnalysisApi = (submissionId: string) =>
  requestClient.get<'' | IntakeAiAnalysis | null>(analysisPath(submissionId));

/**
 * Gives a message to show even while the analysis itself is still empty.
 */
export const getIntakeAiAnalysisStatusApi = (submissionId: string) =>
  requestClient.get<IntakeAiStatus>(`${analysisPath(submissionId)}/status`);

export const listIntakeAiCorrectionsApi = (submissionId: string) =>
  requestClient.get<IntakeAiCorrection[]>(`${analysisPath(submissionId)}/corrections`);

/**
 * Posts to the path that the list is read from. The answer is untyped, so load the list again to
 * show the new entry.
 */
export const recordIntakeAiCorrectionApi = (submissionId: string, write: IntakeAiCorrectionWrite) =>
  requestClient.post(`${analysisPath(submissionId)}/corrections`, write);
