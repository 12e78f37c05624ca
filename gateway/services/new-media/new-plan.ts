import type { ContentAsset } from '../../../src/api/agent/new-media/content';
import { isPublishable } from '../../../src/api/agent/new-media/content-rules';
import { conflict, notFound } from '../../core/error';
import { optionOf } from './dict-options';
import type { MediaDesk, StoredPlan } from './media-book';

type Beginning = Partial<StoredPlan> & Pick<StoredPlan, 'accountId' | 'campaignCode'>;

const contentOf = ({ versionNo }: ContentAsset, planId: string) =>
  `v${versionNo}_${planId.slice(0, 8)}`;

/** A plan before anything came of it, with an attribution query of its own */
export function newPlan(asset: ContentAsset, source: string, fields: Beginning): StoredPlan {
  const id = crypto.randomUUID();
  const paid = fields.totalBudget !== undefined;
  return {
    assetId: asset.id,
    attributionUtmQuery: new URLSearchParams({
      utm_source: source.toLowerCase(),
      utm_medium: paid ? 'paid' : 'organic',
      utm_campaign: fields.campaignCode,
      utm_content: contentOf(asset, id),
    }).toString(),
    circuitBreakerTriggered: false,
    clicksCount: 0,
    contentVersionNo: asset.versionNo,
    dailyBudgetCap: '0.00',
    engineType: asset.engineType,
    id,
    landingCaptureUrl: asset.landingPagePath,
    publishMode: 'ASSISTED_PACKAGE',
    receipts: [],
    releaseStage: 'PENDING_PUBLISH',
    spending: [],
    status: 'ACTIVE',
    targetCpl: '0.00',
    totalBudget: '0.00',
    ...fields,
  };
}

/** Plans that visitors of the website's column come by belong to no campaign of the package. */
export const columnCampaign = 'mkt_portal_column';

export const campaignPlans = ({ plans }: MediaDesk, { id }: ContentAsset): StoredPlan[] =>
  plans.filter(({ assetId, campaignCode }) => assetId === id && campaignCode !== columnCampaign);

/** Not published yet, or not taken by its platform */
export const isUnpublished = ({ releaseStage }: StoredPlan): boolean =>
  releaseStage === 'PENDING_PUBLISH' || releaseStage === 'PAUSED_EXCEPTION';

/** What has not gone out yet goes out as it was approved last, and is counted so. */
export function takeVersion(desk: MediaDesk, asset: ContentAsset): void {
  for (const plan of campaignPlans(desk, asset).filter(isUnpublished)) {
    plan.contentVersionNo = asset.versionNo;
    const query = new URLSearchParams(plan.attributionUtmQuery);
    query.set('utm_content', contentOf(asset, plan.id));
    plan.attributionUtmQuery = query.toString();
  }
}

/** All plans of a package share it. */
export const campaignCodeOf = (desk: MediaDesk, asset: ContentAsset): string =>
  campaignPlans(desk, asset)[0]?.campaignCode ?? `mkt_${asset.id.slice(0, 6)}`;

/** The marketing campaign that they report to, if any does */
export const linkedCampaignOf = (desk: MediaDesk, asset: ContentAsset): null | string =>
  campaignPlans(desk, asset).find((plan) => plan.linkedCampaignId)?.linkedCampaignId ?? null;

export const isPaid = (desk: MediaDesk, engineType: string): boolean =>
  engineType === 'PAID_AD' ||
  optionOf(desk, 'CONTENT_ENGINE_TYPE', engineType)?.baseBehavior === 'PAID_AD';

export function expectApproved(asset: ContentAsset): void {
  if (!isPublishable(asset)) {
    throw conflict(`《${asset.title}》尚未通过人工审核与合规检查，暂不能发布。`);
  }
}

/** Nothing goes out on an account that was put out of use since it was planned. */
export function expectUsable(
  { accounts }: MediaDesk,
  { accountId }: Pick<StoredPlan, 'accountId'>,
): void {
  const account = accounts.find(({ id }) => id === accountId);
  if (account?.lifecycleStatus !== 'SUSPENDED') return;
  throw conflict(`账号【${account.accountName}】已暂停使用，请先在账号台账中恢复。`);
}

/** The package of a plan that may go out now, else the reason why not */
export function publishableAsset(desk: MediaDesk, plan: StoredPlan): ContentAsset {
  expectUsable(desk, plan);
  if (plan.status === 'PENDING_BUDGET_APPROVAL') throw conflict('推广预算尚未批准，暂不能发布。');
  if (plan.status === 'BUDGET_RETURNED') throw conflict('推广预算已被退回，请重新建立发布计划。');
  const asset = desk.assets.find(({ id }) => id === plan.assetId);
  if (!asset) throw notFound();
  expectApproved(asset);
  if (asset.assetFormat === 'SHORT_VIDEO' && !desk.videos.has(asset.id)) {
    throw conflict(`短视频《${asset.title}》还没有入库的成片，请先渲染或上传成片。`);
  }
  return asset;
}
