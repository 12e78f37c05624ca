/*
 * Reads and writes sales intelligence over HTTP: analyses of communications, customer profiles,
 * tasks taken from insights, the intent rule and shared knowledge. An insight is the starting
 * point: its facts are adopted into a profile and its actions into tasks, by its id and an index.
 * Most writes that change such records carry a `requestId` and many the revision or version that
 * the caller expects. The functions hold no state and check nothing themselves; form checks and
 * the guard for insights are separate, so callers apply them.
 */
import type { CommunicationSourceKind } from '../channels/communication-rules';
import { encodePathSegment } from '../path-segment';
import { panelRequestClient, type CrmRequestConfig } from '../request';
import type {
  CommunicationInsight,
  CustomerIntentProfile,
  IntentProfileField,
  IntentRule,
  IntentScore,
} from './intelligence-terms';

export * from './intelligence-terms';

/** What the user may do on the page of sales intelligence */
export interface IntelligenceCapabilities {
  /** Writes knowledge and hands it in for review. */
  author: boolean;
  /** Edits and publishes the intent rule. */
  configure: boolean;
}

export interface IntentScoreRecord {
  evaluatedAt: string;
  score: Pick<IntentScore, 'coverage' | 'grade' | 'score'>;
}

export type AdoptionOutcome = 'NOT_USEFUL' | 'UNASSESSED' | 'USEFUL';

/** Of the task that an adopted action became, as last looked up */
export type AdoptionTaskState =
  'CANCELLED' | 'COMPLETED' | 'CREATED' | 'OPEN' | 'PENDING' | 'UNKNOWN';

/** An action of an insight that the user took over as a task; known by the request that did it */
export interface ActionAdoption {
  actionIndex: number;
  dueAt?: string;
  explanation: string;
  message: string;
  note: string;
  outcome: AdoptionOutcome;
  /** Up to 100; higher comes first. */
  priority: number;
  /**
   * The key of the adoption: the calls that look it up, reconcile or review it put this id in
   * their path.
   */
  requestId: string;
  revision: number;
  /** Once the task exists */
  taskId?: string;
  taskState: AdoptionTaskState;
  title: string;
}

export interface FactAdoptionWrite {
  candidateIndex: number;
  /**
   * For a field that nobody confirmed yet this is 0, as `profileFieldRevision` gives it.
   */
  expectedRevision: number;
  /**
   * The literal type makes a body without the confirmation fail to compile.
   */
  humanConfirmed: true;
  insightId: string;
  requestId: string;
}

export interface ActionAdoptionWrite {
  actionIndex: number;
  dueAt: string;
  humanConfirmed: true;
  insightId: string;
  requestId: string;
  title: string;
}

export interface AdoptionReviewWrite extends Pick<ActionAdoption, 'note' | 'outcome' | 'priority'> {
  expectedRevision: number;
  humanConfirmed: true;
  /** Not the one that created the adoption */
  requestId: string;
}

/**
 * The values to grade are part of the request, so a rule can be tried on made-up ones without
 * naming a customer.
 */
export interface IntentRulePreviewWrite {
  at?: string;
  confirmedValues: Partial<Record<IntentProfileField, string>>;
  rule: IntentRule;
  sourceKind: CommunicationSourceKind;
}

export interface IntentRulePreview {
  after: Pick<IntentScore, 'explanation' | 'grade' | 'score'>;
  before: Pick<IntentScore, 'grade' | 'score'>;
  explanation: string;
}

/**
 * There are two versions in the body: `expectedVersion` beside the one inside `rule`.
 */
export interface IntentRuleWrite {
  expectedVersion: IntentRule['version'];
  requestId: string;
  rule: IntentRule;
}

type SalesKnowledgeKind = 'EXPERIENCE' | 'METHOD';
export type SalesKnowledgeReviewAction = 'PUBLISH' | 'REVOKE' | 'SUBMIT';
type SalesKnowledgeScope = 'PRIVATE' | 'TEAM';
export type SalesKnowledgeState = 'DRAFT' | 'PUBLISHED' | 'REVOKED' | 'SUBMITTED';

/** A method, or what somebody learned in the field */
export interface SalesKnowledge {
  canEdit: boolean;
  canReview: boolean;
  /** A list may leave it out. */
  content?: string;
  expiresAt: string;
  id: string;
  kind: SalesKnowledgeKind;
  revision: number;
  scope: SalesKnowledgeScope;
  state: SalesKnowledgeState;
  title: string;
}

