import type { IntentRule, IntentRuleCondition, IntentRuleOperator } from '@/api/agent/intelligence';
import { COMMUNICATION_SOURCE_OPTIONS } from '@/api/agent/intelligence';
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

export const MOST_CONDITIONS = 8;

export const newCondition = (): IntentRuleCondition => ({
  expected: '',
  field: 'industry',
  operator: 'PRESENT',
  weight: 10,
});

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
