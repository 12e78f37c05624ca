/*
 * Takes an account out of the ledger, either by deleting it or by merging it into another of the
 * same platform. Both ways share `account`, the one being dealt with, and each has its own form
 * and its own action. Starting either one first forgets the other, so at most one is open through
 * these starts. After success the workspace is patched and everything is forgotten; after a
 * failure the current list decides whether the account is still there to work on.
 */
import { computed, shallowRef, watch } from 'vue';

import { deleteMediaAccountApi, mergeMediaAccountApi } from '@/api/agent/new-media/accounts';
import type { MediaAccount } from '@/api/agent/new-media/accounts';
import { advertises, STILL_ADVERTISES } from '@/api/agent/new-media/advertising-rules';
import { filledTexts } from '@/api/agent/new-media/media-request';
import { useScopedConfirmation } from '@/components/desktop/use-scoped-confirmation';
import { named } from '@/shared/named';

import type { Workbench } from '../workbench/use-workbench';
import { useWorkbenchAction } from '../workbench/use-workbench-action';
import { useWorkbenchForm } from '../workbench/use-workbench-form';
import { accountLinkCounts, sameMediaPlatformAccounts } from './account-links';
import { withMergedAccounts, withoutAccount } from './patched-accounts';

/**
 * A function, so that each form gets an object of its own; `MergeForm` takes its type from it.
 */
const emptyMerge = () => ({ reason: '', targetAccountId: '' });

export type MergeForm = ReturnType<typeof emptyMerge>;

/**
 * The whole account is kept for the messages. `send` takes only its id out and passes the rest on
 * as the request.
 */
interface Removal {
  account: MediaAccount;
  reason?: string;
}

