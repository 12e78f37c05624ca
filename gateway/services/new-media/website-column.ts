/*
 * Puts a content package on the product's own website column and takes it down again. Publishing
 * requires a flagship desk and a publishable package, then writes the public address to the
 * package and to a plan that stands for the column. Unpublishing withdraws both but keeps the slug
 * and the plan. The two records have to change together, since each holds the address.
 */
import type { ContentAsset } from '../../../src/api/agent/new-media/content';
import { isPublishable } from '../../../src/api/agent/new-media/content-rules';
import { conflict } from '../../core/error';
import type { Gateway } from '../../core/types';
import { mediaApprovers, mediaRoot } from './media-access';
import { entryOf, mediaBook } from './media-book';
import type { MediaDesk, StoredPlan } from './media-book';
import { columnCampaign, newPlan } from './new-plan';
import { productSite } from './publish-package';

const packages = `${mediaRoot}/content-assets`;

/** The column of the product's own website, which only its tenant publishes to */
export function registerWebsiteColumn(gateway: Gateway): void {
  const book = gateway.part(mediaBook);

  gateway.post<never, ContentAsset>(
    `${packages}/:id/portal-publish`,
    ({ params, tenantId }) => {
      const desk = book.deskOf(tenantId);
      const asset = entryOf(desk.assets, params.id);
      // Both refusals come before the first write, so a rejected package gets neither a slug nor a
      // plan.
      if (!desk.flagship) throw conflict('当前企业没有官方网站专栏。');
      if (!isPublishable(asset)) {
        throw conflict('只有通过人工审核与合规检查的成品包才能上架官网。');
      }
      // A slug once given is reused, so a package published again returns to its old address. A
      // new one takes the first 8 characters of the id: '3f2a9c1e-77b0' gives 'article-3f2a9c1e'.
      const portalSlug = asset.portalSlug ?? `article-${asset.id.slice(0, 8)}`;
      const portalPublicUrl = `${productSite}/zh/articles/${portalSlug}/`;
      Object.assign(asset, { portalPublicUrl, portalPublished: true, portalSlug });
      // Noting the version ties the plan to the content that went up. Publishing again after an
      // edit moves it to the newer version.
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
      // The lookup below creates a plan if there is none. Without this condition, taking down a
      // package that was never up would leave an empty plan behind.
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
  // Both parts are needed: the package may have plans for other platforms, and other packages have
  // plans with the same campaign code.
  const known = desk.plans.find(
    (plan) => plan.assetId === asset.id && plan.campaignCode === columnCampaign,
  );
  if (known) return known;
  // There is no account behind the website, so the account id stays empty. The plan goes to the
  // front of the desk's list before it is returned, and callers then change that stored object.
  const plan = newPlan(asset, 'official_website', {
    accountId: '',
    campaignCode: columnCampaign,
    publishMode: 'OAUTH_API',
  });
  desk.plans.unshift(plan);
  return plan;
}
