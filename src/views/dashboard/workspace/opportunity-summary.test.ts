/*
 * Pins down three rules for opportunity figures: a summary is valid only as a whole, bars are
 * measured against the fullest stage, and an amount is written only when it is exact. Each faulty
 * summary differs from one valid answer in a single respect, so a failure points to the rule that
 * was broken.
 */
import { expect, it } from 'vitest';

import { opportunityAmountText } from './opportunity-amount';
import {
  OpportunitySummaryMismatch,
  stageBarPercent,
  SUMMARY_STAGES,
  validateOpportunitySummary,
} from './opportunity-summary';

/**
 * Twenty digits before the point are more than a number can hold exactly; equality below shows
 * that the text passes untouched.
 */
const stages = SUMMARY_STAGES.map((stage) => ({
  amount: '12345678901234567890.5',
  count: 1,
  stage,
}));
const answer = {
  generatedAt: '2026-12-18T01:30:00Z',
  monthLost: 1,
  monthWon: 0,
  pipelineAmount: '-0.50',
  pipelineCount: 4,
  stages,
  wonCount: 2,
};
const [first, second, ...rest] = stages;

it('takes a summary only as a whole', () => {
  // The validated summary does not carry generatedAt, so it is taken out before comparing.
  const { generatedAt, ...summary } = answer;
  expect(validateOpportunitySummary(answer)).toEqual(summary);
  const faults: unknown[] = [
    null,
    { ...answer, stages: [...stages, first] },
    { ...answer, stages: [second, first, ...rest] },
    { ...answer, stages: [{ ...first, amount: '1.005' }, second, ...rest] },
    { ...answer, wonCount: '2' },
    { ...answer, monthLost: -1 },
    { ...answer, pipelineAmount: 12 },
  ];
  for (const fault of faults) {
    expect(() => validateOpportunitySummary(fault)).toThrow(OpportunitySummaryMismatch);
  }
});

it('measures the bars by the fullest stage', () => {
  const bars = (...counts: number[]) => {
    const all = counts.map((count) => ({ count }));
    return counts.map((count) => stageBarPercent(count, all));
  };
  // The fullest stage has 10, so 5 gives 50 and 1 gives 10.
  expect(bars(5, 10, 0, 1)).toEqual([50, 100, 0, 10]);
  expect(bars(0, 0, 0, 0)).toEqual([0, 0, 0, 0]);
});

// Text wins over the number, as the second row shows. 90,071,992,547,410 lies just above the
// largest safe integer divided by 100, which is 90,071,992,547,409.91.
it.each([
  [{ expectedAmount: 12000.5 }, 'CNY 12,000.50'],
  [{ expectedAmount: 1, expectedAmountText: '-0.5' }, 'CNY -0.50'],
  [{ expectedAmountText: '99999999999999999999.99' }, 'CNY 99,999,999,999,999,999,999.99'],
  [{ expectedAmountText: '1e5' }, 'CNY 金额待核对'],
  [{ expectedAmount: 90_071_992_547_410 }, 'CNY 金额待核对'],
  [{ expectedAmount: Number.NaN }, 'CNY 金额待核对'],
  [{}, 'CNY 金额待核对'],
])('writes the amount of %j', (amount, text) => {
  expect(opportunityAmountText({ currency: 'CNY', ...amount })).toBe(text);
});
