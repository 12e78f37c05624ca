import { expect, it } from 'vitest';

import type {
  CampaignAction,
  CampaignMetrics,
  CampaignPayload,
  CampaignRecord,
  CampaignWriteReceipt,
  LeadMarketingSourceRecord,
} from '../../../src/api/sales/marketing';
import type { LeadRecordPage } from '../../../src/api/sales/leads';
import type { GatewayErrorBody } from '../../core/error';
import { grant } from '../../core/pages';
import type { GatewayUser } from '../../core/types';
import { openServices } from '../../testing';
import { humanVerification } from '../acquisition/human-verification';
import { registerCustomers } from '../customers';
import { registerLeads } from '../leads';
import { notificationBook } from '../notifications';
import { registerCampaigns } from '.';
import { campaignBook } from './campaign-book';

const owner: GatewayUser = {
  dataScopes: ['SELF'],
  department: '华东销售部',
  id: '1',
  name: '林若溪',
  pages: grant(['/sales/leads', '/sales/customers', '/sales/marketing']),
  roles: [],
  tenantId: '1',
  username: 'lin',
};
const records = '/crm-api/v1/marketing-records';
const day = 24 * 60 * 60 * 1000;

async function openCampaign() {
  const services = [registerLeads, registerCustomers, registerCampaigns];
  const { as, gateway } = openServices(services, [owner, { ...owner, id: '2', pages: {} }]);
  const call = as(owner);
  const read = async <T>(path: string) => (await call('GET', path)).answer as T;
  const payload: CampaignPayload = {
    ...{ address: '', budget: 300, channel: 'WEB', code: 'HD-9', currency: 'CNY', name: '开放日' },
    endAt: new Date(gateway.clock.now() + day).toISOString(),
    ownerUserId: owner.id,
    singleSubmission: true,
    startAt: gateway.clock.iso(),
    summary: '',
    type: 'OFFLINE_EVENT',
  };
  const created = await call('POST', records, payload);
  const { campaign, publicToken } = created.answer as CampaignWriteReceipt;
  const path = `${records}/${campaign.id}`;

  async function act(action: CampaignAction) {
    const { updatedAt: expectedUpdatedAt } = (await read<CampaignRecord>(path)).campaign;
    return call('POST', `${path}/actions`, { action, expectedUpdatedAt, reason: '按计划' });
  }
  async function visit() {
    const headers = { 'X-Marketing-Token': publicToken };
    const address = 'http://gateway/crm-acquisition/marketing';
    const answer = await gateway.fetch(new Request(address, { headers }));
    const { reason } = (await answer.json()) as { reason?: string };
    return { reason, status: answer.status };
  }
  async function signUp(content: object) {
    const verification = gateway.part(humanVerification);
    verification.upcoming.unshift({ key: false, puzzle: true });
    const { token } = verification.challenge();
    const pointJson = JSON.stringify(verification.solution());
    const pass = verification.check({ captchaType: 'blockPuzzle', pointJson, token }, publicToken);
    const request = new Request('http://gateway/crm-acquisition/marketing/submissions', {
      body: JSON.stringify({ consentGranted: true, mobile: '13861204477', ...content }),
      headers: { 'X-Human-Verification': pass.verification, 'X-Marketing-Token': publicToken },
      method: 'POST',
    });
    return (await (await gateway.fetch(request)).json()) as GatewayErrorBody;
  }
  return { act, call, campaign, gateway, payload, read, signUp, visit };
}

it('a campaign is open while it runs, and its numbers tell who came', async () => {
  const { act, call, campaign, gateway, payload, read, signUp, visit } = await openCampaign();
  expect((await call('POST', records, payload)).status).toBe(400);
  const left = { ...payload, code: 'HD-10', ownerUserId: '2' };
  expect((await call('POST', records, left)).answer).toMatchObject({
    fieldErrors: [{ field: 'ownerUserId' }],
  });
  expect(await visit()).toEqual({ reason: 'MARKETING_CAMPAIGN_NOT_OPEN', status: 403 });
  await act('ACTIVATE');
  expect((await visit()).status).toBe(200);
  const { fieldErrors } = await signUp({ company: 7, fullName: '顾'.repeat(161) });
  expect(fieldErrors).toEqual([{ field: 'fullName', message: '最多160字' }]);

  const book = gateway.part(campaignBook);
  const stored = book.readable(campaign.id, owner);
  const person = { contact: { email: '', mobile: '13861204477' }, remark: '', submissionKey: '1' };
  const { submission } = book.signUp(stored, {
    ...person,
    company: '启明精密',
    fullName: '顾文彬',
  });
  const [told] = gateway.part(notificationBook).of(owner.id);
  expect(told?.targetPath).toContain(submission.id);
  const metrics = () =>
    read<CampaignMetrics>(`/crm-api/v1/marketing-campaigns/${campaign.id}/metrics`);
  expect(await metrics()).toMatchObject({ costPerLead: null, pendingSubmissions: 1, views: 1 });

  const resolve = `/crm-api/v1/marketing-submission-records/${submission.id}/resolve`;
  const decision = { action: 'CREATE', expectedUpdatedAt: submission.updatedAt, reason: '已核实' };
  await call('POST', resolve, { ...decision, requestId: 'a' });
  expect((await call('POST', resolve, { ...decision, requestId: 'b' })).status).toBe(409);
  expect(await metrics()).toMatchObject({ conversionRate: 1, convertedLeads: 1, costPerLead: 300 });

  const { items } = await read<LeadRecordPage>(
    `/crm-api/v1/lead-records?keyword=${encodeURIComponent('顾文彬')}`,
  );
  expect(items.map(({ lead }) => lead.name)).toEqual(['顾文彬的空白需求，需要即时跟踪']);
  const sources = await read<LeadMarketingSourceRecord[]>(
    `/crm-api/v1/leads/${items[0]?.lead.id}/marketing-source-records`,
  );
  expect(sources).toMatchObject([{ campaignName: '开放日', submissionId: submission.id }]);

  stored.campaign.endAt = gateway.clock.iso();
  expect((await visit()).reason).toBe('MARKETING_CAMPAIGN_ENDED');
  await act('PAUSE');
  expect(book.recordOf(stored, owner)).toMatchObject({ end: true, resume: false });
  stored.campaign.status = 'DRAFT';
  expect((await act('ACTIVATE')).status).toBe(400);

  stored.campaign.status = 'PAUSED';
  gateway.clock.advance(day);
  await visit();
  expect(stored.campaign.status).toBe('ENDED');
});
