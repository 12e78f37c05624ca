/*
 * Defines the opportunity summary and turns an unknown answer into it, or throws. Counts and
 * amounts each pass through one checker, and every fault ends in the same error, so callers need
 * to handle only one. Amounts stay decimal text throughout, as a number would lose digits. The bar
 * length is worked out separately, from counts alone.
 */
import type { OpportunityStage } from '@/api/sales/opportunity-records';

/**
 * Also the order in which an answer must list its stages; changing it changes what is accepted.
 */
export const SUMMARY_STAGES = Object.freeze([
  'PROSPECTING',
  'QUALIFICATION',
  'PROPOSAL',
  'NEGOTIATION',
] as const satisfies readonly OpportunityStage[]);

export interface SummaryStage {
  /** Decimal text, in yuan */
  amount: string;
  count: number;
  stage: (typeof SUMMARY_STAGES)[number];
}

export interface OpportunitySummary {
  monthLost: number;
  monthWon: number;
  pipelineAmount: string;
  pipelineCount: number;
  stages: SummaryStage[];
  wonCount: number;
}

export class OpportunitySummaryMismatch extends Error {
  override name = 'OpportunitySummaryMismatch';

  constructor() {
    super('商机汇总与约定不符');
  }
}

/** The summary as it may be shown; a partly valid one never is. */
export function validateOpportunitySummary(answer: unknown): OpportunitySummary {
  if (typeof answer !== 'object' || answer === null) throw new OpportunitySummaryMismatch();
  const summary = answer as Record<string, unknown>;
  // Anything but an array becomes an empty list and fails the length check.
  const stages: unknown[] = Array.isArray(summary.stages) ? summary.stages : [];
  // The map below walks over the known stages only, so a surplus one would go unnoticed without
  // this check.
  if (stages.length !== SUMMARY_STAGES.length) throw new OpportunitySummaryMismatch();
  return {
    monthLost: count(summary.monthLost),
    monthWon: count(summary.monthWon),
    pipelineAmount: amount(summary.pipelineAmount),
    pipelineCount: count(summary.pipelineCount),
    stages: SUMMARY_STAGES.map((stage, index) => {
      // A null entry becomes an empty object, so it fails as a mismatch and not as a TypeError on
      // reading stage.
      const entry = (stages[index] ?? {}) as Record<string, unknown>;
      if (entry.stage !== stage) throw new OpportunitySummaryMismatch();
      return { amount: amount(entry.amount), count: count(entry.count), stage };
    }),
    wonCount: count(summary.wonCount),
  };
}

/** Length of a stage's bar; the stage with the most opportunities has a full one. */
export function stageBarPercent(
  own: number,
  stages: readonly Pick<SummaryStage, 'count'>[],
): number {
  // The leading 0 covers an empty list, for which Math.max would give -Infinity. Counts 5 and 10
  // give 50 and 100; when all are 0 the division is skipped.
  const most = Math.max(0, ...stages.map((stage) => stage.count));
  return most === 0 || own <= 0 ? 0 : Math.round((own / most) * 100);
}

function count(value: unknown): number {
  // Nothing is converted before the test, so the text '2' is refused, as are -1 and 1.5.
  if (!Number.isSafeInteger(value) || Number(value) < 0) throw new OpportunitySummaryMismatch();
  return Number(value);
}

function amount(value: unknown): string {
  // Accepts a minus sign, up to 20 digits and at most two decimals: '-0.50' passes, '1.005' does
  // not.
  if (typeof value === 'string' && /^-?\d{1,20}(?:\.\d{1,2})?$/.test(value)) return value;
  throw new OpportunitySummaryMismatch();
}
