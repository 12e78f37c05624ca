import type { AdCampaignBinding } from './distribution';

/** It costs money as long as one of its advertisements runs, also once it is out of use. */
export const advertises = (
  bindings: readonly Pick<AdCampaignBinding, 'accountId' | 'remoteStatus'>[] | undefined,
  { id }: { id: string },
): boolean =>
  bindings?.some(({ accountId, remoteStatus }) => accountId === id && remoteStatus === 'ENABLED') ??
  false;

export const STILL_ADVERTISES = '还有广告在投放，请先在发布计划的「投流与转化」中暂停。';

/** What keeps a plan from spending as much in a day */
export const dailyCapFault = (plan: { dailyBudgetCap: number; totalBudget: number }): string =>
  plan.dailyBudgetCap > plan.totalBudget ? '单日消耗上限不能超过计划总预算。' : '';
