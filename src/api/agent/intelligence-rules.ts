/*
 * Checks forms before they are sent and gives a message for each faulty field, so an empty object
 * means that nothing stands in the way. Both functions gather all faults instead of stopping at
 * the first. They keep no state, and the time is passed in where it matters.
 */
import type { SalesKnowledgeDraft } from './intelligence';
import { intentProfileFieldLabel } from './intelligence-terms';
import type { IntentRule } from './intelligence-terms';

export const MOST_CONDITIONS = 8;
const MOST_DAYS = 180;
const day = 24 * 60 * 60 * 1000;

/** What keeps an intent rule from being tried and published, by its field; `conditions.0` is the first one */
export function intentRuleFaults(rule: IntentRule): Record<string, string> {
  const { aThreshold, bThreshold, conditions, sourceKinds, sThreshold } = rule;
  const { effectiveFrom, effectiveUntil } = rule;
  const faults: Record<string, string> = {};
  if (sourceKinds?.length === 0) faults.sourceKinds = '请选择适用沟通来源。';
  // The texts are compared as they are, which follows time only while both have the same ISO form
  // and zone. Equal ends are a fault too.
  if (effectiveFrom && effectiveUntil && effectiveFrom >= effectiveUntil) {
    faults.effectiveUntil = '生效终点须晚于起点。';
  }
  if (aThreshold >= sThreshold) faults.aThreshold = '须低于S级分数。';
  if (bThreshold >= aThreshold) faults.bThreshold = '须低于A级分数。';
  conditions.forEach(({ expected, field, operator }, nth) => {
    if (operator === 'PRESENT' || expected.trim()) return;
    faults[`conditions.${nth}`] = `请填写“${intentProfileFieldLabel(field)}”的对照内容。`;
  });
  if (conditions.reduce((sum, { weight }) => sum + weight, 0) > 100) {
    faults.conditions = '条件权重合计不能超过100。';
  }
  // Comes after the weights and shares their key, so nine conditions of 20 report their number,
  // not the sum of 180.
  if (conditions.length === 0 || conditions.length > MOST_CONDITIONS) {
    faults.conditions = `请设置1至${MOST_CONDITIONS}个条件。`;
  }
  return faults;
}

/** What keeps a draft of sales knowledge from being saved, by its field */
export function knowledgeFaults(
  draft: Pick<SalesKnowledgeDraft, 'content' | 'deidentified' | 'expiresAt' | 'title'>,
  now: number,
): Record<string, string> {
  const faults: Record<string, string> = {};
  if (!draft.title.trim()) faults.title = '请填写标题。';
  if (!draft.content.trim()) faults.content = '请填写正文。';
  // Days with their fraction: 180.5 still passes and 181.5 does not. An unreadable date gives NaN,
  // which would slip through both comparisons below.
  const lasts = (Date.parse(draft.expiresAt) - now) / day;
  if (Number.isNaN(lasts)) faults.expiresAt = '请选择有效期。';
  else if (lasts <= 0) faults.expiresAt = '有效期不能早于今天。';
  // The last day counts as a whole.
  else if (lasts > MOST_DAYS + 1) faults.expiresAt = `有效期最长${MOST_DAYS}天。`;
  if (!draft.deidentified) {
    faults.deidentified = '请确认已移除个人联系方式和无权共享的客户信息。';
  }
  return faults;
}
