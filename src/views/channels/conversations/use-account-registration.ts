/*
 * Runs the form that registers a channel account, from opening it to handing the new account to
 * the caller. Opening takes a snapshot of the accounts known by then. When a create request ends
 * without a definite answer, the account list is searched for a match that is not in the snapshot,
 * and a later submit searches before it creates again. Both the snapshot and the memory of an
 * unconfirmed attempt last until the form is opened again.
 */
import { reactive, ref, watch } from 'vue';

import { answered } from '@/api/failures/answered';
import { createChannelAccountApi, listChannelAccountsApi } from '@/api/channels/channel-management';
import type {
  ChannelAccount,
  ChannelAccountRegistration,
  ChannelPlatform,
} from '@/api/channels/channel-management';
import { describeRequestFailure, refusalDetail } from '@/api/failures/request-failure';
import { CRM_TAKEOVER_CONFIG } from '@/api/request';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { message } from '@/components/controls';
import { askToDrop } from '@/components/desktop/confirm';
import { LEAVE_QUESTION } from '@/records/channels/channel-failures';
import { canManageChannels } from '@/records/channels/channel-rights';
import { useStep } from '@/records/use-step';

const LONGEST_NAME = 120;

/** A new channel account, still without an application that serves it. */
export function useAccountRegistration(options: {
  knownAccounts: () => readonly ChannelAccount[];
  onRegistered: (account: ChannelAccount) => void;
  platform: () => ChannelPlatform;
}) {
  const open = ref(false);
  const form = reactive({ displayName: '', platform: options.platform() });
  const nameFault = ref('');
  const traceId = ref('');
  const step = useStep({ describe });
  // Accounts known when the form was opened. An older one with the same name and platform must not
  // be taken for the new one.
  let earlier: readonly ChannelAccount[] = [];
  let unconfirmed = false;

  // Losing the right to manage channels closes the form at once, without a question.
  watch(canManageChannels, (may) => !may && close());
  watch(form, () => (nameFault.value = ''));

  return {
    cancel,
    failure: step.failure,
    form,
    nameFault,
    open,
    saving: step.busy,
    start,
    submit,
    traceId,
  };

  function start() {
    if (!canManageChannels()) return;
    step.stop();
    Object.assign(form, { displayName: '', platform: options.platform() });
    nameFault.value = '';
    earlier = options.knownAccounts();
    unconfirmed = false;
    open.value = true;
  }

  async function submit(): Promise<void> {
    // Stops a second submit while the first is running, which could register the account twice.
    if (step.busy.value || !canManageChannels()) return;
    const displayName = form.displayName.trim();
    if (!displayName || displayName.length > LONGEST_NAME) {
      nameFault.value = '请输入 1–120 字的账号名称';
      return;
    }
    await step.run(async (isCurrent) => {
      // Name and platform are read before the first wait, so edits made during the request do not
      // change what is registered or searched for.
      const { platform } = form;
      const account = await register({ displayName, platform });
      if (!isCurrent()) return;
      close();
      message.success('账号已登记，状态为待账号接入');
      options.onRegistered(account);
    });
  }

  /** Without an answer it may stand all the same: that is looked up, so that none stands twice. */
  async function register(account: ChannelAccountRegistration): Promise<ChannelAccount> {
    // A failure of this search is thrown on purpose: as long as nobody knows whether the first
    // attempt stands, nothing new is created.
    const registered = unconfirmed ? await findRegistered(account) : undefined;
    if (registered) return registered;
    try {
      return await answered(
        createChannelAccountApi(account, CRM_TAKEOVER_CONFIG),
        ({ id }) => id !== undefined,
      );
    } catch (error) {
      // A definite refusal means there is nothing to look for.
      if (definiteFailureStatus(error) !== undefined) throw error;
      unconfirmed = true;
      // Here a failed search is swallowed, so that the user is told about the create request and
      // not about the search. The flag set above makes the next submit search first.
      const found = await findRegistered(account).catch(() => undefined);
      if (found) return found;
      throw error;
    }
  }

  async function findRegistered({ displayName, platform }: ChannelAccountRegistration) {
    const accounts = await answered(listChannelAccountsApi(CRM_TAKEOVER_CONFIG), Array.isArray);
    // With ids 1 and 2 known at opening and 1, 2 and 3 listed now, only 3 can match, and only with
    // the same trimmed name and platform.
    return accounts.find(
      (account) =>
        account.displayName === displayName &&
        account.platform === platform &&
        !earlier.some(({ id }) => id === account.id),
    );
  }

  // Asks only when a name has been typed; a blank form closes directly.
  async function cancel(): Promise<void> {
    if (!form.displayName.trim() || (await askToDrop(...LEAVE_QUESTION))) close();
  }

  function close() {
    open.value = false;
    form.displayName = '';
  }

  function describe(error: unknown): string {
    const failure = describeRequestFailure(error, { action: 'submit', surface: 'desktop-overlay' });
    // Set on each failure, so the trace id shown belongs to the latest one, or is empty if that
    // has none.
    traceId.value = failure.traceId ?? '';
    // An expired session leaves the form without a failure text of its own.
    if (failure.situation === 'session-expired') return '';
    return refusalDetail(failure) ?? failure.message;
  }
}
