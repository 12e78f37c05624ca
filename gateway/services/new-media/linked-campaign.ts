import type { PlanBatchCreate } from '../../../src/api/agent/new-media/plans';
import { invalid } from '../../core/error';
import type { Gateway, GatewayUser } from '../../core/types';
import { campaignBook } from '../campaigns/campaign-book';
import { configurationBook } from '../configuration/configuration-book';
import { entryOf } from './media-book';
import type { MediaDesk } from './media-book';
import { campaignPlans } from './new-plan';

const days = 24 * 60 * 60 * 1000;

/**
 * The marketing campaign that plans report to: the chosen one, else the one of the package's
 * earlier plans, else a new draft, where one is wanted.
 */
export function campaignFor(
  gateway: Gateway,
  desk: MediaDesk,
  user: GatewayUser,
  { assetId, autoCreateDraftCampaign, linkedCampaignId }: PlanBatchCreate,
): null | string {
  const book = gateway.part(campaignBook);
  if (linkedCampaignId) {
    const known = book.ofTenant(desk.tenantId).map(({ campaign }) => campaign.id);
    if (known.includes(linkedCampaignId)) return linkedCampaignId;
    throw invalid({ linkedCampaignId: '请重新选择。' }, '所选市场活动不存在，请重新选择。');
  }
  if (!autoCreateDraftCampaign) return null;
  const asset = entryOf(desk.assets, assetId);
  const earlier = campaignPlans(desk, asset).find((plan) => plan.linkedCampaignId);
  if (earlier?.linkedCampaignId) return earlier.linkedCampaignId;
  const number = gateway.part(configurationBook).issueNumber(desk.tenantId, 'CAMPAIGN');
  const draft = book.create(user, {
    address: '',
    budget: 0,
    channel: 'OTHER',
    code: number ?? `MKT-CMP-${crypto.randomUUID().slice(0, 6).toUpperCase()}`,
    currency: 'CNY',
    endAt: new Date(gateway.clock.now() + 60 * days).toISOString(),
    name: `新媒体获客：${asset.title}`,
    ownerUserId: user.id,
    singleSubmission: true,
    startAt: gateway.clock.iso(),
    summary: asset.problemStatement,
    type: 'CONTENT',
  });
  return draft.campaign.id;
}
