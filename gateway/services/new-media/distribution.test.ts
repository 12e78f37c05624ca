/*
 * Drives the new-media routes from request to stored result: staff post to them, and the outcome
 * is read back from the workspace or from the books behind the gateway. `open` starts the services
 * anew for a test and hands out request helpers; `openPaidPlan` adds one scheduled ad plan with
 * shortcuts for its commands. Where a test needs a state such as a suspended account or a lead
 * with a certain number, it changes the stored objects directly. Steps within a test build on each
 * other, so their order matters, and the gateway's clock is moved on where a rule depends on days.
 */
import { expect, it } from 'vitest';

import type {
  CommentLeadCapture,
  DistributionPlan,
} from '../../../src/api/agent/new-media/distribution';
import type { PlanBatchCreate } from '../../../src/api/agent/new-media/plans';
import type { PublishHandoffTicket } from '../../../src/api/agent/new-media/publish-handoff';
import type { NewMediaWorkspace } from '../../../src/api/agent/new-media/workspace';
import { directory } from '../../core/directory';
import { staff } from '../../core/people';
import { openServices } from '../../testing';
import { campaignBook } from '../campaigns/campaign-book';
import { contactBook } from '../customers/contact-book';
import { leadBook } from '../leads/lead-book';
import { notificationBook } from '../notifications';
import { taskBook } from '../office-tasks/task-book';
import { registerNewMedia } from '.';
import { mediaBook } from './media-book';

const root = '/crm-agent/v1/assistant/new-media';

async function open() {
  const { as, gateway } = openServices([registerNewMedia]);
  // Signed in anew each time: days go by.
  const call = (...request: Parameters<ReturnType<typeof as>>) => as(staff.manager)(...request);
  // Counted up so that no two posts of a test share a request id. The body is spread after it, so
  // one that brings its own id would win.
  let requests = 0;
  const post = (path: string, body: object = {}) =>
    call('POST', `${root}/${path}`, { requestId: `${(requests += 1)}`, ...body });
  const read = async () => (await call('GET', `${root}/workspace`)).answer as NewMediaWorkspace;
  // Read once on opening: `schedule` finds ids only for packages and accounts that existed then,
  // not for those a test adds later.
  const { contentAssets, platformAccounts } = await read();
  // Part of a title is enough and the first match counts. Without a match the id is undefined,
  // which shows up in the answer to the request, not here.
  const assetId = (title: string) => contentAssets.find((one) => one.title.includes(title))?.id;
  const accountIds = (...names: string[]) =>
    names.map((name) => platformAccounts.find((one) => one.accountName === name)?.id);
  // Without `own` this is an unpaid plan, all budgets being zero. `own` is spread last, so paid
  // plans and those with a campaign override just what they need.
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
  return { as, gateway, post, read, schedule };
}

it('schedules an approved package on all accounts or on none', async () => {
  const { gateway, post, read, schedule } = await open();
  const before = (await read()).distributionPlans.length;
  expect((await schedule('漏检一颗螺丝', ['质检笔记'])).status).toBe(409);
  // One usable and one suspended account in the same batch. The count at the end of the test shows
  // that the usable one did not get its plan either.
  expect((await schedule('换型停线', ['质检笔记', '澄海展会速递'])).answer).toMatchObject({
    message: '账号【澄海展会速递】已暂停使用，请重新选择。',
  });
  // Nor does a budget for what does well go to an account out of use.
  await post('viral-boost-proposals/scan');
  const { accounts, proposals } = gateway.part(mediaBook).deskOf(staff.manager.tenantId ?? '');
  // The scan has to come first, as only a proposal tells which account would be charged. That
  // account is suspended between proposal and decision, so the decision must look at its present
  // state.
  const target = accounts.find(({ id }) => id === proposals[0]?.targetAdAccountId);
  Object.assign(target ?? {}, { lifecycleStatus: 'SUSPENDED' });
  const decision = `viral-boost-proposals/${proposals[0]?.id}/decide`;
  expect((await post(decision, { approved: true })).status).toBe(409);
  expect((await read()).distributionPlans).toHaveLength(before);
});

