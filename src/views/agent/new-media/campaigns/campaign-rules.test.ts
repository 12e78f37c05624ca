/*
 * Checks the rules for distribution plans on plain objects, without a page or a gateway: what a
 * new plan proposes, what it sends, which plans wait for publishing and which actions a plan
 * offers. The builders asset, account, plan and workspace give usable defaults, and each case
 * overrides only what it is about. Their results are cast, so a rule that starts to read a further
 * field finds undefined here until the builder supplies it.
 */
import { expect, it } from 'vitest';

import type { MediaAccount } from '@/api/agent/new-media/accounts';
import type { ContentAsset } from '@/api/agent/new-media/content';
import type { DistributionPlan } from '@/api/agent/new-media/distribution';
import type { NewMediaWorkspace } from '@/api/agent/new-media/workspace';

import { publishedText } from './handoff/use-publish-by-hand';
import { emptyPlan, planOf, proposedPlan } from './plans/plan-form';
import { planActions, waitingPlans } from './plans/plan-rules';

/**
 * Passes the ad law check and is approved, but targets no platform, so it brings no accounts along
 * until a case names one.
 */
const asset = (id: string, own: Partial<ContentAsset> = {}) =>
  ({
    adLawPassed: true,
    approvalState: 'APPROVED',
    engineType: 'ORGANIC_KNOWLEDGE',
    id,
    landingPagePath: `/start?of=${id}`,
    primaryActionType: 'WATCH_DEMO',
    targetPlatforms: [],
    ...own,
  }) as unknown as ContentAsset;
/**
 * Supports the official interface but holds neither a grant nor a token, which is why a plan on it
 * offers authorise by default.
 */
const account = (id: string, own: Partial<MediaAccount> = {}) =>
  ({
    configuredSecretPurposes: [],
    id,
    lifecycleStatus: 'ACTIVE',
    officialOAuthSupported: true,
    platformCode: 'DOUYIN',
    ...own,
  }) as unknown as MediaAccount;
const plan = (own: Partial<DistributionPlan> = {}) =>
  ({
    accountId: 'a',
    engineType: 'ORGANIC_KNOWLEDGE',
    platformCode: 'DOUYIN',
    publishMode: 'ASSISTED_PACKAGE',
    releaseStage: 'PENDING_PUBLISH',
    status: 'ACTIVE',
    ...own,
  }) as DistributionPlan;
/**
 * The user may write and approve, so an action missing from an expected list is not missing for
 * want of these rights.
 */
const workspace = (own: Partial<NewMediaWorkspace>) =>
  ({
    contentAssets: [],
    distributionPlans: [],
    permissions: { canApprovePublish: true, canRevealSecrets: false, canWrite: true },
    platformAccounts: [],
    ...own,
  }) as unknown as NewMediaWorkspace;

// Organic content takes both active accounts on DOUYIN. Paid content takes none of the two, as
// each would cost money, but does take c, the only account on XIAOHONGSHU.
it.each([
  ['those on its platforms', 'ORGANIC_KNOWLEDGE', ['DOUYIN'], ['a', 'b']],
  ['none that costs money', 'PAID_AD', ['DOUYIN'], []],
  ['the only one that fits', 'PAID_AD', ['XIAOHONGSHU'], ['c']],
  ['none on other platforms', 'ORGANIC_KNOWLEDGE', [], []],
])('proposes for the only package %s', (_case, engineType, targetPlatforms, accountIds) => {
  // The package that failed the ad law check does not count, which leaves '1' as the only choice.
  // The suspended account is on DOUYIN too and must not turn up in any row.
  const source = workspace({
    contentAssets: [
      asset('unchecked', { adLawPassed: false }),
      asset('1', { engineType, targetPlatforms }),
    ],
    platformAccounts: [
      account('a'),
      account('gone', { lifecycleStatus: 'SUSPENDED' }),
      account('b'),
      account('c', { platformCode: 'XIAOHONGSHU' }),
    ],
  });
  expect(proposedPlan(source)).toMatchObject({
    accountIds,
    assetId: '1',
    landingPagePath: '/start?of=1',
    primaryActionType: 'WATCH_DEMO',
  });
  // With two usable packages there is nothing obvious to propose, so neither the package nor its
  // accounts are filled in.
  source.contentAssets.push(asset('2'));
  expect(proposedPlan(source)).toMatchObject({ accountIds: [], assetId: '' });
});

it('takes over the campaign of earlier plans, but not that of the website column', () => {
  const linked = { assetId: '1', linkedCampaignId: 'campaign' };
  const of = (campaignCode: string) =>
    proposedPlan(
      workspace({
        contentAssets: [asset('1')],
        distributionPlans: [plan({ ...linked, campaignCode })],
      }),
    );
  expect(of('mkt_1')).toMatchObject({
    autoCreateDraftCampaign: false,
    linkedCampaignId: 'campaign',
  });
  // The link to the campaign is the same as before and only the code differs, so it is the code
  // that keeps the link from being taken over and asks for a new draft.
  expect(of('mkt_portal_column')).toMatchObject({
    autoCreateDraftCampaign: true,
    linkedCampaignId: '',
  });
});

