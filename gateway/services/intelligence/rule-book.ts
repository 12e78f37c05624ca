/*
 * Keeps a list of intent rules per tenant, newest first, and tells the latest published rule apart
 * from the one that grades at a given time. Older rules stay in the list because inForce falls
 * back on them while a newer one has not begun. The end of a rule plays no part in that choice;
 * scoring looks at it.
 */
import { intentRuleFaults } from '../../../src/api/agent/intelligence-rules';
import type { IntentRule } from '../../../src/api/agent/intelligence-terms';
import { expectVersion, invalid } from '../../core/error';

const first: IntentRule = {
  aThreshold: 50,
  bThreshold: 25,
  conditions: [
    { expected: '', field: 'need', operator: 'PRESENT', weight: 30 },
    { expected: '', field: 'budget', operator: 'PRESENT', weight: 25 },
    { expected: '', field: 'decision', operator: 'PRESENT', weight: 20 },
    { expected: '', field: 'timeline', operator: 'PRESENT', weight: 15 },
    { expected: '', field: 'industry', operator: 'PRESENT', weight: 10 },
  ],
  effectiveFrom: null,
  effectiveUntil: null,
  minimumCoverage: 25,
  sThreshold: 75,
  sourceKinds: ['MANUAL_TEXT', 'AUDIO_FILE', 'WECHAT_KF', 'GROUP_IMPORT'],
  version: 1,
};
const earlier: IntentRule = {
  ...first,
  aThreshold: 45,
  minimumCoverage: 13,
  sThreshold: 70,
  version: 0,
};

/** The intent rules of each tenant, the one published last first */
export function ruleBook() {
  const rules = new Map<string, IntentRule[]>();
  // A tenant without rules of its own reads the two built-in ones; its first publish copies them
  // in behind the new rule.
  const of = (tenantId: string) => rules.get(tenantId) ?? [first, earlier];
  const current = (tenantId: string): IntentRule => of(tenantId)[0] ?? first;
  /** By which customers are graded: one that begins later does not count yet. */
  const inForce = (tenantId: string, at: number): IntentRule =>
    of(tenantId).find(({ effectiveFrom }) => !(Date.parse(effectiveFrom ?? '') > at)) ??
    current(tenantId);

  return { check, current, inForce, of, publish };

  function check(rule: IntentRule): void {
    const faults = intentRuleFaults(rule);
    if (Object.keys(faults).length > 0) throw invalid(faults);
  }

  function publish(tenantId: string, rule: IntentRule, expectedVersion: unknown): IntentRule {
    const before = current(tenantId);
    // An outdated version is reported before any faults in the rule, and both checks come before
    // the list changes.
    expectVersion(before.version, expectedVersion);
    check(rule);
    // The copy gets the next number whatever version the rule came with: after built-in version 1
    // comes 2.
    const published = { ...rule, version: Number(before.version) + 1 };
    rules.set(tenantId, [published, ...of(tenantId)]);
    return published;
  }
}
