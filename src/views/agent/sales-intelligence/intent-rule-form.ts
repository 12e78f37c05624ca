/*
 * Converts intent rules between the form that the service keeps and the one that is edited, and
 * words them for reading. `ruleFormOf` turns the stored times into Shanghai input values and
 * `ruleIn` turns them back, so a rule has to pass through `ruleIn` before it is sent. The
 * remaining functions produce labels and facts and change nothing.
 */
import type { IntentRule, IntentRuleCondition, IntentRuleOperator } from '@/api/agent/intelligence';
import { COMMUNICATION_SOURCE_OPTIONS, INTENT_PROFILE_FIELDS } from '@/api/agent/intelligence';
import { toShanghaiDateTimeInput } from '@/shared/date-time-input';
import { copyContent } from '@/shared/same-content';
import { shanghaiLocalToIso } from '@/shared/shanghai-time';

/** A rule as it is edited: its times stand as they read in Shanghai. */
export type IntentRuleForm = IntentRule & {
  effectiveFrom: string;
  effectiveUntil: string;
  sourceKinds: NonNullable<IntentRule['sourceKinds']>;
};

export const RULE_OPERATORS: readonly { label: string; value: IntentRuleOperator }[] =
  Object.freeze([
    { label: '有明确资料', value: 'PRESENT' },
    { label: '等于', value: 'EQUALS' },
    { label: '包含', value: 'CONTAINS' },
  ]);

/**
 * The upper limits fall by one from grade to grade, so that S, A and B can still differ at the
 * top: 100, 99, 98.
 */
export const GRADE_LIMITS = [
  { key: 'sThreshold', label: 'S级至少', most: 100 },
  { key: 'aThreshold', label: 'A级至少', most: 99 },
  { key: 'bThreshold', label: 'B级至少', most: 98 },
  { key: 'minimumCoverage', label: '最低资料覆盖率%', most: 100 },
] as const;

export const newCondition = (): IntentRuleCondition => ({
  expected: '',
  field: 'industry',
  operator: 'PRESENT',
  weight: 10,
});

/**
 * A rule without `sourceKinds` is shown with every source ticked. A given list is copied, so
 * ticking in the form leaves the rule's own array alone.
 */
export function ruleFormOf(rule: IntentRule): IntentRuleForm {
  return {
    ...copyContent(rule),
    effectiveFrom: toShanghaiDateTimeInput(rule.effectiveFrom),
    effectiveUntil: toShanghaiDateTimeInput(rule.effectiveUntil),
    sourceKinds: rule.sourceKinds
      ? [...rule.sourceKinds]
      : COMMUNICATION_SOURCE_OPTIONS.map(({ value }) => value),
  };
}

export function ruleIn(form: IntentRuleForm): IntentRule {
  return {
    ...copyContent(form),
    effectiveFrom: shanghaiLocalToIso(form.effectiveFrom),
    effectiveUntil: shanghaiLocalToIso(form.effectiveUntil),
  };
}

export function conditionText({ expected, operator }: IntentRuleCondition): string {
  // An unknown operator gets an empty label rather than an error.
  const label = RULE_OPERATORS.find(({ value }) => value === operator)?.label ?? '';
  // PRESENT compares with nothing, so `expected` is left out even if it is filled. EQUALS with "A"
  // reads 等于“A”.
  return operator === 'PRESENT' ? label : `${label}“${expected}”`;
}

/** For those who only read it */
export function ruleFacts(rule: IntentRuleForm) {
  // Filtering the options, not the rule's kinds, gives the order of the options whatever the order
  // of ticking.
  const sources = COMMUNICATION_SOURCE_OPTIONS.filter(({ value }) =>
    rule.sourceKinds.includes(value),
  );
  // An unset time is an empty string here, which is why `||` can put 立即 or 不设到期 in its place.
  return [
    { label: '适用沟通来源', value: sources.map(({ label }) => label).join('、') },
    { label: '生效起点（上海时间）', value: rule.effectiveFrom.replace('T', ' ') || '立即' },
    { label: '生效终点（上海时间）', value: rule.effectiveUntil.replace('T', ' ') || '不设到期' },
    { label: 'S级至少', value: `${rule.sThreshold}分` },
    { label: 'A级至少', value: `${rule.aThreshold}分` },
    { label: 'B级至少', value: `${rule.bThreshold}分` },
    { label: '最低资料覆盖率', value: `${rule.minimumCoverage}%` },
    ...INTENT_PROFILE_FIELDS.flatMap(({ label, value }) => {
      // Conditions are gathered by field, in the order of the profile fields. Two on one field
      // share a row, joined by "；"; a field without conditions gets no row. A PRESENT condition of
      // weight 10 reads 有明确资料，10分.
      const own = rule.conditions.filter(({ field }) => field === value);
      const told = own.map((condition) => `${conditionText(condition)}，${condition.weight}分`);
      return told.length > 0 ? [{ label, value: told.join('；') }] : [];
    }),
  ];
}

/** Earlier rules, by their place among them */
export const versionOptions = (history: readonly IntentRule[]) =>
  history.map(({ aThreshold, bThreshold, sThreshold }, nth) => ({
    label: `历史规则${nth + 1} · S${sThreshold}/A${aThreshold}/B${bThreshold}`,
    value: String(nth),
  }));
