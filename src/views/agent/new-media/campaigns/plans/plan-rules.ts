import type { MediaAccount } from '@/api/agent/new-media/accounts';
import type { ContentAsset } from '@/api/agent/new-media/content';
import { isPublishable } from '@/api/agent/new-media/content-rules';
import type { DistributionPlan } from '@/api/agent/new-media/distribution';
import type { NewMediaWorkspace } from '@/api/agent/new-media/workspace';

import { isPaidAdEngine } from '../../rules/dict-options';

/** Published by the website's column itself: there is no account that somebody could publish on. */
export const isOfColumn = ({ campaignCode }: DistributionPlan): boolean =>
  campaignCode === 'mkt_portal_column';

/** Packages that may go onto accounts */
export const schedulablePackages = (workspace: NewMediaWorkspace | undefined): ContentAsset[] =>
  (workspace?.contentAssets ?? []).filter(isPublishable);

const isUsable = ({ lifecycleStatus }: MediaAccount) => lifecycleStatus !== 'SUSPENDED';

export const usableAccounts = (workspace: NewMediaWorkspace | undefined): MediaAccount[] =>
  (workspace?.platformAccounts ?? []).filter(isUsable);

/** Nobody has approved what it may cost. */
export const lacksBudget = ({ status }: DistributionPlan) =>
  status === 'PENDING_BUDGET_APPROVAL' || status === 'BUDGET_RETURNED';

const canGoOut = (asset: ContentAsset) =>
  isPublishable(asset) && (asset.assetFormat !== 'SHORT_VIDEO' || asset.hasPersistedVideo);

/** What several can be published of at once: one that is refused would keep back the others. */
export function waitingPlans(workspace: NewMediaWorkspace | undefined): DistributionPlan[] {
  const { contentAssets = [], distributionPlans = [], platformAccounts = [] } = workspace ?? {};
  const held = new Set([
    ...contentAssets.filter((asset) => !canGoOut(asset)).map(({ id }) => id),
    ...platformAccounts.filter((account) => !isUsable(account)).map(({ id }) => id),
  ]);
  return distributionPlans.filter(
    (plan) =>
      !lacksBudget(plan) &&
      plan.status !== 'PAUSED_OVER_BUDGET' &&
      (plan.releaseStage ?? 'PENDING_PUBLISH') === 'PENDING_PUBLISH' &&
      !held.has(plan.assetId) &&
      !held.has(plan.accountId),
  );
}

const accountOf = (workspace: NewMediaWorkspace, { accountId }: DistributionPlan) =>
  workspace.platformAccounts.find(({ id }) => id === accountId);

function publishesItself(plan: DistributionPlan, account: MediaAccount | undefined): boolean {
  const authorised =
    account?.oauthGrant || account?.configuredSecretPurposes.includes('OAUTH_TOKEN');
  return plan.publishMode !== 'ASSISTED_PACKAGE' && Boolean(authorised);
}

const PLAN_ACTIONS = {
  approve: '批准预算',
  return: '退回预算',
  extension: '一键同步发布',
  phone: '手机扫码发布',
  receipt: '回填作品链接',
  publish: '官方API直投',
  authorise: '绑定官方API',
  engagement: '拉取互动',
  ads: '投流与转化',
} as const;

export type PlanAction = keyof typeof PLAN_ACTIONS;

/** What this user may do with a plan now */
export function planActions(workspace: NewMediaWorkspace, plan: DistributionPlan) {
  const { canApprovePublish, canWrite } = workspace.permissions;
  const account = accountOf(workspace, plan);
  const decides = canApprovePublish && plan.status === 'PENDING_BUDGET_APPROVAL';
  const isOnAccount = canWrite && !isOfColumn(plan);
  const publishes = isOnAccount && !lacksBudget(plan);
  const byInterface = publishes && publishesItself(plan, account);
  const offered: Record<PlanAction, boolean> = {
    approve: decides,
    return: decides,
    extension: publishes,
    phone: publishes,
    receipt: canWrite,
    publish: byInterface,
    authorise: canWrite && !byInterface && account?.officialOAuthSupported === true,
    engagement:
      canWrite &&
      ['BILIBILI', 'DOUYIN'].includes(plan.platformCode) &&
      Boolean(plan.externalDraftOrPostId),
    ads: isOnAccount && isPaidAdEngine(workspace, plan.engineType),
  };
  return (Object.keys(PLAN_ACTIONS) as PlanAction[])
    .filter((key) => offered[key])
    .map((key) => ({ key, label: PLAN_ACTIONS[key] }));
}
