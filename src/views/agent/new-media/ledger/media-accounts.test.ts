/*
 * Exercises the plain functions behind the account ledger: filtering, building request bodies from
 * the form, counting linked records, and patching the workspace after a write. Two fixtures feed
 * the tests: `account` builds one account from an id, and `workspace` ties a few records to
 * accounts a and b. No component or server is involved, so each expectation follows from the input
 * written next to it.
 */
import { expect, it } from 'vitest';

import type { MediaAccount } from '@/api/agent/new-media/accounts';
import type { NewMediaWorkspace } from '@/api/agent/new-media/workspace';

import { emptyAccountFilter, filterAccounts } from './account-filter';
import { changedAccountOf, emptyAccountForm, formOfAccount, newAccountOf } from './account-form';
import { accountLinkCounts } from './account-links';
import { withMergedAccounts, withSavedAccount } from './patched-accounts';

/**
 * `own` is spread last and so wins over the defaults: `account('b', { lifecycleStatus: 'WARNING'
 * })` differs from the others only in id, name and state.
 */
const account = (id: string, own: Partial<MediaAccount> = {}): MediaAccount => ({
  accountName: `账号${id}`,
  accountTier: 'KNOWLEDGE_IP',
  configuredSecretPurposes: [],
  dailyPostLimit: 3,
  healthWarnings: [],
  id,
  lifecycleStatus: 'ACTIVE',
  officialOAuthSupported: false,
  platformCode: 'ZHIHU',
  platformName: '知乎',
  postsTodayCount: 0,
  productLineCode: 'A',
  productLineName: '检测',
  ...own,
});

/**
 * Holds just a handful of workspace fields, hence the cast through `unknown`. A function under
 * test that starts to read another list needs it added here.
 */
const workspace = {
  adCampaignBindings: [{ accountId: 'a' }],
  commentLeadCaptures: [{ accountId: 'a', accountName: '账号a' }],
  distributionPlans: [{ accountId: 'a', accountName: '账号a' }, { accountId: 'b' }],
  ocpaConversionPostbacks: [{ accountId: 'a' }],
  platformAccounts: [account('a'), account('b', { lifecycleStatus: 'WARNING' })],
  roiSummary: { totalSpent: '0.00' },
  viralBoostProposals: [{ targetAdAccountId: 'b' }],
} as unknown as NewMediaWorkspace;

it('filters what is at hand', () => {
  const accounts = [
    account('a', { boundMobileMasked: '138****6021' }),
    account('b', { accountName: 'QC Notes', supportedFormats: 'VIDEO_ONLY' }),
  ];
  const found = (filter: object) =>
    filterAccounts(accounts, { ...emptyAccountFilter(), ...filter }).map(({ id }) => id);
  // The keyword is padded and in lower case, yet finds "QC Notes": blanks around it and case do
  // not matter.
  expect(found({ keyword: ' qc ' })).toEqual(['b']);
  expect(found({ keyword: '****60' })).toEqual(['a']);
  // Without a word about it an account takes both.
  expect(found({ format: 'ARTICLE_AND_VIDEO' })).toEqual(['a']);
  expect(found({ platformCode: 'DOUYIN' })).toEqual([]);
});

it('sends what was typed: a change clears texts, a new account leaves them out', () => {
  const form = { ...emptyAccountForm(), accountName: ' 质检 ', consultationEntry: ' ' };
  // A consultation entry of one blank counts as empty. The carrier is left out too until a mobile
  // number is typed, as the next expectation shows.
  expect(newAccountOf(form)).not.toHaveProperty('consultationEntry');
  expect(newAccountOf(form)).not.toHaveProperty('mobileCarrier');
  expect(newAccountOf({ ...form, plainMobile: '13800000000' })).toMatchObject({
    accountName: '质检',
    mobileCarrier: 'CHINA_TELECOM',
    plainMobile: '13800000000',
  });
  // An emptied text has to travel as '' in a change, since leaving it out would not tell the
  // server to clear it.
  expect(changedAccountOf(form)).toMatchObject({ consultationEntry: '', homepageUrl: '' });
  expect(changedAccountOf(form)).not.toHaveProperty('plainLoginCredential');
  expect(changedAccountOf(form)).not.toHaveProperty('platformCode');
  const cleared = { ...account('a'), entitySubject: '' };
  expect(formOfAccount(cleared, '')).toMatchObject({ entitySubject: '' });
});

it('counts what belongs to an account', () => {
  // For a, one campaign binding and one postback make adCount 2; with one lead and one plan the
  // total is 4. The boost proposal aims at b and is not counted.
  expect(accountLinkCounts(workspace, { id: 'a' })).toEqual({
    adCount: 2,
    leadCount: 1,
    planCount: 1,
    total: 4,
  });
  expect(accountLinkCounts(workspace, undefined).total).toBe(0);
});

it('shows a write before the next read', () => {
  // c is unknown and goes to the front. With a and c ACTIVE and b in WARNING, the counts become 2
  // and 1.
  const created = withSavedAccount(workspace, account('c'));
  expect(created.platformAccounts.map(({ id }) => id)).toEqual(['c', 'a', 'b']);
  expect(created.roiSummary).toMatchObject({ activeAccountsCount: 2, healthWarningsCount: 1 });
  // `toBe` asks for the very same object: an answer without a name must change nothing.
  expect(withSavedAccount(workspace, { id: 'c' })).toBe(workspace);

  const result = { deletedSourceAccountId: 'a', migratedLeadsCount: 1, migratedPlansCount: 1 };
  const merged = withMergedAccounts(workspace, { ...result, targetAccount: account('b') });
  expect(merged.platformAccounts.map(({ id }) => id)).toEqual(['b']);
  expect(merged.distributionPlans[0]).toEqual({ accountId: 'b', accountName: '账号b' });
  expect(merged.commentLeadCaptures?.[0]?.accountId).toBe('b');
  // Without a kept account in the answer, there is nobody to move the plan to, so it still names
  // a.
  expect(withMergedAccounts(workspace, result).distributionPlans[0]?.accountId).toBe('a');
});
