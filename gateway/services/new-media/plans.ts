/*
 * Plans the publishing of approved packages on media accounts and follows each plan until its
 * results are in. schedule creates the plans; paid ones wait for the budget decision of the
 * approve route before they may go out. Publishing by interface and the receipts that staff enter
 * both move releaseStage, and isUnpublished tells from it whether a plan is out. Receipts also
 * pass through count, which keeps visits, demos and deals as dated entries on the plan. All routes
 * work on the stored plan of the tenant's desk and answer with planAnswer, except the engagement
 * sync, which only confirms.
 */
import type { DistributionPlan } from '../../../src/api/agent/new-media/distribution';
import type {
  PlanBatchCreate,
  PlanCreate,
  PublishReceipt,
} from '../../../src/api/agent/new-media/plans';
import { dailyCapFault } from '../../../src/api/agent/new-media/advertising-rules';
import { conflict, invalid } from '../../core/error';
import type { Gateway, GatewayUser } from '../../core/types';
import { campaignFor } from './linked-campaign';
import { mediaApprovers, mediaRoot, mediaWriters } from './media-access';
import { planAnswer } from './media-answers';
import { entryOf, mediaBook } from './media-book';
import type { MediaDesk, StoredPlan } from './media-book';
import {
  campaignCodeOf,
  expectApproved,
  isPaid,
  isUnpublished,
  newPlan,
  publishableAsset,
} from './new-plan';

const plans = `${mediaRoot}/distribution-plans`;

