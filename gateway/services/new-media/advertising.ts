/*
 * Registers the gateway routes that bind a distribution plan to an advertisement, book what it
 * spends, switch it on or off and record conversions. Each handler takes the tenant's desk, looks
 * up its records there and changes them in place, so later requests see the result. Spend sync and
 * switching work only after a binding has been pushed, because both go through remoteBinding.
 * Money is compared as whole cents in bigint and kept as text with two decimals. A plan carries
 * the approved total and the daily cap, its binding the daily budget that is actually run.
 */
import type {
  AdBindingWrite,
  ConversionPostbackWrite,
} from '../../../src/api/agent/new-media/advertising';
import { shanghaiToday } from '../../../src/shared/date-range';
import { conflict, invalid } from '../../core/error';
import { centsOf, groupedAmount, moneyText, sumOf } from '../../core/money';
import type { Gateway } from '../../core/types';
import { mediaRoot, mediaWriters } from './media-access';
import { entryOf, mediaBook } from './media-book';
import type { MediaDesk, StoredPlan } from './media-book';
import { expectApproved, expectUsable, isUnpublished } from './new-plan';

const plans = `${mediaRoot}/distribution-plans`;
const postbacks = `${mediaRoot}/ocpa-postbacks`;

/** Advertisements behind paid plans, what they spend, and the conversions that are told back */
export function registerAdvertising(gateway: Gateway): void {
  const book = gateway.part(mediaBook);

  /** What a plan has spent on its platform, in all and today */
  function spentBy({ spending }: StoredPlan) {
    // A day is a calendar day in Shanghai, not the last 24 hours: an entry of 15:30 UTC counts for
    // that date, one of 16:30 UTC already for the next.
    const today = shanghaiToday(gateway.clock.now());
    const sum = (entries: StoredPlan['spending']) => sumOf(entries.map(({ amount }) => amount));
    return {
      inAll: sum(spending),
      today: sum(spending.filter(({ at }) => shanghaiToday(at) === today)),
    };
  }

  /** What runs is what was approved, up to the money that was approved for it. */
  function expectStartable(desk: MediaDesk, plan: StoredPlan): void {
    expectUsable(desk, plan);
    expectApproved(entryOf(desk.assets, plan.assetId));
    const { inAll, today } = spentBy(plan);
    // The total is checked before the day, since waiting until tomorrow does not help a plan whose
    // whole budget is gone. Reaching a limit exactly is enough to stop: with 1000.00 approved and
    // 1000.00 spent, the plan cannot start.
    if (inAll >= centsOf(plan.totalBudget)) {
      throw conflict(
        `批准的总预算 ¥${groupedAmount(plan.totalBudget)} 已用完，不能继续投放；需要追加时请新建发布计划并重新报批。`,
      );
    }
    if (today >= centsOf(plan.dailyBudgetCap)) {
      throw conflict(
        `今日消耗已达日上限 ¥${groupedAmount(plan.dailyBudgetCap)}，请明日再恢复投放。`,
      );
    }
  }

  gateway.post<AdBindingWrite, { saved: boolean }>(
    `${plans}/:id/ad-binding`,
    ({ body, params, tenantId }) => {
      const desk = book.deskOf(tenantId);
      const plan = entryOf(desk.plans, params.id);
      // The push flag and the request ID are taken out here, or they would be stored in the
      // binding with the other fields. The two amounts come as numbers and are put back as text
      // below.
      const { bidCpaYuan, dailyBudgetYuan, pushToRemotePlatform, requestId: _id, ...fields } = body;
      // The condition is put as a negated "greater than", so that NaN is refused as well; a test
      // for "at most 0" would let it through.
      if (!(bidCpaYuan > 0 && dailyBudgetYuan > 0)) {
        throw invalid({ bidCpaYuan: '请填写出价。' }, '日预算与转化出价须大于 0 元。');
      }
      // The cap holds for every save, pushed or not. Rounding comes first, so the amount compared
      // is the amount stored: 200.004 becomes "200.00" and fits a cap of 200.00.
      expectWithinCap(plan, dailyBudgetYuan.toFixed(2));
      if (pushToRemotePlatform) expectPushable(plan, body);
      // A plan has one binding: if there is one it is updated further down, otherwise a new one is
      // added.
      const known = desk.bindings.find(({ planId }) => planId === plan.id);
      // What was paused stays so: only the first push starts it.
      const before = known?.remoteStatus ?? 'NOT_PUSHED';
      // By these ids the platform knows what it runs; until then they can be taken away.
      const ids = { ...(before !== 'NOT_PUSHED' && known), ...fields };
      // Before the first push the body alone counts, and an account that it leaves out becomes
      // null. After it, an ID missing from the body is taken from the stored binding, while one
      // that is sent replaces it.
      const { advertiserAccountId = null, externalAdgroupId, externalCampaignId } = ids;
      const starts = pushToRemotePlatform && before === 'NOT_PUSHED';
      if (starts) {
        // This may throw, so it stands before the first change: a refused start leaves plan and
        // binding as they were.
        expectStartable(desk, plan);
        // What runs is out, in the words that it has now.
        if (isUnpublished(plan)) plan.releaseStage = 'SUBMITTED';
      }
      // Both made-up IDs share the start of the plan's ID: a plan "3fa9c1d2…" gets AG-3FA9C1 and
      // CP-3FA9C1. An empty ID counts as missing and is filled in too.
      const serial = plan.id.slice(0, 6).toUpperCase();
      const binding: MediaDesk['bindings'][number] = {
        ...fields,
        advertiserAccountId,
        bidCpaYuan: bidCpaYuan.toFixed(2),
        dailyBudgetYuan: dailyBudgetYuan.toFixed(2),
        // The platform makes what is not there yet.
        externalAdgroupId: externalAdgroupId || (pushToRemotePlatform ? `AG-${serial}` : null),
        externalCampaignId: externalCampaignId || (pushToRemotePlatform ? `CP-${serial}` : null),
        planId: plan.id,
        remoteStatus: starts ? 'ENABLED' : before,
      };
      if (known) Object.assign(known, binding);
      else desk.bindings.push(binding);
      return { saved: true };
    },
    mediaWriters,
  );

  gateway.post<never, { spentAmount: string }>(
    `${plans}/:id/ad-spend-sync`,
    ({ params, tenantId }) => {
      const desk = book.deskOf(tenantId);
      const plan = entryOf(desk.plans, params.id);
      const binding = remoteBinding(desk, plan);
      const { inAll, today } = spentBy(plan);
      // The day's share is worked out from the binding's daily budget, which may be lower than the
      // plan's cap.
      const budget = centsOf(binding.dailyBudgetYuan);
      // Half of the day's budget has gone since somebody last looked, while it runs.
      const amount = least(budget / 2n, budget - today, centsOf(plan.totalBudget) - inAll);
      // The amount is zero or negative when the day or the total is used up, for example after the
      // daily budget was lowered below today's spending; then nothing is booked.
      if (binding.remoteStatus === 'ENABLED' && amount > 0n) {
        plan.spending.push({ amount: moneyText(amount), at: gateway.clock.now() });
      }
      // The sums are taken again, because the entry just added is missing from the earlier ones.
      const spent = spentBy(plan);
      const usedUp = spent.inAll >= centsOf(plan.totalBudget);
      const overDay = spent.today >= centsOf(plan.dailyBudgetCap);
      if (usedUp || overDay) {
        // The flag tells the two reasons apart: it is true when the daily cap is reached and false
        // when only the total is used up.
        Object.assign(plan, { circuitBreakerTriggered: overDay, status: 'PAUSED_OVER_BUDGET' });
        // A used-up total pauses the binding in any case, a reached daily cap only if the binding
        // asks for it.
        if (usedUp || binding.autoPauseOnBreaker) binding.remoteStatus = 'PAUSED';
      } else if (binding.remoteStatus === 'ENABLED') {
        // On the next day the platform goes on by itself.
        Object.assign(plan, { circuitBreakerTriggered: false, status: 'ACTIVE' });
      }
      return { spentAmount: moneyText(spent.today) };
    },
    mediaWriters,
  );

  gateway.post<{ enable: boolean; reason: string }, { enabled: boolean }>(
    `${plans}/:id/ad-remote-status`,
    ({ body, params, tenantId }) => {
      const desk = book.deskOf(tenantId);
      const plan = entryOf(desk.plans, params.id);
      const binding = remoteBinding(desk, plan);
      // Only switching on is checked, so a pushed advertisement can be paused whatever its plan
      // has spent. Both checks come before the plan is set to active, and pausing leaves the
      // plan's own status alone.
      if (body.enable) {
        expectStartable(desk, plan);
        expectWithinCap(plan, binding.dailyBudgetYuan);
        Object.assign(plan, { circuitBreakerTriggered: false, status: 'ACTIVE' });
      }
      binding.remoteStatus = body.enable ? 'ENABLED' : 'PAUSED';
      return { enabled: body.enable };
    },
    mediaWriters,
  );

  gateway.post<ConversionPostbackWrite, { id: string }>(
    postbacks,
    ({ body, tenantId }) => {
      const desk = book.deskOf(tenantId);
      const plan = entryOf(desk.plans, body.planId);
      const { attributionClickId, conversionEvent, conversionValueYuan } = body;
      if (!attributionClickId) throw invalid({ attributionClickId: '请填写点击归因 ID。' });
      const id = crypto.randomUUID();
      // The newest comes first. The delivery outcome is worked out while the record is being
      // built, so it is stored with its result.
      desk.postbacks.unshift({
        attributionClickId,
        conversionEvent,
        conversionValueYuan: conversionValueYuan.toFixed(2),
        deliveryStatus: deliver(desk, plan, attributionClickId),
        id,
        planId: plan.id,
      });
      return { id };
    },
    mediaWriters,
  );

  gateway.post<never, { id: string }>(
    `${postbacks}/:id/retry`,
    ({ params, tenantId }) => {
      const desk = book.deskOf(tenantId);
      const postback = entryOf(desk.postbacks, params.id);
      const plan = entryOf(desk.plans, postback.planId);
      // The same decision is made again with the account's present secrets. A postback that waited
      // for a token can get through once there is one; a click ID of the wrong form is rejected
      // again.
      postback.deliveryStatus = deliver(desk, plan, postback.attributionClickId);
      return { id: postback.id };
    },
    mediaWriters,
  );
}

