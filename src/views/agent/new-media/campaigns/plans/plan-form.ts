import type { ContentAsset } from '@/api/agent/new-media/content';
import { filledTexts } from '@/api/agent/new-media/media-request';
import type { PlanBatchCreate } from '@/api/agent/new-media/plans';
import type { NewMediaWorkspace } from '@/api/agent/new-media/workspace';

import { isPaidAdEngine } from '../../rules/dict-options';
import { schedulablePackages, usableAccounts } from './plan-rules';

/** Amounts in yuan, which count only for paid content */
export const emptyPlan = () => ({
  accountIds: [] as readonly string[],
  assetId: '',
  autoCreateDraftCampaign: true,
  dailyBudgetCap: '300',
  landingPagePath: '/start?intent=book_10min_demo',
  linkedCampaignId: '',
  primaryActionType: 'BOOK_10MIN_DEMO',
  totalBudget: '1500',
});

export type PlanForm = ReturnType<typeof emptyPlan>;

/** What the last plans were made with is proposed again. */
export type KeptChoices = Pick<PlanForm, 'accountIds' | 'dailyBudgetCap' | 'totalBudget'>;

const TARGET_CPL = 80;

export function proposedPlan(
  workspace: NewMediaWorkspace | undefined,
  wanted?: ContentAsset,
  kept?: KeptChoices,
): PlanForm {
  const asset = wanted ?? schedulablePackages(workspace)[0];
  const accounts = usableAccounts(workspace);
  const fitting = accounts.filter(({ platformCode }) =>
    asset?.targetPlatforms?.includes(platformCode),
  );
  // Suspended, merged or deleted since, an account takes nothing any more.
  const before = kept
    ? accounts.filter(({ id }) => kept.accountIds.includes(id))
    : accounts.slice(0, 2);
  const chosen = [fitting, before].find(({ length }) => length > 0) ?? accounts.slice(0, 1);
  const usual = { ...emptyPlan(), ...kept };
  return {
    ...usual,
    accountIds: chosen.map(({ id }) => id),
    assetId: asset?.id ?? '',
    landingPagePath: asset?.landingPagePath || usual.landingPagePath,
    primaryActionType: asset?.primaryActionType || usual.primaryActionType,
    ...campaignOf(workspace, asset?.id),
  };
}

/** The campaign that earlier plans of the package report to; without one a draft is made. */
export function campaignOf(workspace: NewMediaWorkspace | undefined, assetId = '') {
  const linked = workspace?.distributionPlans.find(
    (plan) =>
      plan.assetId === assetId &&
      Boolean(plan.linkedCampaignId) &&
      plan.campaignCode !== 'mkt_portal_column',
  );
  const linkedCampaignId = (assetId && linked?.linkedCampaignId) || '';
  return { autoCreateDraftCampaign: !linkedCampaignId, linkedCampaignId };
}

export const isPaidPackage = (workspace: NewMediaWorkspace | undefined, assetId: string) =>
  isPaidAdEngine(workspace, workspace?.contentAssets.find(({ id }) => id === assetId)?.engineType);

export function planOf(
  workspace: NewMediaWorkspace | undefined,
  form: PlanForm,
): Omit<PlanBatchCreate, 'requestId'> {
  const { accountIds, assetId, landingPagePath, linkedCampaignId, primaryActionType } = form;
  const paid = isPaidPackage(workspace, assetId);
  return {
    accountIds,
    assetId,
    autoCreateDraftCampaign: !linkedCampaignId.trim() && form.autoCreateDraftCampaign,
    dailyBudgetCap: paid ? Number(form.dailyBudgetCap) : 0,
    primaryActionType,
    targetCpl: paid ? TARGET_CPL : 0,
    totalBudget: paid ? Number(form.totalBudget) : 0,
    ...filledTexts({ landingPagePath, linkedCampaignId }),
  };
}