/** Packages on accounts: planned, approved, published by interface, and what became of them */
export function registerDistributionPlans(gateway: Gateway): void {
  const book = gateway.part(mediaBook);

  gateway.post<PlanCreate, DistributionPlan>(
    plans,
    ({ body: { accountId, ...body }, tenantId, user }) => {
      const desk = book.deskOf(tenantId);
      // A single plan is a batch of one, so both routes keep the same checks. The guard below
      // covers an empty result.
      const [plan] = schedule(gateway, desk, user, { ...body, accountIds: [accountId] });
      if (!plan) throw invalid({ accountId: '请选择媒体账号。' });
      return plan;
    },
    mediaWriters,
  );

  gateway.post<PlanBatchCreate, DistributionPlan[]>(
    `${plans}/batch`,
    ({ body, tenantId, user }) => schedule(gateway, book.deskOf(tenantId), user, body),
    mediaWriters,
  );

  gateway.post<PublishReceipt, DistributionPlan>(
    `${plans}/:id/release-stage`,
    ({ body, params, tenantId }) => {
      const desk = book.deskOf(tenantId);
      const plan = entryOf(desk.plans, params.id);
      const { manualReviewMinutes } = body;
      // Whole minutes from 0 to 240 pass, both ends included.
      if (!Number.isInteger(manualReviewMinutes) || manualReviewMinutes < 0) {
        throw invalid({ manualReviewMinutes: '本轮人工审核耗时须为不小于 0 的整数。' });
      }
      if (manualReviewMinutes > 240) {
        throw invalid({ manualReviewMinutes: '本轮人工审核耗时最多 240 分钟。' });
      }
      if (body.externalPostUrl && !/^https?:\/\/\S+$/i.test(body.externalPostUrl)) {
        throw invalid(
          { externalPostUrl: '请填写完整的作品链接。' },
          '作品链接应为完整的网页地址，请核对后再保存。',
        );
      }
      // The snapshot and wasOut must be taken before count and the assignments, which change the
      // plan in place. Refusing afterwards is harmless, since an equal text means that nothing was
      // changed. A field set to undefined does not show up in the JSON, so leaving out a link that
      // was never there is no change.
      const before = JSON.stringify(plan);
      const wasOut = !isUnpublished(plan);
      count(plan, body, gateway.clock.now());
      // The receipt says both each time: what it leaves out was taken away.
      plan.externalDraftOrPostId = body.externalDraftOrPostId;
      plan.externalPostUrl = body.externalPostUrl;
      plan.manualReviewMinutes = manualReviewMinutes;
      plan.releaseStage = body.releaseStage;
      if (JSON.stringify(plan) === before) {
        throw invalid({}, '回执没有任何变化，请先修改状态、链接或数量。');
      }
      // The date belongs to the current time out: a plan that falls back to PAUSED_EXCEPTION loses
      // it and gets a new one when it goes out again, while further receipts for a plan that is
      // out keep the first date.
      if (isUnpublished(plan)) delete plan.publishedOn;
      else if (!wasOut) plan.publishedOn = desk.today();
      return planAnswer(desk, plan);
    },
    mediaWriters,
  );

  gateway.post<{ approved: boolean; note: string }, DistributionPlan>(
    `${plans}/:id/approve`,
    ({ body, params, tenantId }) => {
      const desk = book.deskOf(tenantId);
      const plan = entryOf(desk.plans, params.id);
      // Only a waiting budget can be decided, so a second decision on the same plan is refused and
      // cannot overturn the first.
      if (plan.status !== 'PENDING_BUDGET_APPROVAL') {
        throw conflict('该推广预算已由他人处理，请核对最新状态。');
      }
      plan.status = body.approved ? 'ACTIVE' : 'BUDGET_RETURNED';
      return planAnswer(desk, plan);
    },
    mediaApprovers,
  );

  gateway.post<never, DistributionPlan>(
    `${plans}/:id/publish`,
    ({ params, tenantId }) => {
      const desk = book.deskOf(tenantId);
      const plan = entryOf(desk.plans, params.id);
      // Called for its refusals alone; the package it returns is not needed here.
      publishableAsset(desk, plan);
      if (!isUnpublished(plan)) {
        throw conflict('该作品已经提交，请先核对它在平台上的状态。');
      }
      // The mode is taken from the answer and not from the stored plan, and is written to the plan
      // along with the publication.
      const { publishMode } = planAnswer(desk, plan);
      const account = entryOf(desk.accounts, plan.accountId);
      if (publishMode === 'ASSISTED_PACKAGE')
        throw conflict('该账号没有开通接口发布，请人工发表。');
      // Either a grant or a stored token is enough to publish.
      if (!account.oauthGrant && !account.secrets.interfaces.OAUTH_TOKEN) {
        throw conflict(`账号【${account.accountName}】的官方授权已失效，请重新绑定后再发布。`);
      }
      return planAnswer(
        desk,
        Object.assign(plan, {
          externalDraftOrPostId: String(7_400_000_000 + Math.floor(gateway.clock.now() / 1000)),
          publishedOn: desk.today(),
          publishMode,
          releaseStage: publishMode === 'OAUTH_API' ? 'PLATFORM_REVIEWING' : 'SUBMITTED',
        } satisfies Partial<StoredPlan>),
      );
    },
    mediaWriters,
  );

  gateway.post<never, { synced: boolean }>(
    `${plans}/:id/sync-engagement`,
    ({ params, tenantId }) => {
      const desk = book.deskOf(tenantId);
      const plan = entryOf(desk.plans, params.id);
      const account = entryOf(desk.accounts, plan.accountId);
      if (!plan.externalDraftOrPostId) throw conflict('请先回填作品 ID，再拉取互动数据。');
      // A stored token does not help here: unlike publishing, the sync asks for the grant itself.
      if (!account.oauthGrant) {
        throw conflict(`账号【${account.accountName}】没有开放平台授权，无法拉取互动数据。`);
      }
      // A plan without a figure starts from 6, so its first sync gives 6.5 and the second 7.
      plan.engagementPct = (plan.engagementPct ?? 6) + 0.5;
      return { synced: true };
    },
    mediaWriters,
  );
}

/**
 * Links each field of a receipt to the key it is summed under in the stored entries and to the
 * name used in messages.
 */
const counted = {
  attendedDemosDelta: ['demos', '到场演示次数'],
  closedDealsDelta: ['closedDeals', '成交单数'],
  validVisitsDelta: ['visits', '有效访问数'],
} as const;

/**
 * Adds what a receipt tells. A correction takes back what the latest ones told too much, so that no
 * window of the funnel falls below zero.
 */
