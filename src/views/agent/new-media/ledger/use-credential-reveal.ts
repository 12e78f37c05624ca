/*
 * Shows the credentials of one account after the user has given a reason. The bundle is held in
 * `bundle` alone and dropped by `forget`, which runs at each start and is also handed to the
 * workbench as `wipe`. Each account looked at is a turn of its own, so an answer that comes late
 * does not land in another account's dialog.
 */
import { shallowRef } from 'vue';

import { revealMediaAccountBundleApi } from '@/api/agent/new-media/accounts';
import type { CredentialBundle, MediaAccount } from '@/api/agent/new-media/accounts';
import { safeServerMessage } from '@/api/failures/request-error';
import { createTurns } from '@/shared/late-answers';

import type { Workbench } from '../workbench/use-workbench';
import { useWorkbenchForm } from '../workbench/use-workbench-form';

/** What an account signs in with, for as long as the dialog is open. */
export function useCredentialReveal(workbench: Workbench) {
  const { operations, pageErrorText, showPageError } = workbench;
  const account = shallowRef<MediaAccount>();
  const bundle = shallowRef<CredentialBundle>();
  const request = useWorkbenchForm(workbench, { empty: () => ({ reason: '' }) });
  /** One for each account that is looked at */
  const visits = createTurns();
  workbench.join({ wipe: forget });

  return {
    account,
    bundle,
    busy: operations.busy,
    close,
    form: request.form,
    open: request.open,
    reveal,
    start,
  };

  function start(chosen: MediaAccount): void {
    forget();
    pageErrorText.value = '';
    account.value = chosen;
    request.start();
  }

  function forget(): void {
    // Ended before the fields are emptied: a request still under way then finds its turn over and
    // leaves `bundle` alone.
    visits.end();
    bundle.value = undefined;
    account.value = undefined;
    request.fill({ reason: '' });
    request.open.value = false;
  }

  /** Everything else that should not stay goes with it. */
  async function close(): Promise<void> {
    // Goes through the workbench instead of calling `forget` directly, and only if the user agrees
    // to drop what was typed.
    if (await request.mayDrop()) workbench.clear();
  }

  async function reveal(): Promise<void> {
    const shown = account.value;
    if (!shown || operations.busy.value) return;
    const reason = request.form.reason.trim();
    if (!reason) return showPageError('请填写查看加密手机/邮箱/登录凭据的业务审计原因');
    // Taken before the request, so it stands for the account shown at the press. Both the answer
    // and the error ask it.
    const isShown = visits.current();
    pageErrorText.value = '';
    request.settle();
    await operations.run(
      async () => {
        const answer = await revealMediaAccountBundleApi(shown.id, reason);
        if (isShown()) bundle.value = answer;
      },
      (error) => {
        if (isShown()) showPageError(safeServerMessage(error, '解密查看媒体账号凭据失败'));
      },
    );
  }
}