/**
 * The daily budget of 200 equals the cap in the first paid test, the highest value accepted there.
 * Tests that need another amount spread this and override it.
 */
const binding = {
  advertiserAccountId: '1795520347',
  autoPauseOnBreaker: true,
  bidCpaYuan: 85,
  bidStrategy: 'OCPA',
  dailyBudgetYuan: 200,
  deepConversionGoal: 'QUALIFIED_LEAD',
  pushToRemotePlatform: true,
};

async function openPaidPlan(budget: { dailyBudgetCap: number; totalBudget: number }) {
  const { gateway, post, read, schedule } = await open();
  const { answer } = await schedule('老师傅请假', ['澄海推广户'], { ...budget, targetCpl: 80 });
  // One account was named, so one plan is expected. The defaults turn an empty list into an empty
  // id, and the failure then shows in the expected statuses.
  const [{ id = '' } = {}] = answer as Partial<DistributionPlan>[];
  const command = async (name: string, body = {}) =>
    (await post(`distribution-plans/${id}/${name}`, body)).status;
  const planned = async () => (await read()).distributionPlans.find((one) => one.id === id);
  // Reads plan status, remote ad status and amount spent together, since a stop has to reach both
  // sides: a paused plan whose ad stays enabled would go on spending. Before an ad is bound, the
  // remote status is undefined.
  const state = async () => {
    const { adCampaignBindings } = await read();
    const plan = await planned();
    const remote = adCampaignBindings?.find(({ planId }) => planId === id)?.remoteStatus;
    return [plan?.status, remote, plan?.spentAmount];
  };
  // The account is read anew and sent back whole, so its lifecycle status is the only thing the
  // save changes.
  const suspend = async () => {
    const { platformAccounts } = await read();
    const account = platformAccounts.find(({ accountName }) => accountName === '澄海推广户');
    const path = `accounts/${account?.id}`;
    return (await post(path, { ...account, lifecycleStatus: 'SUSPENDED' })).status;
  };
  /** Merged into one that is out of use */
  const retire = async () => {
    const { accounts } = gateway.part(mediaBook).deskOf(staff.manager.tenantId ?? '');
    const account = accounts.find(({ accountName }) => accountName === '澄海推广户');
    // The copy goes straight into the desk under a fixed id, so a second call in the same test
    // would add another account with that id.
    if (account) accounts.push({ ...account, id: 'old', lifecycleStatus: 'SUSPENDED' });
    return (await post(`accounts/${account?.id}/merge`, { targetAccountId: 'old' })).status;
  };
  return { command, gateway, planned, read, retire, state, suspend };
}

// Each sync here books 100.00, so the first leaves the plan running and the second reaches the cap
// of 200. The account can be neither suspended nor merged away in between, and the same suspension
// that got 409 passes once the ad is paused.
it('pauses a paid plan when its spending reaches the daily cap', async () => {
  const { command, planned, retire, state, suspend } = await openPaidPlan({
    dailyBudgetCap: 200,
    totalBudget: 1000,
  });
  // The same binding is sent before and after approval, so the approval alone makes the
  // difference. Between the two accepted steps, one cent above the cap is turned down with 400, a
  // fault of the input and not of the plan's state.
  expect(await command('ad-binding', binding)).toBe(409);
  expect(await command('approve', { approved: true })).toBe(200);
  expect(await command('ad-binding', { ...binding, dailyBudgetYuan: 200.01 })).toBe(400);
  expect(await command('ad-binding', binding)).toBe(200);
  expect((await planned())?.releaseStage).toBe('SUBMITTED');
  await command('ad-spend-sync');
  expect(await state()).toEqual(['ACTIVE', 'ENABLED', '100.00']);
  // Its account looks out of use only once it costs nothing any more.
  expect(await suspend()).toBe(409);
  expect(await retire()).toBe(409);
  await command('ad-spend-sync');
  expect(await state()).toEqual(['PAUSED_OVER_BUDGET', 'PAUSED', '200.00']);
  // Enabling the ad again by hand must not get round the cap that has just paused it.
  expect(await command('ad-remote-status', { enable: true })).toBe(409);
  expect(await suspend()).toBe(200);
});