/**
 * `content` is declared anew because it is optional in `SalesKnowledge`. A draft made from a list
 * entry may lack it, so the full record has to be read first.
 */
export interface SalesKnowledgeDraft extends Pick<
  SalesKnowledge,
  'expiresAt' | 'kind' | 'scope' | 'title'
> {
  content: string;
  /**
   * `knowledgeFaults` reports a fault until this is true.
   */
  deidentified: boolean;
  expectedRevision: number;
  requestId: string;
}

export interface SalesKnowledgeReview {
  action: SalesKnowledgeReviewAction;
  expectedRevision: number;
  note: string;
  requestId: string;
}

/** How far the communications of a period were analysed and acted upon */
export interface InsightDashboard {
  accessibleSamples: number;
  /**
   * May be absent, as may `coverage`; that differs from counts of 0, so a page has to handle both.
   */
  actions?: {
    adoptedActions: number;
    completedTasks: number;
    overdueTasks: number;
    suggestedActions: number;
    taskStatesAvailable: boolean;
    truncated: boolean;
    verifiedTasks: number;
  };
  analyzedSamples: number;
  /**
   * The keys are open text; `concernKindLabel` names any kind but `OBSERVED` and `INFERRED` a
   * forecast.
   */
  concernKinds: Record<string, number>;
  coverage?: {
    analyzableSamples: number;
    awaitingCorrection: number;
    notReadySamples: number;
    sourceAsOf: string;
    truncated: boolean;
  };
  /** Itself excluded */
  end: string;
  limitations: string[];
  start: string;
}

/**
 * Shared by the calls below, which spread it into a new object when they need a timeout,
 * parameters or a body, so that one call's settings don't reach the others.
 */
const service: CrmRequestConfig = { baseURL: '/crm-agent' };
const root = '/v1/intelligence';

/** Each part one segment of the path */
const pathOf = (resource: string, id: string, rest = ''): string =>
  `${root}/${resource}/${encodePathSegment(id)}${rest}`;

export const getIntelligenceCapabilitiesApi = () =>
  panelRequestClient.get<IntelligenceCapabilities>(`${root}/capabilities`, service);

/**
 * Posts to the same path that `getCommunicationAnalysisApi` reads. The undefined body holds its
 * place, since the settings are the third argument. The answer may still be `PREPARING` or
 * `RUNNING`; its `id` then serves to read the insight again.
 */
export const startCommunicationAnalysisApi = (communicationId: string) =>
  panelRequestClient.post<CommunicationInsight>(
    pathOf('communications', communicationId, '/analysis'),
    undefined,
    { ...service, timeout: 30_000 },
  );

/** Empty when there is none */
export const getCommunicationAnalysisApi = (communicationId: string) =>
  panelRequestClient.get<'' | CommunicationInsight | null>(
    pathOf('communications', communicationId, '/analysis'),
    service,
  );

export const getCommunicationInsightApi = (insightId: string) =>
  panelRequestClient.get<CommunicationInsight>(pathOf('insights', insightId), service);

/**
 * Addressed by the insight, whereas starting an analysis goes by the communication.
 */
export const resumeCommunicationInsightApi = (insightId: string) =>
  panelRequestClient.post<CommunicationInsight>(
    pathOf('insights', insightId, '/resume'),
    undefined,
    service,
  );

export const listInsightActionAdoptionsApi = (insightId: string) =>
  panelRequestClient.get<ActionAdoption[]>(pathOf('insights', insightId, '/actions'), service);

export const getCustomerIntentProfileApi = (customerId: string) =>
  panelRequestClient.get<CustomerIntentProfile>(
    pathOf('customers', customerId, '/profile'),
    service,
  );

export const listCustomerIntentScoresApi = (customerId: string) =>
  panelRequestClient.get<IntentScoreRecord[]>(pathOf('customers', customerId, '/scores'), service);

/**
 * Sets `humanConfirmed` itself, so call it only once the user has agreed. Only the index of the
 * fact is sent, not its text. `requestId` comes first here but third in `revokeProfileFieldApi`;
 * both are plain strings, so the compiler won't notice a swap.
 */
export const adoptProfileFactApi = (
  requestId: string,
  insightId: string,
  candidateIndex: number,
  expectedRevision: number,
) =>
  panelRequestClient.post(
    `${root}/profile-adoptions`,
    {
      candidateIndex,
      expectedRevision,
      humanConfirmed: true,
      insightId,
      requestId,
    } satisfies FactAdoptionWrite,
    service,
  );

