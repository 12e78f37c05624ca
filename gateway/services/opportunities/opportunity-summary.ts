/*
 * Works out the figures shown above the opportunity list from records that the caller has already
 * filtered. Open ones are counted and added up together and stage by stage, while won and lost
 * ones are counted by the month they closed in.
 */
import type {
  OpportunityStage,
  OpportunitySummaryAnswer,
} from '../../../src/api/sales/opportunity-records';
import { shanghaiToday } from '../../../src/shared/date-range';
import { moneyText, sumOf } from '../../core/money';
import { isOpen, type StoredOpportunity } from './opportunity-book';

const openStages = ['PROSPECTING', 'QUALIFICATION', 'PROPOSAL', 'NEGOTIATION'] as const;

/** Counts opportunities of every currency, but adds up only yuan. */
export function summarize(
  opportunities: readonly StoredOpportunity[],
  now: number,
): OpportunitySummaryAnswer {
  // Both sides are dates in Shanghai, so the month turns there: one closed at 16:30 UTC on 28
  // February 2025 falls on 1 March and counts for March.
  const month = shanghaiToday(now).slice(0, 7);
  const inStage = (stage: OpportunityStage) =>
    opportunities.filter((opportunity) => opportunity.stage === stage);
  const closedThisMonth = (stage: OpportunityStage) =>
    inStage(stage).filter(
      ({ closedAt }) => closedAt && shanghaiToday(Date.parse(closedAt)).startsWith(month),
    ).length;
  const open = opportunities.filter(isOpen);
  return {
    generatedAt: new Date(now).toISOString(),
    monthLost: closedThisMonth('LOST'),
    monthWon: closedThisMonth('WON'),
    pipelineAmount: yuanOf(open),
    pipelineCount: open.length,
    stages: openStages.map((stage) => {
      const found = inStage(stage);
      return { amount: yuanOf(found), count: found.length, stage };
    }),
    wonCount: inStage('WON').length,
  };
}

function yuanOf(opportunities: readonly StoredOpportunity[]): string {
  const yuan = opportunities.filter(({ currency }) => currency === 'CNY');
  return moneyText(sumOf(yuan.map(({ expectedAmountText }) => expectedAmountText)));
}
