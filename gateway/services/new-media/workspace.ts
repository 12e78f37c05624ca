/*
 * Answers the workspace page with one large snapshot of a tenant's media desk. Stored records are
 * passed through the answer functions, which need the desk to look up related entries, while some
 * lists go out as they are. The user's rights are worked out first, since they are both part of
 * the answer and the measure for the to-do list. Counts and totals are computed from the same
 * lists at each request, so nothing here has to be kept in step.
 */
import type { AccountLifecycle } from '../../../src/api/agent/new-media/accounts';
import { FUNNEL_WINDOWS } from '../../../src/api/agent/new-media/funnels';
import type {
  NewMediaPermissions,
  NewMediaWorkspace,
} from '../../../src/api/agent/new-media/workspace';
import { maskValue } from '../../core/mask';
import { groupedAmount, moneyText, sumOf } from '../../core/money';
import { holdsButton } from '../../core/rights';
import type { Gateway, GatewayUser } from '../../core/types';
import { funnelOf } from './funnels';
import { mediaPage, mediaRoot } from './media-access';
import {
  accountAnswer,
  engineAnswer,
  leadAnswer,
  passportAnswer,
  planAnswer,
  withAccount,
} from './media-answers';
import { mediaBook } from './media-book';
import type { MediaDesk } from './media-book';
import { todosFor } from './todos';

/**
 * The desk is looked up within the handler, at each request, because it depends on the tenant that
 * asks.
 */
export function registerMediaWorkspace(gateway: Gateway): void {
  const book = gateway.part(mediaBook);
  gateway.get<never, NewMediaWorkspace>(
    `${mediaRoot}/workspace`,
    ({ tenantId, user }) => workspaceOf(gateway, book.deskOf(tenantId), user),
    mediaPage,
  );
}

function workspaceOf(gateway: Gateway, desk: MediaDesk, user: GatewayUser): NewMediaWorkspace {
  const permissions: NewMediaPermissions = {
    canApprovePublish: holdsButton(user, 'CRM_NEW_MEDIA_APPROVE'),
    canRevealSecrets: holdsButton(user, 'CRM_NEW_MEDIA_REVEAL'),
    canWrite: holdsButton(user, 'CRM_NEW_MEDIA_WRITE'),
  };
  const { accounts, assets, plans } = desk;
  // Computed once and used twice, for the list and for the counts. The figures thus agree with the
  // states the page shows, even where an answer's state differs from the stored one.
  const shownAccounts = accounts.map((account) => accountAnswer(desk, account));
  const inState = (state: AccountLifecycle) =>
    shownAccounts.filter(({ lifecycleStatus }) => lifecycleStatus === state).length;
  // Read once, so that all funnel windows end at the same moment and can be compared.
  const now = gateway.clock.now();
  // Some fields are taken out by destructuring before the rest is spread: a contact's value leaves
  // only in masked form, and a platform's authorises flag is dropped. An account that uses a
  // contact for both email and mobile counts once. A proposal's asset id is replaced by the title,
  // or by an empty text if the asset is gone. The total spent adds up every spending entry of all
  // plans before it is formatted.
  return {
    adCampaignBindings: desk.bindings.map((binding) => withAccount(desk, binding)),
    cohortFunnels: FUNNEL_WINDOWS.map((days) => funnelOf(desk, days, now)),
    commentLeadCaptures: desk.leads.map((lead) => leadAnswer(desk, lead)),
    companyName: desk.companyName,
    contactResources: desk.contacts.map(({ value, ...contact }) => ({
      ...contact,
      boundAccountCount: accounts.filter(({ boundEmailId, boundMobileId }) =>
        [boundEmailId, boundMobileId].includes(contact.id),
      ).length,
      maskedValue: maskValue(value),
    })),
    contentAssets: assets,
    controlledManifestVersion: '2.0.13',
    dictOptions: desk.options,
    distributionPlans: plans.map((plan) => planAnswer(desk, plan)),
    documentarySkill: desk.skill,
    flagshipTenant: desk.flagship,
    ocpaConversionPostbacks: desk.postbacks.map((postback) => withAccount(desk, postback)),
    permissions,
    platformAccounts: shownAccounts,
    platformCatalog: desk.platforms.map(({ authorises: _own, ...platform }) => platform),
    productLines: [...desk.productLines],
    retrospectives: desk.retrospectives,
    roiSummary: {
      activeAccountsCount: inState('ACTIVE'),
      healthWarningsCount: inState('WARNING'),
      pendingAssetApprovalsCount: assets.filter(
        ({ approvalState }) => approvalState === 'PENDING_REVIEW',
      ).length,
      pendingBudgetApprovalsCount: plans.filter(
        ({ status }) => status === 'PENDING_BUDGET_APPROVAL',
      ).length,
      totalSpent: groupedAmount(
        moneyText(sumOf(plans.flatMap(({ spending }) => spending.map(({ amount }) => amount)))),
      ),
    },
    sourceMaterials: desk.materials,
    topicBriefs: desk.briefs,
    unifiedTodos: todosFor(desk, permissions),
    videoEngineConfig: engineAnswer(desk),
    viralBoostProposals: desk.proposals.map(({ assetId, ...proposal }) => ({
      ...proposal,
      assetTitle: assets.find(({ id }) => id === assetId)?.title ?? '',
    })),
    visualPassports: desk.passports.map(passportAnswer),
  };
}
