import type { CommunicationSourceKind } from '../channels/communication-rules';

/** What a customer's profile can say, in the order of every list */
export const INTENT_PROFILE_FIELDS = Object.freeze([
  { label: '行业', value: 'industry' },
  { label: '规模', value: 'scale' },
  { label: '主营业务', value: 'business' },
  { label: '现用方案', value: 'currentSolution' },
  { label: '明确需求', value: 'need' },
  { label: '预算', value: 'budget' },
  { label: '决策方式', value: 'decision' },
  { label: '计划时间', value: 'timeline' },
] as const);

export type IntentProfileField = (typeof INTENT_PROFILE_FIELDS)[number]['value'];

/** What happened, and what is inferred from the words; anything else is a forecast. */
export type ConcernKind = 'INFERRED' | 'OBSERVED' | 'PREDICTED';

const INSIGHT_STATES = ['PREPARING', 'RUNNING', 'READY', 'FAILED', 'CANCELLED', 'UNKNOWN'] as const;
export type InsightState = (typeof INSIGHT_STATES)[number];

/** Each with the words of the conversation that it goes by */
export interface InsightAnalysis {
  actions: { quote: string; rationale: string; title: string }[];
  concerns: { kind: string; quote: string; text: string }[];
  facts: { field: string; quote: string; value: string }[];
  /** Drawn only from published knowledge */
  strategies: { quote: string; text: string }[];
  summary: string;
}

/** One analysis of one communication */
export interface CommunicationInsight {
  analysis?: InsightAnalysis;
  canAdopt: boolean;
  communicationId: string;
  customerId: string;
  id: string;
  message: string;
  /** What it could not go by */
  missing: string[];
  state: InsightState;
}

export interface IntentProfileValue {
  field: string;
  quote: string;
  revision: number;
  /** False once its source has changed: it no longer counts. */
  sourceCurrent: boolean;
  value: string;
}

interface IntentScoreCondition {
  explanation: string;
  field: string;
  points: number;
}

export interface IntentScore {
  conditions: IntentScoreCondition[];
  /** Percent of the profile that is known */
  coverage: number;
  explanation: string;
  /** `UNKNOWN` while too little is known */
  grade: string;
  score: number;
}

/** What people confirmed about a customer, and what follows from it */
export interface CustomerIntentProfile {
  customerId: string;
  /** By field; also of those that were revoked */
  fieldRevisions: Record<string, number>;
  score: IntentScore;
  values: IntentProfileValue[];
}

export type IntentRuleOperator = 'CONTAINS' | 'EQUALS' | 'PRESENT';

export interface IntentRuleCondition {
  expected: string;
  field: IntentProfileField;
  operator: IntentRuleOperator;
  weight: number;
}

/** How the purchase intent of customers is graded; one version is in force. */
export interface IntentRule {
  aThreshold: number;
  bThreshold: number;
  conditions: IntentRuleCondition[];
  effectiveFrom?: null | string;
  effectiveUntil?: null | string;
  minimumCoverage: number;
  sourceKinds?: CommunicationSourceKind[];
  sThreshold: number;
  version: number | string;
}

export const COMMUNICATION_SOURCE_OPTIONS: readonly {
  label: string;
  value: CommunicationSourceKind;
}[] = Object.freeze([
  { label: '人工文本', value: 'MANUAL_TEXT' },
  { label: '音频转写', value: 'AUDIO_FILE' },
  { label: '授权微信客服', value: 'WECHAT_KF' },
  { label: '授权群文件', value: 'GROUP_IMPORT' },
]);

export const intentProfileFieldLabel = (field: string): string =>
  INTENT_PROFILE_FIELDS.find(({ value }) => value === field)?.label ?? '未支持字段';

export function concernKindLabel(kind: string): string {
  if (kind === 'OBSERVED') return '已发生问题';
  return kind === 'INFERRED' ? '推断顾虑' : '预测问题';
}

/** An answer for another communication, or half of one, is none. */
export function isCommunicationInsightFor(
  answer: unknown,
  communicationId: string,
  customerId: string,
): answer is CommunicationInsight {
  if (typeof answer !== 'object' || answer === null) return false;
  const insight = answer as Partial<CommunicationInsight>;
  const isText = (value: unknown) => typeof value === 'string';
  return (
    isText(insight.id) &&
    insight.communicationId === communicationId &&
    insight.customerId === customerId &&
    INSIGHT_STATES.some((state) => state === insight.state) &&
    Array.isArray(insight.missing) &&
    insight.missing.every(isText) &&
    (!insight.analysis || isAnalysis(insight.analysis))
  );
}

function isAnalysis(analysis: Partial<InsightAnalysis>): boolean {
  const { actions, concerns, facts, strategies, summary } = analysis;
  return (
    typeof summary === 'string' &&
    [actions, concerns, facts, strategies].every((list) => Array.isArray(list) && list.length <= 4)
  );
}

/** A field that nobody confirmed yet counts as 0. */
export function profileFieldRevision(
  profile: Pick<CustomerIntentProfile, 'fieldRevisions'> | undefined,
  field: string,
): number {
  const revision: unknown = profile?.fieldRevisions?.[field] ?? 0;
  if (!Number.isSafeInteger(revision) || Number(revision) < 0) throw new Error('字段版本无效');
  return Number(revision);
}