// At 290 a day, ten days come to 2900.00 and leave 100.00 of the 3000 approved. The eleventh day
// may therefore spend only that rest; a full day would end at 3190.00. The remaining four days
// show that nothing is added after the stop.
it('spends day by day up to the approved total, and not a cent more', async () => {
  const { command, gateway, read, state } = await openPaidPlan({
    dailyBudgetCap: 300,
    totalBudget: 3000,
  });
  await command('approve', { approved: true });
  // Below the cap, nothing but the total ends it.
  await command('ad-binding', { ...binding, autoPauseOnBreaker: false, dailyBudgetYuan: 290 });
  for (let day = 0; day < 15; day += 1) {
    // Several syncs on one day must not add up to more than its budget: thirty of them in ten days
    // still give 2900.00.
    for (let look = 0; look < 3; look += 1) await command('ad-spend-sync');
    if (day === 9) expect(await state()).toEqual(['ACTIVE', 'ENABLED', '2900.00']);
    // Moved on at the end of the round, so the check for `day === 9` still sees the tenth day and
    // none of the eleventh.
    gateway.clock.advance(24 * 60 * 60 * 1000);
  }
  expect(await state()).toEqual(['PAUSED_OVER_BUDGET', 'PAUSED', '3000.00']);
  expect(await command('ad-remote-status', { enable: true })).toBe(409);
  const { platformAccounts } = await read();
  // Two weeks on, no account may still show posts as made today.
  expect(platformAccounts.filter(({ postsTodayCount }) => postsTodayCount > 0)).toEqual([]);
});

it('lets nothing out whose video was replaced, until it was approved again', async () => {
  const { as, post, read, schedule } = await open();
  const title = '换型停线';
  const [{ id = '' } = {}] = (await schedule(title, ['质检笔记'])).answer as { id?: string }[];
  const handoff = { handoffChannel: 'MOBILE_QR_H5', publicEntryOrigin: 'https://m.example' };
  // Tries the plan that already exists and a new schedule of the same package, in this order. Both
  // are real posts, so a round that succeeds leaves a ticket and a scheduled plan behind.
  const waysOut = async () => [
    (await post(`distribution-plans/${id}/publish-handoff`, handoff)).status,
    (await schedule(title, ['质检笔记'])).status,
  ];
  expect(await waysOut()).toEqual([200, 200]);
  // Fetched on each call, because rendering and review change the version and the approval that
  // the test compares.
  const packageNow = async () =>
    (await read()).contentAssets.find((asset) => asset.title.includes(title));
  const before = await packageNow();
  const address = `${root}/content-assets/${before?.id}`;
  const render = {
    disableCharacterPassport: true,
    preferredChannel: 'ALI_BAILIAN_DOCUMENTARY',
    requestId: 'render',
    sourceMaterialIds: [],
    videoAspectRatio: '9:16',
    videoTemplateCode: 'WORKPLACE_RESTRAINED_DEMO',
  };
  const writer = as(staff.sales);
  // A writer may render, but this raises the version and puts the package back to pending. That
  // closes both ways out, even for the plan scheduled while the earlier version was approved.
  expect((await writer('POST', `${address}/render-video`, render)).answer).toMatchObject({
    approvalState: 'PENDING_REVIEW',
    versionNo: (before?.versionNo ?? 0) + 1,
  });
  expect(await waysOut()).toEqual([409, 409]);
  // The stored texts go back unchanged, without the old note, so the approval itself does not
  // count as a rewording.
  const { approvalNote: _note, ...texts } = (await packageNow()) ?? {};
  const approval = { ...texts, approved: true, requestId: 'review' };
  // Sales may not approve their own rendering, and the ways out are tried again afterwards to show
  // that the refused review left nothing behind.
  expect((await writer('POST', `${address}/review`, approval)).status).toBe(403);
  expect(await waysOut()).toEqual([409, 409]);
  expect((await as(staff.manager)('POST', `${address}/review`, approval)).status).toBe(200);
  expect(await waysOut()).toEqual([200, 200]);
  // The plan goes out in this version; turned down by its platform, in the one that follows.
  const planned = async () => (await read()).distributionPlans.find((plan) => plan.id === id);
  // If the package began at version 1, rendering makes it 2, the approval keeps 2, and the
  // rewording further down makes it 3. The plan was scheduled at 1 and has to follow each time.
  const versionNo = (before?.versionNo ?? 0) + 1;
  expect((await planned())?.contentVersionNo).toBe(versionNo);
  const published = async () =>
    (await read()).platformAccounts.find(({ accountName }) => accountName === '质检笔记')
      ?.postsTodayCount ?? 0;
  const earlier = await published();
  // Measured against the count before the loop: becoming visible adds one post, and the exception
  // takes it away again. The exception has to come last, because the rewording below expects a
  // plan that was turned down and may move on to the next version.
  for (const [releaseStage, posts] of [
    ['PUBLIC_VISIBLE', 1],
    ['PAUSED_EXCEPTION', 0],
  ] as const) {
    await post(`distribution-plans/${id}/release-stage`, {
      attendedDemosDelta: 0,
      closedDealsDelta: 0,
      manualReviewMinutes: 5,
      releaseStage,
      validVisitsDelta: 0,
    });
    expect((await published()) - earlier).toBe(posts);
  }
  // A changed hook makes a further version. The plan must take it over in its tracking query as
  // well, or visits would be credited to the version before.
  const reworded = { ...approval, hookLead: '换型还要停线吗？', requestId: 'reworded' };
  await as(staff.manager)('POST', `${address}/review`, reworded);
  expect(await planned()).toMatchObject({
    attributionUtmQuery: expect.stringContaining(`utm_content=v${versionNo + 1}_`) as string,
    contentVersionNo: versionNo + 1,
  });
});

