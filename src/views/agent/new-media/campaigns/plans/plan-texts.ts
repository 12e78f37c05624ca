import type { DistributionPlan, ViralBoostProposal } from '@/api/agent/new-media/distribution';
import { formatMoney } from '@/shared/money';
import { named } from '@/shared/named';

import { lacksBudget } from './plan-rules';

/** What it costs, in phrases between which it may break */
export function planMoney(plan: DistributionPlan): string[] {
  const { externalPostUrl, publishMode, spentAmount, totalBudget } = plan;
  // What somebody decides about stands beside the decision.
  if (lacksBudget(plan))
    return [`总预算 ${formatMoney(totalBudget)}，`, `日上限 ${formatMoney(plan.dailyBudgetCap)}`];
  if (publishMode === 'ASSISTED_PACKAGE' && !externalPostUrl) return ['待一键同步或手机扫码发表'];
  return Number(totalBudget) > 0
    ? [`支出 ${formatMoney(spentAmount)}`, ` / ${formatMoney(totalBudget)}`]
    : ['0元免费内容引流'];
}

export const planVisits = ({ clicksCount, validVisitsCount }: DistributionPlan): number =>
  validVisitsCount || clicksCount;

export const planLeads = ({ leadsCount, validLeadsCount }: DistributionPlan): number =>
  validLeadsCount ?? leadsCount;

/** Where its visitors come from, as the query names it that tells them from others */
export const planSource = ({ attributionUtmQuery }: DistributionPlan): string =>
  new URLSearchParams(attributionUtmQuery).get('utm_source') || '归因参数';

export const boostText = (proposal: ViralBoostProposal): string =>
  `《${named(proposal.assetTitle)}》互动率 ${proposal.engagementRatePct}%，建议追投预算 ${formatMoney(proposal.recommendedTotalBudget)}（日上限 ${formatMoney(proposal.recommendedDailyCap)}）`;
