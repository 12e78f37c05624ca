/*
 * Counts the workspace records tied to an account and lists the accounts it could be merged into.
 * Both cope with no account chosen: the counts are 0 and the list is empty.
 */
import type { MediaAccount } from '@/api/agent/new-media/accounts';
import type { NewMediaWorkspace } from '@/api/agent/new-media/workspace';

/** What of the workspace belongs to an account */
export function accountLinkCounts(
  workspace: NewMediaWorkspace | undefined,
  account: Pick<MediaAccount, 'id'> | undefined,
) {
  // Most records name their account in accountId; boost proposals use targetAdAccountId, hence the
  // key parameter.
  const count = (records: readonly object[] | undefined, key = 'accountId') =>
    account && records
      ? records.filter((record) => (record as Record<string, unknown>)[key] === account.id).length
      : 0;
  const planCount = count(workspace?.distributionPlans);
  const leadCount = count(workspace?.commentLeadCaptures);
  const adCount =
    count(workspace?.adCampaignBindings) +
    count(workspace?.ocpaConversionPostbacks) +
    count(workspace?.viralBoostProposals, 'targetAdAccountId');
  // Two plans, one lead and three ad records give a total of 6.
  return { adCount, leadCount, planCount, total: planCount + leadCount + adCount };
}

/** Those that an account can be merged into */
export const sameMediaPlatformAccounts = (
  accounts: readonly MediaAccount[],
  account: MediaAccount | undefined,
): MediaAccount[] =>
  accounts.filter(
    ({ id, platformCode }) => account && platformCode === account.platformCode && id !== account.id,
  );