/**
 * `pathOf` encodes the id but appends the rest as it is, so the field is encoded here: customer
 * `k` and field `need` end in `/customers/k/profile/need`. A delete has no argument for a body,
 * hence `data` in the settings.
 */
export const revokeProfileFieldApi = (
  customerId: string,
  field: string,
  requestId: string,
  expectedRevision: number,
) =>
  panelRequestClient.delete(
    pathOf('customers', customerId, `/profile/${encodePathSegment(field)}`),
    { ...service, data: { expectedRevision, requestId } },
  );

/**
 * Unlike `adoptProfileFactApi`, this leaves `humanConfirmed` to the caller. The adoption may come
 * back without a `taskId`; keep the `requestId` of the body to look it up later.
 */
export const adoptInsightActionApi = (body: ActionAdoptionWrite) =>
  panelRequestClient.post<ActionAdoption>(`${root}/action-adoptions`, body, service);

export const getActionAdoptionApi = (adoptionRequestId: string) =>
  panelRequestClient.get<ActionAdoption>(pathOf('action-adoptions', adoptionRequestId), service);

export const reconcileActionAdoptionApi = (adoptionRequestId: string) =>
  panelRequestClient.post<ActionAdoption>(
    pathOf('action-adoptions', adoptionRequestId, '/reconcile'),
    undefined,
    service,
  );

/**
 * Two request ids meet here: the path has the one that created the adoption, the body a new one
 * for this review.
 */
export const reviewActionAdoptionApi = (adoptionRequestId: string, body: AdoptionReviewWrite) =>
  panelRequestClient.put(pathOf('action-adoptions', adoptionRequestId, '/review'), body, service);

export const getIntentRuleApi = () => panelRequestClient.get<IntentRule>(`${root}/rule`, service);

export const listIntentRuleHistoryApi = () =>
  panelRequestClient.get<IntentRule[]>(`${root}/rule/history`, service);

/**
 * Without `at` the key is left out of the body altogether. The preview has its own path, apart
 * from the one that publishes.
 */
export const previewIntentRuleApi = (
  rule: IntentRule,
  confirmedValues: IntentRulePreviewWrite['confirmedValues'],
  sourceKind: CommunicationSourceKind,
  at?: string,
) =>
  panelRequestClient.post<IntentRulePreview>(
    `${root}/rule/preview`,
    { confirmedValues, rule, sourceKind, ...(at && { at }) } satisfies IntentRulePreviewWrite,
    service,
  );

/**
 * Posts to the path from which `getIntentRuleApi` reads. `expectedVersion` takes its type from the
 * rule, as a version may be a number or text.
 */
export const publishIntentRuleApi = (
  rule: IntentRule,
  requestId: string,
  expectedVersion: IntentRule['version'],
) =>
  panelRequestClient.post<IntentRule>(
    `${root}/rule`,
    { expectedVersion, requestId, rule } satisfies IntentRuleWrite,
    service,
  );

/** The newest, at most a hundred */
export const listSalesKnowledgeApi = () =>
  panelRequestClient.get<SalesKnowledge[]>(`${root}/knowledge`, service);

/**
 * The way to the full text, which entries of the list may lack.
 */
export const getSalesKnowledgeApi = (id: string) =>
  panelRequestClient.get<SalesKnowledge>(pathOf('knowledge', id), service);

export const saveSalesKnowledgeDraftApi = (id: string, body: SalesKnowledgeDraft) =>
  panelRequestClient.put(pathOf('knowledge', id), body, service);

/**
 * Submitting, publishing and revoking all go through this one call, told apart by `action`. The
 * text isn't sent, so changes to it have to be saved as a draft beforehand.
 */
export const reviewSalesKnowledgeApi = (
  id: string,
  requestId: string,
  expectedRevision: number,
  action: SalesKnowledgeReviewAction,
  note: string,
) =>
  panelRequestClient.post(
    pathOf('knowledge', id, '/review'),
    { action, expectedRevision, note, requestId } satisfies SalesKnowledgeReview,
    service,
  );

/** The end itself is excluded. */
export const getInsightDashboardApi = (start: string, end: string) =>
  panelRequestClient.get<InsightDashboard>(`${root}/dashboard`, {
    ...service,
    params: { end, start },
  });
