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
  const of = (tenantId: string) => rules.get(tenantId) ?? [first, earlier];
  const current = (tenantId: string): IntentRule => of(tenantId)[0] ?? first;
  /** By which customers are graded: one that begins later does not count yet. */
  const inForce = (tenantId: string, at: number): IntentRule =>
    of(tenantId).find(({ effectiveFrom }) => !(Date.parse(effectiveFrom ?? '') > at)) ??
    current(tenantId);

  return { check, current, inForce, of, publish };

  function check(rule: IntentRule): void {
    const { aThreshold, bThreshold, conditions, effectiveFrom, effectiveUntil, sThreshold } = rule;
    const faults: Record<string, string> = {};
    if (!(sThreshold > aThreshold && aThreshold > bThreshold)) {
      faults.sThreshold = '各级分数须由高到低依次降低。';
    }
    if (conditions.length === 0 || conditions.length > 8) faults.conditions = '请设置1至8个条件。';
    if (conditions.reduce((sum, { weight }) => sum + weight, 0) > 100) {
      faults.conditions = '条件权重合计不能超过100。';
    }
    if (new Set(conditions.map(({ field }) => field)).size < conditions.length) {
      faults.conditions = '每个字段只能设置一个条件。';
    }
    if (conditions.some(({ expected, operator }) => operator !== 'PRESENT' && !expected.trim())) {
      faults.conditions = '请填写条件的对照内容。';
    }
    if (rule.sourceKinds?.length === 0) faults.sourceKinds = '请选择适用沟通来源。';
    if (effectiveFrom && effectiveUntil && effectiveFrom >= effectiveUntil) {
      faults.effectiveUntil = '生效终点须晚于起点。';
    }
    if (Object.keys(faults).length > 0) throw invalid(faults);
  }

  function publish(tenantId: string, rule: IntentRule, expectedVersion: unknown): IntentRule {
    const before = current(tenantId);
    expectVersion(before.version, expectedVersion);
    check(rule);
    const published = { ...rule, version: Number(before.version) + 1 };
    rules.set(tenantId, [published, ...of(tenantId)]);
    return published;
  }
}
