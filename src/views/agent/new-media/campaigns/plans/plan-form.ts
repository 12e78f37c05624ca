import type { ContentAsset } from '@/api/agent/new-media/content';
import { filledTexts } from '@/api/agent/new-media/media-request';
import type { PlanBatchCreate } from '@/api/agent/new-media/plans';
import type { NewMediaWorkspace } from '@/api/agent/new-media/workspace';

import { isPaidAdEngine } from '../../rules/dict-options';
import { isOfColumn, schedulablePackages, usableAccounts } from './plan-rules';

/** Amounts in yuan, which count only for paid content */
export const emptyPlan = () => ({
  accountIds: [] as readonly string[],
  assetId: '',
  autoCreateDraftCampaign: true,
  dailyBudgetCap: 300,
  landingPagePath: '/start?intent=book_10min_demo',
  linkedCampaignId: '',
  primaryActionType: 'BOOK_10MIN_DEMO',
  totalBudget: 1500,
});

export type PlanForm = ReturnType<typeof emptyPlan>;

const TARGET_CPL = 80;

/** For the package that somebody came from, or the only one there is */
export function proposedPlan(
  workspace: NewMediaWorkspace | undefined,
  wanted?: ContentAsset,
): PlanForm {
  const asset = wanted ?? only(schedulablePackages(workspace))[0];
  return { ...emptyPlan(), ...(asset && broughtBy(workspace, asset)) };
}

/**
 * What a package brings along: its next step, the campaign of its earlier plans and the accounts
 * on its platforms. Where each of them costs money, a person chooses.
 */
export function broughtBy(workspace: NewMediaWorkspace | undefined, asset: ContentAsset) {
  const accounts = usableAccounts(workspace);
  const fitting = accounts.filter(({ platformCode }) =>
    asset.targetPlatforms.includes(platformCode),
  );
  const proposed = isPaidAdEngine(workspace, asset.engineType) ? only(fitting) : fitting;
  const chosen = proposed.length > 0 ? proposed : only(accounts);
  const usual = emptyPlan();
  return {
    accountIds: chosen.map(({ id }) => id),
    assetId: asset.id,
    landingPagePath: asset.landingPagePath || usual.landingPagePath,
    primaryActionType: asset.primaryActionType || usual.primaryActionType,
    ...campaignOf(workspace, asset.id),
  };
}

const only = <T>(choices: readonly T[]) => (choices.length === 1 ? choices : []);

/** The campaign that earlier plans of the package report to; without one a draft is made. */
function campaignOf(workspace: NewMediaWorkspace | undefined, assetId: string) {
  const linked = workspace?.distributionPlans.find(
    (plan) => plan.assetId === assetId && Boolean(plan.linkedCampaignId) && !isOfColumn(plan),
  );
  const linkedCampaignId = linked?.linkedCampaignId || '';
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
    dailyBudgetCap: paid ? form.dailyBudgetCap : 0,
    primaryActionType,
    targetCpl: paid ? TARGET_CPL : 0,
    totalBudget: paid ? form.totalBudget : 0,
    ...filledTexts({ landingPagePath, linkedCampaignId }),
  };
}
