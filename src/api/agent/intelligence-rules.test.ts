/*
 * Checks which fields `intentRuleFaults` marks when one part of a valid rule is changed. Each case
 * spreads its changes over that rule and compares just the keys of the result, so the wording of
 * the messages can change freely.
 */
import { expect, test } from 'vitest';

import { intentRuleFaults } from './intelligence-rules';
import type { IntentRule, IntentRuleCondition } from './intelligence-terms';

const industry = (changes: Partial<IntentRuleCondition>): IntentRuleCondition => ({
  expected: '',
  field: 'industry',
  operator: 'PRESENT',
  weight: 50,
  ...changes,
});
/**
 * Sits on the edge of what is allowed: its two weights of 50 make exactly 100, so raising one to
 * 60 gives 110 and a fault.
 */
const rule: IntentRule = {
  aThreshold: 50,
  bThreshold: 25,
  conditions: [industry({}), industry({ expected: '制造', operator: 'CONTAINS' })],
  effectiveFrom: '2026-12-18T01:00:00.000Z',
  minimumCoverage: 10,
  sThreshold: 75,
  version: 1,
};

test.each<[Partial<IntentRule>, string[]]>([
  [{}, []],
  [{ sThreshold: 50 }, ['aThreshold']],
  [{ bThreshold: 60 }, ['bThreshold']],
  [{ conditions: [] }, ['conditions']],
  [{ conditions: [industry({ weight: 60 }), industry({})] }, ['conditions']],
  [{ conditions: [industry({}), industry({ operator: 'EQUALS' })] }, ['conditions.1']],
  [{ effectiveUntil: '2026-12-18T01:00:00.000Z' }, ['effectiveUntil']],
  [{ sourceKinds: [] }, ['sourceKinds']],
])('a rule with %j is marked at %j', (changes, faulty) => {
  expect(Object.keys(intentRuleFaults({ ...rule, ...changes }))).toEqual(faulty);
});
