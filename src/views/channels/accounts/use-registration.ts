/*
 * Keeps the form with which a channel application is registered, for a new account or for one that
 * exists, and sends it as a pending write. Opening it resets the whole page first, draws fresh ids
 * and reads the accounts that can be joined. Picking an account adapts name and kind, and a form
 * with a fault is not sent. A saved binding goes to the page's finish, which resets everything,
 * puts the binding into the list and loads that again. The form, the ids and the open flag belong
 * to one opening and are shared by all steps.
 */
import { computed, reactive, ref, shallowRef, watch } from 'vue';

import { answered } from '@/api/failures/answered';
import { createChannelBindingApi, listChannelAccountsApi } from '@/api/channels/channel-management';
import type {
  ChannelAccount,
  ChannelBinding,
  ChannelBindingRegistration,
  ChannelSecurityReceipt,
} from '@/api/channels/channel-management';
import {
  composeFailureText,
  salesFailureReason,
  withDiagnosticId,
} from '@/api/failures/failure-text';
import { CRM_TAKEOVER_CONFIG } from '@/api/request';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { describeChannelRead, describeChannelWrite } from '@/records/channels/channel-failures';
import { usePendingWrite } from '@/records/writes/use-pending-write';
import { useStep } from '@/records/use-step';
import { createUuid } from '@/shared/random';
import { sameContent } from '@/shared/same-content';

import { commandOutcomeText } from './binding-texts';
import { DISCARDED_TEXT, settledByReceipt } from './channel-write';
import type { ChannelWork } from './channel-write';
import {
  accountsToJoin,
  emptyRegistration,
  kindFor,
  registeredNote,
  registrationFault,
  toRegistration,
} from './registration-form';

const newIds = () => ({ accountId: createUuid(), bindingId: createUuid() });

/** A new application, with its account or for one that exists. */
export function useRegistration(work: ChannelWork) {
  const { finish, guarded, info, list, reset } = work;
  const open = ref(false);
  const form = reactive(emptyRegistration());
  const registered = shallowRef<readonly ChannelAccount[]>([]);
  const reads = useStep({ describe: describeChannelRead });
  // Drawn once per opening and not per submit, so a second try of the same form names the same
  // account and binding.
  let ids = newIds();

  const write = usePendingWrite<
    Omit<ChannelBindingRegistration, 'requestId'>,
    ChannelBinding,
    ChannelSecurityReceipt
  >({
    ...settledByReceipt(work),
    describe: describeRegistration,
    onSaved: (binding) => finish(commandOutcomeText('create', binding), binding),
    // The binding id was chosen here, so the answer is compared with it: one about another binding
    // does not pass the check.
    send: (registration) =>
      answered(
        createChannelBindingApi(registration, CRM_TAKEOVER_CONFIG),
        ({ id }) => id === registration.bindingId,
      ),
  });

  const accounts = computed(() => accountsToJoin(list.bindings.value, registered.value));
  const fault = computed(() => registrationFault(form, accounts.value));
  const note = computed(() => registeredNote(form, list.bindings.value));
  watch(() => form.accountId, suitAccount);
  // A write that is still pending counts as unsaved work even when the form equals an empty one. A
  // closed form is not dirty, whatever it holds.
  const dirty = computed(
    () =>
      open.value &&
      (write.pending.value !== undefined || !sameContent({ ...form }, emptyRegistration())),
  );

  return {
    accounts,
    accountsFailure: reads.failure,
    clear,
    dirty,
    fault,
    form,
    note,
    open,
    start,
    submit,
    write: { ...write, discard },
  };

  // The reset has to come first: it runs clear, which would close and empty a form that was opened
  // before it.
  function start(): Promise<void> {
    return guarded(() => {
      reset();
      ids = newIds();
      open.value = true;
      void readAccounts();
    });
  }

  /** Without them an application can still join the accounts that have one. */
  function readAccounts() {
    return reads.start(async (isCurrent) => {
      const answer = await answered(listChannelAccountsApi(), Array.isArray);
      if (isCurrent()) registered.value = answer;
    });
  }

  /** An application is of the same platform as the account that it joins. */
  function suitAccount(accountId: string) {
    // A name that was typed stays, and only an empty one is filled from the account. An id that is
    // not among the accounts, such as that of an emptied form, changes nothing.
    const joined = accounts.value.find(({ id }) => id === accountId);
    if (!joined) return;
    form.displayName ||= joined.displayName;
    form.kind = kindFor(joined.platform, form.kind);
  }

  async function submit(): Promise<void> {
    if (!fault.value) await write.submit(toRegistration(form, ids));
  }

  // The text is set after the reset because the reset empties info.
  function discard() {
    reset();
    info.value = DISCARDED_TEXT;
  }

  function clear() {
    open.value = false;
    reads.stop();
    write.discard();
    Object.assign(form, emptyRegistration());
  }
}

/**
 * A definite refusal is told with its reason. When the outcome is open, the general text stays and
 * only the diagnostic id is added.
 */
function describeRegistration(error: unknown): string {
  const reason = salesFailureReason(error);
  const text = describeChannelWrite(error);
  const refused = definiteFailureStatus(error) !== undefined;
  return refused ? composeFailureText('', reason, text) : withDiagnosticId(text, reason.traceId);
}
