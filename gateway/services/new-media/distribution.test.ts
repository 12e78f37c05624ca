import { expect, it } from 'vitest';

import type { DistributionPlan } from '../../../src/api/agent/new-media/distribution';
import type { PlanBatchCreate } from '../../../src/api/agent/new-media/plans';
import type { PublishHandoffTicket } from '../../../src/api/agent/new-media/publish-handoff';
import type { NewMediaWorkspace } from '../../../src/api/agent/new-media/workspace';
import { staff } from '../../core/people';
import { openServices } from '../../testing';
import { registerNewMedia } from '.';

const root = '/crm-agent/v1/assistant/new-media';

async function open() {
  const { as, gateway } = openServices([registerNewMedia]);
  const call = as(staff.manager);
  let requests = 0;
  const post = (path: string, body: object = {}) =>
    call('POST', `${root}/${path}`, { requestId: `${(requests += 1)}`, ...body });
  const read = async () => (await call('GET', `${root}/workspace`)).answer as NewMediaWorkspace;
  const { contentAssets, platformAccounts } = await read();
  const assetId = (title: string) => contentAssets.find((one) => one.title.includes(title))?.id;
  const accountIds = (...names: string[]) =>
    names.map((name) => platformAccounts.find((one) => one.accountName === name)?.id);
  const schedule = (title: string, names: string[], own: Partial<PlanBatchCreate> = {}) =>
    post('distribution-plans/batch', {
      accountIds: accountIds(...names),
      assetId: assetId(title),
      autoCreateDraftCampaign: false,
      dailyBudgetCap: 0,
      primaryActionType: 'WATCH_DEMO',
      targetCpl: 0,
      totalBudget: 0,
      ...own,
    });
  return { gateway, post, read, schedule };
}

it('schedules an approved package on all accounts or on none', async () => {
  const { read, schedule } = await open();
  const before = (await read()).distributionPlans.length;
  expect((await schedule('漏检一颗螺丝', ['质检笔记'])).status).toBe(409);
  expect((await schedule('换型停线', ['质检笔记', '澄海展会速递'])).answer).toMatchObject({
    message: '账号【澄海展会速递】已暂停使用，请重新选择。',
  });
  expect((await read()).distributionPlans).toHaveLength(before);
});

it('pauses a paid plan when its spending reaches the daily cap', async () => {
  const { post, read, schedule } = await open();
  const budget = { dailyBudgetCap: 200, targetCpl: 80, totalBudget: 1000 };
  const { answer } = await schedule('老师傅请假', ['澄海推广户'], budget);
  const [{ id = '' } = {}] = answer as Partial<DistributionPlan>[];
  const stateOf = async () =>
    (await read()).distributionPlans.find((plan) => plan.id === id)?.status;
  const binding = {
    advertiserAccountId: '1795520347',
    autoPauseOnBreaker: true,
    bidCpaYuan: 85,
    bidStrategy: 'OCPA',
    dailyBudgetYuan: 200,
    deepConversionGoal: 'QUALIFIED_LEAD',
    pushToRemotePlatform: true,
  };
  const command = async (name: string, body = {}) =>
    (await post(`distribution-plans/${id}/${name}`, body)).status;
  expect(await command('ad-binding', binding)).toBe(409);
  expect(await command('approve', { approved: true })).toBe(200);
  expect(await command('ad-binding', binding)).toBe(200);
  await command('ad-spend-sync');
  expect(await stateOf()).toBe('ACTIVE');
  await command('ad-spend-sync');
  expect(await stateOf()).toBe('PAUSED_OVER_BUDGET');
  expect(await command('ad-remote-status', { enable: true })).toBe(409);
});

it('hands off only what can be published, at the public address', async () => {
  const { gateway, post, read, schedule } = await open();
  const { answer } = await schedule('换型停线', ['质检笔记']);
  const [{ id = '' } = {}] = answer as Partial<DistributionPlan>[];
  const handoff = { handoffChannel: 'MOBILE_QR_H5', publicEntryOrigin: 'https://m.example' };
  const ticket = (await post(`distribution-plans/${id}/publish-handoff`, handoff))
    .answer as PublishHandoffTicket;
  expect(ticket.fullCopywriting).toContain('utm_source=xiaohongshu&');
  expect(ticket.mobileEntryUrl).toMatch(/^https:\/\/m\.example\/crm-agent\//);
  const { pathname } = new URL(ticket.mediaDownloadUrl);
  const video = await gateway.fetch(new Request(`http://gateway${pathname}`));
  expect(video.headers.get('Content-Type')).toBe('video/mp4');

  const waiting = (await read()).distributionPlans.find(
    ({ status }) => status === 'PENDING_BUDGET_APPROVAL',
  );
  const planIds = [id, waiting?.id];
  const refused = await post('distribution-plans/batch-handoff', { ...handoff, planIds });
  expect(refused.answer).toMatchObject({ message: '推广预算尚未批准，暂不能发布。' });
});

it('counts a person once and noise nowhere', async () => {
  const { post, read } = await open();
  const funnel = async () => (await read()).cohortFunnels?.[0];
  const before = await funnel();
  const planId = (await read()).distributionPlans[0]?.id;
  const visitor = {
    commenterDisplayName: '吴工',
    commentText: '问价',
    contactPurposeConfirmed: true,
    planId,
    plainMobile: '13700009999',
  };
  for (const intentLevel of ['CURIOUS_INQUIRY', 'EXPLICIT_INTENT', 'INVALID_NOISE']) {
    const { answer } = await post('comment-leads', { ...visitor, intentLevel });
    expect(answer).toMatchObject({ maskedContact: '137****9999' });
  }
  expect(await funnel()).toMatchObject({
    bookingsCount: (before?.bookingsCount ?? 0) + 1,
    validLeads: (before?.validLeads ?? 0) + 1,
  });
  const unknown = { ...visitor, intentLevel: 'EXPLICIT_INTENT', plainMobile: '' };
  expect((await post('comment-leads', unknown)).status).toBe(400);
});
