import type { PlanBatchCreate } from '../../../src/api/agent/new-media/plans';
import { invalid } from '../../core/error';
import type { Gateway, GatewayUser } from '../../core/types';
import { campaignBook } from '../campaigns/campaign-book';
import type { SignUpContent } from '../campaigns/campaign-book';
import { noteVisitor } from '../campaigns/sign-ups';
import { configurationBook } from '../configuration/configuration-book';
import { entryOf } from './media-book';
import type { MediaDesk, StoredMediaLead, StoredPlan } from './media-book';
import { linkedCampaignOf } from './new-plan';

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
  const earlier = linkedCampaignOf(desk, asset);
  if (earlier) return earlier;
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

/** Who a visitor is to the company */
export interface KnownVisitor {
  id: string;
  /** Whoever has the record, unless it was just made */
  keeper?: null | string;
  kind: 'customer' | 'lead';
  name: string;
  routingStatus: string;
}

/** Those who ask below a work sign up for the campaign that its plan reports to. */
export function reportVisitor(
  gateway: Gateway,
  { attributionUtmQuery, linkedCampaignId }: StoredPlan,
  { contact, lead }: Pick<SignUpContent, 'contact'> & { lead: StoredMediaLead },
  { id, kind, routingStatus }: KnownVisitor,
): void {
  if (!linkedCampaignId) return;
  const attribution = new URLSearchParams(attributionUtmQuery);
  const visitor = {
    company: lead.companyName,
    contact,
    fullName: lead.commenterDisplayName,
    remark: lead.intentSummary,
    submissionKey: lead.id,
    utmMedium: attribution.get('utm_medium'),
    utmSource: attribution.get('utm_source'),
  };
  const action = routingStatus === 'ROUTED_NEW_LEAD' ? 'CREATE' : 'LINK_LEAD';
  noteVisitor(
    gateway,
    linkedCampaignId,
    visitor,
    kind === 'lead' ? { action, leadId: id } : { action: 'LINK_CUSTOMER', customerId: id },
  );
}