it('takes back what a receipt told too much, in every window, and never below zero', async () => {
  const { gateway, post, read } = await open();
  const plan = async () =>
    (await read()).distributionPlans.find(({ accountName }) => accountName === '老周讲检测');
  // The plan's own count comes first, then one figure for each window of the funnel, so index 1 is
  // the first window.
  const visits = async () => [
    (await plan())?.validVisitsCount,
    ...((await read()).cohortFunnels ?? []).map(({ validVisits }) => validVisits),
  ];
  // Stage and minutes are sent back as they were read, so the visits are all that differs between
  // saves and `save(0)` really changes nothing.
  const { id, manualReviewMinutes, releaseStage } = (await plan()) ?? {};
  const save = (validVisitsDelta: number) =>
    post(`distribution-plans/${id}/release-stage`, {
      attendedDemosDelta: 0,
      closedDealsDelta: 0,
      manualReviewMinutes,
      releaseStage,
      validVisitsDelta,
    });
  const before = await visits();
  expect((await save(2000)).status).toBe(200);
  gateway.clock.advance(20 * 24 * 60 * 60 * 1000);
  const later = await visits();
  expect((await save(-2000)).status).toBe(200);
  expect((await visits())[0]).toBe(before[0]);
  // Compared with the value after the twenty days, not with the one at the start: taking back the
  // old 2000 must leave the first window as it stood just before.
  expect((await visits())[1]).toBe(later[1]);
  // One more than the plan has: with 12 visits this sends -13, which would leave -1.
  expect((await save(-(before[0] ?? 0) - 1)).status).toBe(400);
  expect((await save(0)).answer).toMatchObject({
    message: expect.stringContaining('没有任何变化') as string,
  });
});

