import type { DistributionPlan } from '@/api/agent/new-media/distribution';

import { lacksBudget } from './plan-rules';

/** What it costs, in phrases between which it may break */
export function planMoney(plan: DistributionPlan): string[] {
  const { externalPostUrl, publishMode, spentAmount, totalBudget } = plan;
  // What somebody decides about stands beside the decision.
  if (lacksBudget(plan)) return [`总预算 ¥${totalBudget}，`, `日上限 ¥${plan.dailyBudgetCap}`];
  if (publishMode === 'ASSISTED_PACKAGE' && !externalPostUrl) return ['待一键同步或手机扫码发表'];
  return [Number(totalBudget) > 0 ? `支出 ¥${spentAmount} / ¥${totalBudget}` : '0元免费内容引流'];
}

/** The query that tells its visitors from others; it breaks where a parameter ends. */
export const planParameters = ({ attributionUtmQuery }: DistributionPlan) =>
  attributionUtmQuery.split(/(?<=&)/);
