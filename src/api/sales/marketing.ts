import { encodePathSegment } from '../path-segment';
import { requestClient } from '../request';

export type CampaignChannel = 'DOUYIN' | 'OFFLINE' | 'OTHER' | 'WEB' | 'WECHAT' | 'WECOM';

/** A campaign sign-up that a lead came from. */
export interface LeadMarketingSourceRecord {
  campaignId: string;
  campaignName: string;
  channel: CampaignChannel;
  leadId: string;
  submissionId: string;
  utmMedium: string;
  utmSource: string;
}

export function listLeadMarketingSourcesApi(leadId: string): Promise<LeadMarketingSourceRecord[]> {
  return requestClient.get(`/v1/leads/${encodePathSegment(leadId)}/marketing-source-records`);
}