it('hands off only what can be published, at the public address', async () => {
  const { gateway, post, read, schedule } = await open();
  const { answer } = await schedule('换型停线', ['质检笔记']);
  const [{ id = '' } = {}] = answer as Partial<DistributionPlan>[];
  const handoff = { handoffChannel: 'MOBILE_QR_H5', publicEntryOrigin: 'https://m.example' };
  const ticket = (await post(`distribution-plans/${id}/publish-handoff`, handoff))
    .answer as PublishHandoffTicket;
  // The link in the text leads to the tenant's own site and carries the platform as its source,
  // whereas the entry for the phone below is built on the origin sent with the request.
  expect(ticket.fullCopywriting).toMatch(
    /https:\/\/www\.chenghai\.example\/start\?intent=\w+&utm_source=xiaohongshu&/,
  );
  expect(ticket.mobileEntryUrl).toMatch(/^https:\/\/m\.example\/crm-agent\//);
  const { pathname } = new URL(ticket.mediaDownloadUrl);
  // Fetched without signing in, as a phone would do it. Only the path is kept, since the public
  // host exists just in the ticket.
  const video = await gateway.fetch(new Request(`http://gateway${pathname}`));
  expect(video.headers.get('Content-Type')).toBe('video/mp4');

  const waiting = (await read()).distributionPlans.find(
    ({ status }) => status === 'PENDING_BUDGET_APPROVAL',
  );
  const planIds = [id, waiting?.id];
  // The first plan could be published by itself; the one waiting for its budget makes the whole
  // batch fail.
  const refused = await post('distribution-plans/batch-handoff', { ...handoff, planIds });
  expect(refused.answer).toMatchObject({ message: '推广预算尚未批准，暂不能发布。' });

  const { accounts } = gateway.part(mediaBook).deskOf(staff.manager.tenantId ?? '');
  // The same plan got its ticket above, so this shows that the account is checked at every handoff
  // and not just when the plan is scheduled.
  for (const account of accounts) account.lifecycleStatus = 'SUSPENDED';
  expect((await post(`distribution-plans/${id}/publish-handoff`, handoff)).answer).toMatchObject({
    message: '账号【质检笔记】已暂停使用，请先在账号台账中恢复。',
  });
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
  // All three carry the same number. The first adds a person, the second makes that person a
  // booking as well, and the noise adds nothing, so both figures rise by exactly one.
  for (const intentLevel of ['CURIOUS_INQUIRY', 'EXPLICIT_INTENT', 'INVALID_NOISE']) {
    const { answer } = await post('comment-leads', { ...visitor, intentLevel });
    expect(answer).toMatchObject({ maskedContact: '137****9999' });
  }
  expect(await funnel()).toMatchObject({
    bookingsCount: (before?.bookingsCount ?? 0) + 1,
    validLeads: (before?.validLeads ?? 0) + 1,
  });
  // An explicit intent without a number is refused, as nobody could call back.
  const unknown = { ...visitor, intentLevel: 'EXPLICIT_INTENT', plainMobile: '' };
  expect((await post('comment-leads', unknown)).status).toBe(400);
});

it('tells the campaign of a plan who asked below its work, once', async () => {
  const { gateway, post, read, schedule } = await open();
  const { answer } = await schedule('换型停线', ['检测问答'], { autoCreateDraftCampaign: true });
  const [{ id, linkedCampaignId } = {}] = answer as Partial<DistributionPlan>[];
  // The same person first asks and then books. That must leave a single sign-up, which ends as
  // converted, and not one for each comment.
  for (const intentLevel of ['CURIOUS_INQUIRY', 'EXPLICIT_INTENT']) {
    await post('comment-leads', {
      commenterDisplayName: '吴工',
      commentText: '约演示',
      contactPurposeConfirmed: true,
      intentLevel,
      planId: id,
      plainMobile: '13700007777',
    });
  }
  const signUps = gateway.part(campaignBook).ofCampaign(linkedCampaignId ?? '');
  expect(signUps).toHaveLength(1);
  expect(signUps[0]?.submission).toMatchObject({ status: 'CONVERTED', utmSource: 'zhihu' });
  // So does the money that the work is given because it does well.
  const proposal = `viral-boost-proposals/${(await read()).viralBoostProposals?.[0]?.id}/decide`;
  // The plan made from the proposal stands first in the list and keeps the campaign just linked.
  await post(proposal, { approved: true });
  expect((await read()).distributionPlans[0]).toMatchObject({
    engineType: 'PAID_AD',
    linkedCampaignId,
  });
});

it('takes a visitor for the lead with that number, unless it was dropped', async () => {
  const { gateway, post, read } = await open();
  const planId = (await read()).distributionPlans[0]?.id;
  const [known] = gateway.part(leadBook).ofTenant(staff.sales.tenantId);
  if (!known) throw new Error('No lead to be known by');
  // Stored with spaces while the visitor's number has none, so the match must not depend on how a
  // number is written.
  known.contactValues.mobile = '137 0000 7777';
  // The order matters: the disqualified round creates a new lead with this number, which a later
  // round could match in place of the known one.
  for (const [status, routingStatus] of [
    ['NEW', 'MATCHED_EXISTING_LEAD'],
    ['DISQUALIFIED', 'ROUTED_NEW_LEAD'],
  ] as const) {
    known.lead.status = status;
    const { answer } = await post('comment-leads', {
      commenterDisplayName: '吴工',
      commentText: '约演示',
      contactPurposeConfirmed: true,
      intentLevel: 'EXPLICIT_INTENT',
      planId,
      plainMobile: '13700007777',
    });
    expect(answer).toMatchObject({ routingStatus });
  }
});

it('closes the task to call back once everybody it stands for was reached', async () => {
  const { gateway, post, read } = await open();
  const planId = (await read()).distributionPlans[0]?.id;
  const book = async (commenterDisplayName: string) => {
    const { answer } = await post('comment-leads', {
      commenterDisplayName,
      commentText: `${commenterDisplayName}约演示`,
      contactPurposeConfirmed: true,
      intentLevel: 'EXPLICIT_INTENT',
      planId,
      plainMobile: '13700008888',
    });
    return answer as CommentLeadCapture;
  };
  const first = await book('吴工');
  // Their lead has become a customer since.
  const [point] = gateway.part(contactBook).points.values();
  // Gives a stored customer contact the same number between the two bookings, so the second
  // visitor is found as a customer while the first one still stands as a lead.
  Object.assign(point ?? {}, { value: '13700008888' });
  const second = await book('吴工的同事');
  expect(second.officeTaskId).toBe(first.officeTaskId);
  const task = () => gateway.part(taskBook).find(first.officeTaskId ?? '');
  // The newer booking is expected above the older one, each with the place where its number is
  // found. `[^]*` also runs across line breaks, which a dot would not.
  expect(task()?.description).toMatch(
    /吴工的同事约演示[^]*联系方式见客户“.+”[^]*吴工约演示[^]*联系方式见线索“吴工 · 新媒体咨询”/,
  );
  // Nobody of this name could call.
  const misspelt = { assigneeName: '林若西', followupOutcome: 'REASSIGNED' };
  expect((await post(`comment-leads/${first.id}/followup`, misspelt)).status).toBe(400);
  // One task stands for both people. Reaching the first leaves it open for the second, a failed
  // attempt does not count as reached, and only the booking for the second completes it.
  for (const [lead, followupOutcome, status] of [
    [first, 'CONTACTED', 'OPEN'],
    [second, 'UNREACHABLE', 'OPEN'],
    [second, 'BOOKED_NEXT', 'COMPLETED'],
  ] as const) {
    await post(`comment-leads/${lead.id}/followup`, { followupOutcome });
    expect(task()?.status).toBe(status);
  }
});

it('passes the lead of a visitor on with the call, as only there stands the number', async () => {
  const { gateway, post, read } = await open();
  const plainMobile = '13700007777';
  const { answer } = await post('comment-leads', {
    commenterDisplayName: '吴工',
    commentText: '约演示',
    contactPurposeConfirmed: true,
    intentLevel: 'EXPLICIT_INTENT',
    planId: (await read()).distributionPlans[0]?.id,
    plainMobile,
  });
  const { id, officeTaskId } = answer as CommentLeadCapture;
  const { colleague, manager } = staff;
  // Owner of the task, then owner of the lead, looked up anew on each call. The two must be equal
  // after every step, whichever side the change comes from.
  const owners = () => [
    gateway.part(taskBook).find(officeTaskId ?? '')?.ownerUserId,
    gateway
      .part(leadBook)
      .ofTenant(manager.tenantId)
      .find(({ contactValues }) => contactValues.mobile === plainMobile)?.lead.ownerUserId,
  ];
  expect(owners()).toEqual([manager.id, manager.id]);
  const passedOn = { assigneeName: colleague.name, followupOutcome: 'CONTACTED' };
  expect((await post(`comment-leads/${id}/followup`, passedOn)).status).toBe(200);
  expect(owners()).toEqual([colleague.id, colleague.id]);
  const tasks = gateway.part(taskBook);
  const task = tasks.find(officeTaskId ?? '');
  // Passed on from the side of the task this time, without the follow-up route; the lead has to
  // move along.
  if (task) tasks.delegate(task, colleague, staff.sales.id);
  expect(owners()).toEqual([staff.sales.id, staff.sales.id]);
  // And the call with the lead, with what is still to be done for it.
  const leads = gateway.part(leadBook);
  const lead = leads
    .ofTenant(manager.tenantId)
    .find(({ contactValues }) => contactValues.mobile === plainMobile);
  const step = task && tasks.addSubtask(task, { title: '查看现场照片' });
  const change = { action: 'TRANSFERRED', reason: '片区调整', requestId: '' };
  // The opposite direction: handing over the lead takes the task along, and the open step below it
  // too.
  if (lead) leads.handOver(lead, staff.sales, { ...change, ownerUserId: colleague.id });
  expect([...owners(), step?.ownerUserId]).toEqual([colleague.id, colleague.id, colleague.id]);
  const news = gateway.part(notificationBook).of(colleague.id).slice(0, 2);
  expect(news.map(({ title }) => title)).toEqual([
    expect.stringContaining('移交给您'),
    expect.stringContaining('已分配给您'),
  ]);
  if (step) tasks.complete(step, colleague);
  // The call that somebody has made waits for nobody.
  const outcome = async () => (await read()).commentLeadCaptures?.[0]?.followupOutcome;
  // Marked as reassigned first, so that completing the task has an outcome to replace; without
  // this the last expectation could pass on an older one.
  await post(`comment-leads/${id}/followup`, { followupOutcome: 'REASSIGNED' });
  expect(await outcome()).toBe('REASSIGNED');
  if (task) tasks.complete(task, colleague);
  expect(await outcome()).toBe('CONTACTED');
});

it('has a known lead called by whoever keeps it, and by somebody who still works here', async () => {
  const { gateway, post, read } = await open();
  const planId = (await read()).distributionPlans[0]?.id;
  const leads = gateway.part(leadBook).ofTenant(staff.sales.tenantId);
  const known = leads.find(({ lead }) => lead.ownerUserId === staff.colleague.id);
  if (!known) throw new Error('No lead to be known by');
  // Gives the colleague's lead the visitor's number, so the bookings are matched to a lead that
  // already has an owner.
  known.contactValues.mobile = '13700007777';
  const book = async (intentLevel = 'EXPLICIT_INTENT') => {
    const { answer } = await post('comment-leads', {
      commenterDisplayName: '吴工',
      commentText: '约演示',
      contactPurposeConfirmed: true,
      intentLevel,
      planId,
      plainMobile: '13700007777',
    });
    return answer as CommentLeadCapture;
  };
  // Nobody has to call who only asks, but is heard of.
  await book('CURIOUS_INQUIRY');
  // Read before the first booking, so the newest notice can only stem from the question.
  const [told] = gateway.part(notificationBook).of(staff.colleague.id);
  expect(told?.title).toBe(`线索“${known.lead.name}”在新媒体上咨询：约演示`);
  const first = await book();
  expect(first.assigneeUserId).toBe(staff.colleague.id);
  const people = gateway.part(directory);
  // The colleague leaves with the call still open. The next booking keeps the same task but
  // assigns it to the tenant's admin, as the lead's owner can no longer call.
  people.changeStaff(people.member(staff.colleague.id)?.staffId ?? '', { left: true });
  expect(await book()).toMatchObject({
    assigneeUserId: staff.tenantAdmin.id,
    officeTaskId: first.officeTaskId,
  });
});