/** An account is deleted when nothing belongs to it, and merged into another one otherwise. */
export function useAccountRemoval(workbench: Workbench) {
  const { pageErrorText, showPageError, workspace } = workbench;
  const account = shallowRef<MediaAccount>();
  const deletion = useWorkbenchForm(workbench, { empty: () => ({ reason: '' }) });
  const merge = useWorkbenchForm(workbench, { empty: emptyMerge });
  // Follows the workspace, so the candidates change with each read or patch.
  const targets = computed(() =>
    sameMediaPlatformAccounts(workspace.value?.platformAccounts ?? [], account.value),
  );

  const deleting = useWorkbenchAction(workbench, {
    done: (_answer, { account: { accountName, platformName } }) =>
      `已从台账删除冗余媒体账号【${platformName} · ${accountName}】。`,
    fallback: '删除媒体账号未完成',
    // An account missing from the list counts as deleted, answered in the shape `onSaved` expects.
    // Without a workspace the chain gives undefined, which is not taken for a deletion.
    found: ({ account: { id } }) =>
      workspace.value?.platformAccounts.every((one) => one.id !== id)
        ? { deletedAccountId: id }
        : undefined,
    onFailed: leaveWhatIsGone,
    onSaved: ({ deletedAccountId }) => {
      workbench.patch((before) => withoutAccount(before, deletedAccountId));
      forget();
    },
    send: ({ account: { id }, ...request }: Removal & { requestId: string }) =>
      deleteMediaAccountApi(id, request),
    toasts: true,
  });
  const merging = useWorkbenchAction(workbench, {
    done: (
      { migratedLeadsCount, migratedPlansCount, targetAccount },
      { account: { accountName } },
    ) =>
      `已将【${accountName}】单事务合并至同平台主号【${targetAccount?.accountName || '目标主号'}】（迁移分发计划 ${migratedPlansCount} 条、线索回流 ${migratedLeadsCount} 条）。`,
    fallback: '合并同平台媒体账号失败',
    onFailed: leaveWhatIsGone,
    // If the answer names no kept account, the patch just removes the source, and the message uses
    // a general word in place of the name.
    onSaved: (answer) => {
      workbench.patch((before) => withMergedAccounts(before, answer));
      forget();
    },
    send: ({
      account: { id },
      ...request
    }: Removal & { requestId: string; targetAccountId: string }) =>
      mergeMediaAccountApi(id, request),
    toasts: true,
  });
  workbench.join({ clear: forget });
  // One that a colleague has merged or deleted meanwhile is no choice any more.
  watch(targets, (left) => {
    // While the merge is locked the choice stays, even if the target has left the list, because a
    // request with it may already have been sent.
    const isLeft = left.some(({ id }) => id === merge.form.targetAccountId);
    if (!isLeft && !merging.locked.value) merge.form.targetAccountId = '';
  });
  // Ties the question to the account while the merge dialog is open; otherwise the value is false.
  const { confirm } = useScopedConfirmation(() => merge.open.value && account.value?.id);

  return {
    account,
    deleting,
    deletion,
    links: computed(() => accountLinkCounts(workspace.value, account.value)),
    merge,
    merging,
    startDeletion,
    startMerge,
    submitDeletion,
    submitMerge,
    targets,
  };

  // `begin` comes first, since it shuts both forms and would close the one just started.
  function startDeletion(chosen: MediaAccount): void {
    begin(chosen);
    deleting.restart();
    deletion.start();
  }

  /** Also from a deletion that is not possible */
  function startMerge(chosen: MediaAccount): void {
    begin(chosen);
    merging.restart();
    // Of several, one chosen by chance would take over an account of somebody else.
    const [target, ...others] = targets.value;
    merge.start({ targetAccountId: target && others.length === 0 ? target.id : '' });
  }

  // `forget` clears `account`, so the chosen one is set after it.
  function begin(chosen: MediaAccount): void {
    forget();
    pageErrorText.value = '';
    account.value = chosen;
  }

  function forget(): void {
    deletion.shut();
    merge.shut();
    account.value = undefined;
  }

  /** Somebody else was faster, which the page shows by now. */
  function leaveWhatIsGone(_failure: string, mayBeDone: boolean): void {
    // Kept in a constant because `forget` empties `account` before the message needs the name.
    // Nothing is done while the write may still have succeeded or the account is still listed.
    const shown = account.value;
    const { platformAccounts = [] } = workspace.value ?? {};
    if (!shown || mayBeDone || platformAccounts.some(({ id }) => id === shown.id)) return;
    forget();
    pageErrorText.value = `【${shown.accountName}】已由他人删除或合并，请核对最新台账。`;
  }

  async function submitDeletion(): Promise<void> {
    if (!account.value) return;
    const { reason } = deletion.form;
    await deleting.submit({ account: account.value, ...filledTexts({ reason }) });
  }

  function mayMerge(source: MediaAccount, target: MediaAccount): Promise<boolean> {
    const [from, into] = [source, target].map(({ accountName }) => `【${named(accountName)}】`);
    return confirm(
      `${from}的发布计划、线索与登录凭据将全部并入${into}，${from}随后删除。合并后不能撤销。`,
      { danger: true, okText: '确认合并' },
    );
  }

  /** An account that is out of use would take over advertisements that run. */
  function mergeFault(source: MediaAccount, { lifecycleStatus }: MediaAccount): string {
    // Refused only when both hold: the target is SUSPENDED and the source has advertisements. A
    // suspended target can still take over a source without any.
    const { adCampaignBindings } = workspace.value ?? {};
    const isRefused = lifecycleStatus === 'SUSPENDED' && advertises(adCampaignBindings, source);
    return isRefused ? `【${source.accountName}】${STILL_ADVERTISES}` : '';
  }

  async function submitMerge(): Promise<void> {
    if (!account.value || merging.busy.value) return;
    const { reason, targetAccountId } = merge.form;
    // Source, target and reason are read before the question is put, so what is sent is what the
    // user was asked about.
    const source = account.value;
    const target = targets.value.find(({ id }) => id === targetAccountId);
    if (!target) return showPageError('请选择同一平台下要保留的目标主账号');
    // Checked before the question, so nobody confirms a merge that is then refused.
    if (merging.refuse({ targetAccountId: mergeFault(source, target) })) return;
    // While nobody knows what became of it, the same press only finds out.
    if (!merging.locked.value && !(await mayMerge(source, target))) return;
    await merging.submit({ account: source, targetAccountId, ...filledTexts({ reason }) });
  }
}