it('sends budgets only for paid content', () => {
  const source = workspace({
    contentAssets: [asset('free'), asset('paid', { engineType: 'PAID_AD' })],
  });
  // The blank path shows that it is left out instead of being sent as spaces. The daily cap of 300
  // and the target cost of 80 expected below come from emptyPlan.
  const form = { ...emptyPlan(), landingPagePath: ' ', totalBudget: 2000 };
  const free = planOf(source, { ...form, assetId: 'free' });
  // All three amounts become 0 for organic content, although the form still says 2000.
  expect(free).toMatchObject({ dailyBudgetCap: 0, targetCpl: 0, totalBudget: 0 });
  expect(free).not.toHaveProperty('landingPagePath');
  expect(planOf(source, { ...form, assetId: 'paid' })).toMatchObject({
    dailyBudgetCap: 300,
    targetCpl: 80,
    totalBudget: 2000,
  });
});

it('publishes at once only what waits for nothing but that', () => {
  // Each plan after the first departs from the default in one respect, so an id that slips through
  // names the rule that broke.
  const plans = [
    plan({ id: 'ready' }),
    plan({ id: 'unapproved', status: 'PENDING_BUDGET_APPROVAL' }),
    plan({ id: 'returned', status: 'BUDGET_RETURNED' }),
    plan({ id: 'paused', status: 'PAUSED_OVER_BUDGET' }),
    plan({ id: 'public', releaseStage: 'PUBLIC_VISIBLE' }),
    plan({ assetId: 'revised', id: 'in review' }),
    plan({ assetId: 'unfilmed', id: 'without video' }),
    plan({ accountId: 'gone', id: 'on an account out of use' }),
  ];
  // The ready plan names no asset, and its account a is not in this workspace. Neither holds it
  // back, whereas an asset under review or a suspended account does.
  const source = workspace({
    contentAssets: [
      asset('revised', { approvalState: 'PENDING_REVIEW' }),
      asset('unfilmed', { assetFormat: 'SHORT_VIDEO', hasPersistedVideo: false }),
    ],
    distributionPlans: plans,
    platformAccounts: [account('gone', { lifecycleStatus: 'SUSPENDED' })],
  });
  expect(waitingPlans(source).map(({ id }) => id)).toEqual(['ready']);
});

/**
 * In the table below engagement appears only together with these two fields. A grant or a stored
 * token then adds publish, and without either of them authorise stands in its place.
 */
const published = { externalDraftOrPostId: '7', publishMode: 'OAUTH_API' } as const;

it.each<[string, Partial<DistributionPlan>, Partial<MediaAccount>, string]>([
  ['by hand', {}, {}, 'extension phone receipt authorise'],
  [
    'by an authorised interface',
    published,
    { oauthGrant: { autoRefreshEnabled: true } },
    'extension phone receipt publish engagement',
  ],
  [
    'by a stored token',
    published,
    { configuredSecretPurposes: ['OAUTH_TOKEN'] },
    'extension phone receipt publish engagement',
  ],
  ['without an authorisation', published, {}, 'extension phone receipt authorise engagement'],
  [
    'waiting for its budget',
    { engineType: 'PAID_AD', status: 'PENDING_BUDGET_APPROVAL' },
    { officialOAuthSupported: false },
    'approve return receipt ads',
  ],
  [
    'in the column of the website',
    { campaignCode: 'mkt_portal_column', engineType: 'PAID_AD' },
    { officialOAuthSupported: false },
    'receipt',
  ],
])('a plan published %s offers its actions', (_case, own, owner, expected) => {
  const source = workspace({ platformAccounts: [account('a', owner)] });
  const keys = planActions(source, plan(own)).map(({ key }) => key);
  // Joining the keys checks their order along with their presence.
  expect(keys.join(' ')).toBe(expected);
});

// Each half of the sentence hangs on its own flag: the last row still passes a file name, yet no
// download is claimed because saved is false.
it.each([
  [true, true, '已复制标题与正文、触发下载成片 片.mp4，并为您打开【抖音】创作者发布页！'],
  [false, true, '触发下载成片 片.mp4，并为您打开【抖音】创作者发布页！'],
  [true, false, '已复制标题与正文，并为您打开【抖音】创作者发布页！'],
])('tells of publishing by hand only what was done (%s, %s)', (copied, saved, text) => {
  expect(publishedText({ copied, mediaFilename: '片.mp4', platformName: '抖音', saved })).toBe(
    text,
  );
});
