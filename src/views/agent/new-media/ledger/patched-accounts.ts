/*
 * Computes the workspace as it stands after a save, a deletion or a merge, as a new object that
 * leaves the given one untouched. Changed account lists pass through `withAccounts`, which keeps
 * the summary counts in step with the list. A merge is put together from the other two: the source
 * is taken out, the kept account saved, and then the plans and leads are rewritten.
 */
import type { AccountMergeResult, MediaAccount } from '@/api/agent/new-media/accounts';
import type { NewMediaWorkspace } from '@/api/agent/new-media/workspace';

/** What a write has changed, shown before the page has been read again */
function withAccounts(
  workspace: NewMediaWorkspace,
  platformAccounts: MediaAccount[],
): NewMediaWorkspace {
  // Counted afresh from the new list, so a changed state needs no adding or subtracting. The rest
  // of the summary stays as it was read.
  const inState = (state: string) =>
    platformAccounts.filter(({ lifecycleStatus }) => lifecycleStatus === state).length;
  return {
    ...workspace,
    platformAccounts,
    roiSummary: {
      ...workspace.roiSummary,
      activeAccountsCount: inState('ACTIVE'),
      healthWarningsCount: inState('WARNING'),
    },
  };
}

/** In the place of its older self, or first as a new one */
export function withSavedAccount(
  workspace: NewMediaWorkspace,
  saved: Partial<MediaAccount> | null | undefined,
): NewMediaWorkspace {
  // Too little to show as a row; the same object is handed back.
  if (!saved?.id || !saved.accountName) return workspace;
  const account = saved as MediaAccount;
  const accounts = workspace.platformAccounts;
  const known = accounts.some(({ id }) => id === account.id);
  return withAccounts(
    workspace,
    known ? accounts.map((one) => (one.id === account.id ? account : one)) : [account, ...accounts],
  );
}

export const withoutAccount = (workspace: NewMediaWorkspace, accountId: string) =>
  withAccounts(
    workspace,
    workspace.platformAccounts.filter(({ id }) => id !== accountId),
  );

/** Plans and leads of the merged account are those of the kept one. */
export function withMergedAccounts(
  workspace: NewMediaWorkspace,
  { deletedSourceAccountId, targetAccount }: AccountMergeResult,
): NewMediaWorkspace {
  const rest = withoutAccount(workspace, deletedSourceAccountId);
  if (!targetAccount) return rest;
  const { accountName, id: accountId } = targetAccount;
  // Id and name move together, because these records carry a copy of the account name. Records of
  // other accounts are passed on as they are.
  const moved = <T extends { accountId: string }>(records: readonly T[]) =>
    records.map((record) =>
      record.accountId === deletedSourceAccountId ? { ...record, accountId, accountName } : record,
    );
  return {
    ...withSavedAccount(rest, targetAccount),
    commentLeadCaptures: moved(rest.commentLeadCaptures ?? []),
    distributionPlans: moved(rest.distributionPlans),
  };
}
