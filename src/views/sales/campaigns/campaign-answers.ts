/*
 * Wraps the marketing reads and compares each answer with what was asked for and with the
 * session's tenant before handing it on. A single item that does not fit makes the whole call
 * reject, so callers never get a partly filtered page.
 */
import {
  getMarketingRecordApi,
  getSubmissionRecordApi,
  listCampaignSubmissionsApi,
  listMarketingRecordsApi,
} from '@/api/sales/marketing';
import type { CampaignSubmissionRecord } from '@/api/sales/marketing';
import { getSessionTenant } from '@/framework/session/palisk-session';

/** These reads never show a campaign or sign-up other than the one asked for, nor another tenant's. */
function expectOwn(fits: boolean) {
  if (!fits) throw new Error('The answer belongs elsewhere');
}

export async function readCampaigns(...asked: Parameters<typeof listMarketingRecordsApi>) {
  const page = await listMarketingRecordsApi(...asked);
  // Taken after the await: the answer has to fit the tenant of the session at its arrival.
  const tenantId = getSessionTenant();
  expectOwn(page.items.every(({ campaign }) => campaign.tenantId === tenantId));
  return page;
}

export async function readCampaign(...asked: Parameters<typeof getMarketingRecordApi>) {
  const record = await getMarketingRecordApi(...asked);
  const { id, tenantId } = record.campaign;
  expectOwn(id === asked[0] && tenantId === getSessionTenant());
  return record;
}

export async function readSignUps(...asked: Parameters<typeof listCampaignSubmissionsApi>) {
  const page = await listCampaignSubmissionsApi(...asked);
  // An empty page passes, as `every` is true without items.
  expectOwn(page.items.every((record) => isOfCampaign(record, asked[0])));
  return page;
}

export async function readSignUp(id: string, campaignId: string) {
  const record = await getSubmissionRecordApi(id);
  // The right id is not enough: a sign-up that belongs to another campaign is refused too.
  expectOwn(record.submission.id === id && isOfCampaign(record, campaignId));
  return record;
}

function isOfCampaign({ submission }: CampaignSubmissionRecord, campaignId: string): boolean {
  return submission.campaignId === campaignId && submission.tenantId === getSessionTenant();
}
