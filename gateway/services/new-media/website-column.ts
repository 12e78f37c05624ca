import type { ContentAsset } from '../../../src/api/agent/new-media/content';
import { conflict } from '../../core/error';
import type { Gateway } from '../../core/types';
import { mediaApprovers, mediaRoot } from './media-access';
import { entryOf, mediaBook } from './media-book';
import type { MediaDesk, StoredPlan } from './media-book';

const packages = `${mediaRoot}/content-assets`;
const campaignCode = 'mkt_portal_column';

/** The column of the product's own website, which only its tenant publishes to */
export function registerWebsiteColumn(gateway: Gateway): void {
  const book = gateway.part(mediaBook);

  gateway.post<never, ContentAsset>(
    `${packages}/:id/portal-publish`,
    ({ params, tenantId }) => {
      const desk = book.deskOf(tenantId);
      const asset = entryOf(desk.assets, params.id);
      if (!desk.flagship) throw conflict('当前企业没有官方网站专栏。');
      if (!['APPROVED', 'PUBLISHED'].includes(asset.approvalState) || !asset.adLawPassed) {
        throw conflict('只有通过人工审核与合规检查的成品包才能上架官网。');
      }
      const portalSlug = asset.portalSlug ?? `article-${asset.id.slice(0, 8)}`;
      const portalPublicUrl = `https://www.chenghai.example/zh/articles/${portalSlug}/`;
      Object.assign(asset, { portalPublicUrl, portalPublished: true, portalSlug });
      Object.assign(columnPlan(desk, asset), {
        contentVersionNo: asset.versionNo,
        externalPostUrl: portalPublicUrl,
        releaseStage: 'PUBLIC_VISIBLE',
      } satisfies Partial<StoredPlan>);
      return asset;
    },
    mediaApprovers,
  );

  gateway.post<never, ContentAsset>(
    `${packages}/:id/portal-unpublish`,
    ({ params, tenantId }) => {
      const desk = book.deskOf(tenantId);
      const asset = entryOf(desk.assets, params.id);
      if (asset.portalPublished) {
        Object.assign(columnPlan(desk, asset), {
          externalPostUrl: null,
          releaseStage: 'SUBMITTED',
        } satisfies Partial<StoredPlan>);
      }
      return Object.assign(asset, { portalPublicUrl: null, portalPublished: false });
    },
    mediaApprovers,
  );
}

/** Counts the visits that come by the column, one for each package. */
function columnPlan(desk: MediaDesk, asset: ContentAsset): StoredPlan {
  const known = desk.plans.find(
    (plan) => plan.assetId === asset.id && plan.campaignCode === campaignCode,
  );
  if (known) return known;
  const id = crypto.randomUUID();
  const plan: StoredPlan = {
    accountId: '',
    assetId: asset.id,
    attributionUtmQuery: new URLSearchParams({
      utm_source: 'official_website',
      utm_medium: 'organic',
      utm_campaign: campaignCode,
      utm_content: `v${asset.versionNo}_${id.slice(0, 8)}`,
    }).toString(),
    campaignCode,
    circuitBreakerTriggered: false,
    clicksCount: 0,
    contentVersionNo: asset.versionNo,
    dailyBudgetCap: '0.00',
    engineType: asset.engineType,
    id,
    landingCaptureUrl: asset.landingPagePath,
    manualReviewMinutes: 0,
    publishMode: 'OAUTH_API',
    receipts: [],
    releaseStage: 'PUBLIC_VISIBLE',
    spending: [],
    status: 'ACTIVE',
    targetCpl: '0.00',
    totalBudget: '0.00',
  };
  desk.plans.unshift(plan);
  return plan;
}
