/*
 * Finds organic works with high engagement and turns them into proposals for paid promotion, which
 * an approver accepts or dismisses. A scan only adds pending proposals; a new paid plan comes into
 * being when one is approved. Both steps work on the tenant's desk, and the amounts set by the
 * scan are carried over into the plan.
 */
import { conflict } from '../../core/error';
import type { Gateway } from '../../core/types';
import { mediaApprovers, mediaRoot, mediaWriters } from './media-access';
import { entryOf, mediaBook } from './media-book';
import type { MediaDesk } from './media-book';
import { campaignCodeOf, expectUsable, isPaid, linkedCampaignOf, newPlan } from './new-plan';

const proposals = `${mediaRoot}/viral-boost-proposals`;

/** From here on, in per cent, a work is worth money */
const highEngagement = 8;

/** Works that do well by themselves, and the paid plans that may follow */
export function registerViralBoosts(gateway: Gateway): void {
  const book = gateway.part(mediaBook);

  gateway.post<never, { found: number }>(
    `${proposals}/scan`,
    ({ tenantId }) => {
      const found = scan(book.deskOf(tenantId));
      return { found };
    },
    mediaWriters,
  );

  gateway.post<{ approved: boolean; decisionNote: string }, { approved: boolean }>(
    `${proposals}/:id/decide`,
    ({ body: { approved }, params, tenantId }) => {
      const desk = book.deskOf(tenantId);
      const proposal = entryOf(desk.proposals, params.id);
      // A proposal is decided once; a second approval would otherwise add a second plan for the
      // same work.
      if (proposal.status !== 'PENDING_APPROVAL') {
        throw conflict('该追投建议已由他人处理，请核对最新状态。');
      }
      if (approved) {
        const asset = entryOf(desk.assets, proposal.assetId);
        const account = entryOf(desk.accounts, proposal.targetAdAccountId);
        // The account may have changed since the scan. A refusal here comes before any change, so
        // the proposal stays pending and can be decided later.
        expectUsable(desk, { accountId: account.id });
        desk.plans.unshift(
          newPlan(asset, account.platformCode, {
            accountId: account.id,
            campaignCode: campaignCodeOf(desk, asset),
            dailyBudgetCap: proposal.recommendedDailyCap,
            engineType: 'PAID_AD',
            linkedCampaignId: linkedCampaignOf(desk, asset),
            publishMode: account.apiPublishMode ?? 'ASSISTED_PACKAGE',
            targetCpl: '80.00',
            totalBudget: proposal.recommendedTotalBudget,
          }),
        );
      }
      proposal.status = approved ? 'APPROVED' : 'DISMISSED';
      return { approved };
    },
    mediaApprovers,
  );
}

/** Proposes each package once. */
function scan(desk: MediaDesk): number {
  // The first advertiser account that is not suspended pays for all proposals of this scan;
  // without one nothing is proposed.
  const [target] = desk.accounts.filter(
    ({ accountTier, lifecycleStatus }) =>
      accountTier === 'AD_ADVERTISER' && lifecycleStatus !== 'SUSPENDED',
  );
  if (!target) return 0;
  const before = desk.proposals.length;
  for (const { assetId, engagementPct = 0, engineType, releaseStage } of desk.plans) {
    const organic = !isPaid(desk, engineType) && releaseStage === 'PUBLIC_VISIBLE';
    // The threshold itself counts: 8 is proposed, 7.9 is not. A plan without a figure is taken as
    // 0 and skipped.
    if (!organic || engagementPct < highEngagement) continue;
    // Proposals of any status count, so a dismissed work is not proposed again. Because new ones
    // are pushed at once, two plans for the same asset also give one proposal within a single
    // scan.
    if (desk.proposals.some((proposal) => proposal.assetId === assetId)) continue;
    desk.proposals.push({
      assetId,
      engagementRatePct: engagementPct.toFixed(1),
      id: crypto.randomUUID(),
      recommendedDailyCap: '200.00',
      recommendedTotalBudget: '1000.00',
      status: 'PENDING_APPROVAL',
      targetAdAccountId: target.id,
    });
  }
  return desk.proposals.length - before;
}
