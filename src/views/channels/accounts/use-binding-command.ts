/*
 * Runs one command on one application from opening the dialog to its settled outcome. Opening
 * copies the present access lists into the form and into a base, submitting builds the body from
 * the form and the latest revision, and a pending write carries it from there. The base is what
 * the form is compared with, both to tell whether something was typed and to merge after a
 * conflict, so it has to be replaced together with the lists. List, step and info text come from
 * the shared work object.
 */
import { computed, reactive, ref } from 'vue';

import { answered } from '@/api/failures/answered';
import {
  BINDING_ACTION_LABELS,
  CHANNEL_BINDING_KIND_LABELS,
  replacementCandidates,
} from '@/api/channels/binding-rules';
import { channelBindingActionApi } from '@/api/channels/channel-management';
import type {
  ChannelBinding,
  ChannelBindingAction,
  ChannelBindingCommand,
  ChannelSecurityReceipt,
} from '@/api/channels/channel-management';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { describeChannelWrite } from '@/records/channels/channel-failures';
import { canManageBinding } from '@/records/channels/channel-rights';
import type { ChannelPeople } from '@/records/channels/use-channel-people';
import { RENEWED_TEXT } from '@/records/writes/keep-typed';
import { usePendingWrite } from '@/records/writes/use-pending-write';
import { sameContent } from '@/shared/same-content';

import { commandOutcomeText } from './binding-texts';
import { commandBody, commandFault, emptyCommand, renewedAccess } from './command-form';
import { DISCARDED_TEXT, settledByReceipt } from './channel-write';
import type { ChannelWork } from './channel-write';

/**
 * Action and id travel with the body, so that sending and the outcome text rely on what was
 * submitted and not on what the dialog shows by then.
 */
interface PendingBindingWrite {
  action: ChannelBindingAction;
  bindingId: string;
  body: Omit<ChannelBindingCommand, 'requestId'>;
}

/** One command on one application, asked for in a dialog. */
export function useBindingCommand(work: ChannelWork, people: ChannelPeople) {
  const { finish, guarded, info, list, reset, step } = work;
  const action = ref<ChannelBindingAction>();
  const bindingId = ref('');
  const form = reactive(emptyCommand());
  /** The form as it was before anything was typed. */
  let base = emptyCommand();

  const binding = list.latest(bindingId);

  const write = usePendingWrite<PendingBindingWrite, ChannelBinding, ChannelSecurityReceipt>({
    ...settledByReceipt(work),
    describe: describeChannelWrite,
    // Only a 409 means that the application has changed meanwhile; other refusals leave the form
    // and its base as they are.
    onRefused: (error) => (definiteFailureStatus(error) === 409 ? renew() : undefined),
    onSaved: (answer, sent) => finish(commandOutcomeText(sent.action, answer), answer),
    send: (sent) =>
      answered(
        channelBindingActionApi(sent.bindingId, sent.action, {
          ...sent.body,
          requestId: sent.requestId,
        }),
        ({ id }) => id === sent.bindingId,
      ),
  });

  const replacements = computed(() => {
    const candidates = binding.value
      ? replacementCandidates(list.bindings.value, binding.value)
      : [];
    return candidates.map(({ displayName, id, kind }) => ({
      label: `${displayName} · ${CHANNEL_BINDING_KIND_LABELS[kind]}`,
      value: id,
    }));
  });
  const fault = computed(() => (action.value ? commandFault(action.value, form) : ''));
  // A pending write counts as unsaved even when the form equals its base. The reactive form is
  // spread into a plain object for the comparison.
  const dirty = computed(
    () =>
      action.value !== undefined &&
      (write.pending.value !== undefined || !sameContent({ ...form }, base)),
  );

  return {
    action,
    binding,
    clear,
    dirty,
    fault,
    form,
    replacements,
    start,
    submit,
    title: computed(() => (action.value ? BINDING_ACTION_LABELS[action.value] : '账号操作')),
    write: { ...write, discard },
  };

  function start(target: ChannelBinding, wanted: ChannelBindingAction): Promise<void> {
    return guarded(() => {
      reset();
      if (!canManageBinding(target)) return;
      bindingId.value = target.id;
      // With the present lists in the base, a freshly opened dialog is not dirty, and a later
      // merge can tell the user's choice from what stood there before.
      base = { ...emptyCommand(), managerIds: target.managerIds, viewerIds: target.viewerIds };
      // Assigning into the reactive object keeps its identity, which the dialog is bound to.
      Object.assign(form, base);
      action.value = wanted;
      if (wanted === 'access') void people.load();
    });
  }

  async function submit(): Promise<void> {
    const { value: wanted } = action;
    if (!wanted || !binding.value || fault.value) return;
    const { id, revision } = binding.value;
    // The revision is that of the application as last read, so a new attempt after a conflict
    // carries the renewed one.
    const body = commandBody(wanted, form, revision);
    await write.submit({ action: wanted, bindingId: id, body });
  }

  /** Somebody else was faster: what was typed stays, above the application as it is now. */
  async function renew() {
    const reason = step.failure.value;
    // If the list could not be read again, the refusal stays as it was told, without claiming that
    // the form has been renewed.
    if (!(await list.reread()) || !binding.value) return;
    // This needs the old base, so it comes before the base is moved. With base [a], form [a, b]
    // and latest [a, c] the change is told once; afterwards the base is [a, c], the form is still
    // dirty, and a further conflict with the same lists does not repeat it.
    const changed = renewedAccess(form, base, binding.value, people.nameOf);
    const { managerIds, viewerIds } = binding.value;
    base = { ...base, managerIds, viewerIds };
    step.failure.value = `${reason}${RENEWED_TEXT}${changed}`;
  }

  function discard() {
    reset();
    info.value = DISCARDED_TEXT;
  }

  function clear() {
    // Without an action and an id there is neither a fault nor a dirty form. The form is emptied
    // too, so a typed secret does not outlast the dialog.
    action.value = undefined;
    bindingId.value = '';
    write.discard();
    base = emptyCommand();
    Object.assign(form, base);
  }
}
