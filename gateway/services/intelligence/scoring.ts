/*
 * Turns confirmed values and one rule into coverage, points per condition and a grade. Values from
 * sources that the rule does not list are dropped first and count for neither coverage nor points.
 * Score and conditions are returned even when the grade is withheld as UNKNOWN.
 */
import { INTENT_PROFILE_FIELDS } from '../../../src/api/agent/intelligence-terms';
import type {
  IntentRule,
  IntentRuleCondition,
  IntentScore,
} from '../../../src/api/agent/intelligence-terms';
import type { CommunicationSourceKind } from '../../../src/api/channels/communication-rules';

export interface ConfirmedValue {
  field: string;
  source: CommunicationSourceKind;
  value: string;
}

/** The one way from what people confirmed to a grade: of profiles, their history and previews. */
export function scoreOf(
  rule: IntentRule,
  confirmed: readonly ConfirmedValue[],
  at: number,
): IntentScore {
  const { effectiveFrom, effectiveUntil, sourceKinds } = rule;
  const counted = confirmed.filter(({ source }) => !sourceKinds || sourceKinds.includes(source));
  // This counts entries, not distinct fields, so callers should pass one value per field.
  const coverage = Math.round((100 * counted.length) / INTENT_PROFILE_FIELDS.length);
  const conditions = rule.conditions.map((condition) => {
    const value = counted.find(({ field }) => field === condition.field)?.value;
    const met = value !== undefined && fits(condition, value);
    return {
      explanation: met ? `已确认“${value}”` : '没有可计分的确认资料',
      field: condition.field,
      points: met ? condition.weight : 0,
    };
  });
  const score = conditions.reduce((sum, { points }) => sum + points, 0);
  // The start is inclusive and the end exclusive, so a rule ending at the moment the next begins
  // does not overlap with it.
  const inForce =
    !(effectiveFrom && Date.parse(effectiveFrom) > at) &&
    !(effectiveUntil && Date.parse(effectiveUntil) <= at);
  if (!inForce) {
    return { conditions, coverage, explanation: '评分规则不在生效期内。', grade: 'UNKNOWN', score };
  }
  if (coverage < rule.minimumCoverage) {
    const explanation = `已确认资料低于${rule.minimumCoverage}%，暂不分级。`;
    return { conditions, coverage, explanation, grade: 'UNKNOWN', score };
  }
  const explanation = '按已确认且来源未变化的资料评分。';
  return { conditions, coverage, explanation, grade: gradeOf(rule, score), score };
}

function fits({ expected, operator }: IntentRuleCondition, value: string): boolean {
  // PRESENT ignores the expected text; an operator other than these two is a substring test.
  if (operator === 'EQUALS') return value === expected;
  return operator === 'PRESENT' || value.includes(expected);
}

/**
 * Thresholds are inclusive and tried from the highest. With 75, 50 and 25, need and budget give 30
 * + 25 = 55, an A; decision adds 20 and makes exactly 75, an S.
 */
function gradeOf({ aThreshold, bThreshold, sThreshold }: IntentRule, score: number): string {
  if (score >= sThreshold) return 'S';
  if (score >= aThreshold) return 'A';
  return score >= bThreshold ? 'B' : 'C';
}