function count(plan: StoredPlan, receipt: PublishReceipt, at: number): void {
  // All fields are checked before any entry is changed, so a refusal for one number leaves the
  // plan as it was. With 5 visits on record, a change of -5 passes and -6 is refused.
  const changes = (Object.keys(counted) as (keyof typeof counted)[]).map((field) => {
    const [key, name] = counted[field];
    const change = receipt[field];
    const stands = plan.receipts.reduce((sum, one) => sum + one[key], 0);
    if (!Number.isInteger(change)) throw invalid({ [field]: `${name}须为整数。` });
    if (stands + change < 0) {
      const text = `${name}目前为 ${stands}，最多减少 ${stands}。`;
      throw invalid({ [field]: text }, text);
    }
    return { change, key };
  });
  // The list is copied for sorting, but its entries are the stored ones, so the subtraction below
  // reaches the plan.
  const latestFirst = [...plan.receipts].sort((one, other) => other.at - one.at);
  for (const { change, key } of changes.filter((one) => one.change < 0)) {
    let left = -change;
    for (const earlier of latestFirst) {
      // With 3 visits in an older entry and 2 in the latest, a change of -4 takes 2 from the
      // latest and 2 from the older one, which leaves 1 and 0.
      const taken = Math.min(left, earlier[key]);
      earlier[key] -= taken;
      left -= taken;
    }
  }
  // Negative changes become 0 here because they were already taken from earlier entries. A receipt
  // with 5 more visits and one demo less adds an entry of 5 visits and 0 demos, and a pure
  // correction adds none.
  const added = Object.fromEntries(changes.map(({ change, key }) => [key, Math.max(0, change)]));
  if (changes.some(({ change }) => change > 0)) {
    plan.receipts.push({ at, closedDeals: 0, demos: 0, visits: 0, ...added });
  }
  // clicksCount is a running figure beside the entries, so it needs its own floor at zero.
  plan.clicksCount = Math.max(0, plan.clicksCount + receipt.validVisitsDelta);
}

/** Plans for all accounts, or for none */
function schedule(
  gateway: Gateway,
  desk: MediaDesk,
  user: GatewayUser,
  wanted: PlanBatchCreate,
): DistributionPlan[] {
  const asset = entryOf(desk.assets, wanted.assetId);
  expectApproved(asset);
  const gone = '所选账号中有已由他人合并或删除的，请核对后重新提交。';
  // An account named twice gets one plan. One suspended account refuses the whole batch, before
  // any plan is made.
  const accounts = [...new Set(wanted.accountIds)].map((id) => entryOf(desk.accounts, id, gone));
  const suspended = accounts.find(({ lifecycleStatus }) => lifecycleStatus === 'SUSPENDED');
  if (suspended) throw conflict(`账号【${suspended.accountName}】已暂停使用，请重新选择。`);
  const { dailyBudgetCap, targetCpl, totalBudget } = wanted;
  const paid = isPaid(desk, asset.engineType);
  // Written as a negation so that a missing amount or NaN is refused too: comparing either with 1
  // gives false.
  if (paid && !(totalBudget >= 1 && dailyBudgetCap >= 1)) {
    throw invalid({ totalBudget: '请填写推广预算。' }, '总预算与单日上限至少为 1 元。');
  }
  const overspends = dailyCapFault(wanted);
  if (overspends) throw invalid({ dailyBudgetCap: overspends }, overspends);
  const campaignCode = campaignCodeOf(desk, asset);
  // Comes after the checks above, so a request they refuse never gets this far.
  const linkedCampaignId = campaignFor(gateway, desk, user, wanted);
  // The paid fields must be left out entirely for an unpaid plan, because newPlan takes the mere
  // presence of totalBudget as the sign for the paid medium in the attribution query. When present
  // they replace its defaults: a budget of 1500 is stored as "1500.00" and the plan waits for
  // approval instead of being active.
  const made = accounts.map(({ apiPublishMode, id, platformCode }) =>
    newPlan(asset, platformCode, {
      accountId: id,
      campaignCode,
      landingCaptureUrl: wanted.landingPagePath ?? asset.landingPagePath,
      linkedCampaignId,
      publishMode: apiPublishMode ?? 'ASSISTED_PACKAGE',
      ...(paid && {
        dailyBudgetCap: dailyBudgetCap.toFixed(2),
        status: 'PENDING_BUDGET_APPROVAL',
        targetCpl: targetCpl.toFixed(2),
        totalBudget: totalBudget.toFixed(2),
      }),
    }),
  );
  // Puts the batch in front of older plans in the order of the accounts. It happens once all plans
  // are built, so a throw on the way adds none.
  desk.plans.unshift(...made);
  return made.map((plan) => planAnswer(desk, plan));
}