/**
 * Math.min does not take bigint. Without a starting value reduce throws on an empty list, so at
 * least one amount must be passed.
 */
const least = (...amounts: bigint[]): bigint =>
  amounts.reduce((one, other) => (one < other ? one : other));

/**
 * A budget equal to the cap is allowed. The refusal is given both for the field and as the general
 * message.
 */
function expectWithinCap({ dailyBudgetCap }: StoredPlan, dailyBudget: string): void {
  if (centsOf(dailyBudget) <= centsOf(dailyBudgetCap)) return;
  const text = `日预算不能超过已报批的单日上限 ¥${groupedAmount(dailyBudgetCap)}。`;
  throw invalid({ dailyBudgetYuan: text }, text);
}

/** From here on it costs money. */
function expectPushable({ status }: StoredPlan, { advertiserAccountId }: AdBindingWrite): void {
  if (status === 'PENDING_BUDGET_APPROVAL' || status === 'BUDGET_RETURNED') {
    throw conflict('推广预算尚未批准，暂不能推送到广告平台；可取消推送，先保存绑定。');
  }
  // This looks at the body, not at the stored binding, so each push has to bring the account ID
  // even if an earlier one did. Saving without a push does not need it.
  if (!advertiserAccountId) {
    throw invalid(
      { advertiserAccountId: '请填写广告主账户 ID。' },
      '推送到广告平台需要广告主账户 ID。',
    );
  }
}

/**
 * A plan without a binding and one whose binding was never pushed are refused alike, so callers
 * get a binding that the platform knows.
 */
function remoteBinding({ bindings }: MediaDesk, { id }: StoredPlan) {
  const binding = bindings.find(({ planId }) => planId === id);
  if (binding && binding.remoteStatus !== 'NOT_PUSHED') return binding;
  throw conflict('请先保存绑定并推送到广告平台。');
}

/** Without a token it waits; the platform takes only ids that it can have given. */
function deliver({ accounts }: MediaDesk, { accountId }: StoredPlan, clickId: string) {
  const { secrets } = entryOf(accounts, accountId);
  const { AD_ACCESS_TOKEN, CONVERSION_API } = secrets.interfaces;
  if (!AD_ACCESS_TOKEN && !CONVERSION_API) return 'STORED_PENDING_TOKEN';
  // Nothing is sent from here; the form of the ID decides. It needs at least eight letters,
  // digits, underscores, dots or hyphens: "abc-1234" is acknowledged, "abc123" is rejected as too
  // short.
  return /^[\w.-]{8,}$/.test(clickId) ? 'DELIVERED_ACK' : 'REJECTED_BY_PLATFORM';
}
