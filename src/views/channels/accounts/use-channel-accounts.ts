import { computed, onDeactivated, onScopeDispose, ref, watch } from 'vue';
import { useRoute } from 'vue-router';

import type { ChannelBinding, ChannelBindingAction } from '@/api/channels/channel-management';
import { message } from '@/components/controls';
import { describeChannelWrite, LEAVE_QUESTION } from '@/records/channels/channel-failures';
import { useChannelPeople } from '@/records/channels/use-channel-people';
import { useDropGuard } from '@/records/desktop/use-drop-guard';
import { useListLink } from '@/records/desktop/use-list-link';
import { useStep } from '@/records/use-step';

import type { ChannelWork } from './channel-write';
import { useBindingCommand } from './use-binding-command';
import { useBindingList } from './use-binding-list';
import { useBindingView } from './use-binding-view';
import { useRegistration } from './use-registration';

export type ChannelAccountsPage = ReturnType<typeof useChannelAccounts>;

/** The channel settings: all applications, and the one that is open in a drawer or a dialog. */
export function useChannelAccounts() {
  const info = ref('');
  const list = useBindingList();
  const step = useStep({ describe: describeChannelWrite });
  const work: ChannelWork = {
    finish,
    guarded: (job) => guard.guarded(job),
    info,
    list,
    reset,
    step,
  };
  const people = useChannelPeople();
  const command = useBindingCommand(work, people);
  const registration = useRegistration(work);
  const view = useBindingView(work, people);

  const open = computed(
    () =>
      registration.open.value ||
      command.action.value !== undefined ||
      view.binding.value !== undefined,
  );
  /** What is open waits for its answer, or for somebody to look what became of it. */
  const unconfirmed = computed(
    () => registration.write.unconfirmed.value || command.write.unconfirmed.value,
  );
  const guard = useDropGuard({
    busy: () => step.busy.value,
    dirty: () => registration.dirty.value || command.dirty.value,
    open: () => open.value,
    questions: { drop: LEAVE_QUESTION, leave: LEAVE_QUESTION },
    recordKeys: [],
    reset,
  });

  const route = useRoute();
  const link = useListLink({ follow: () => void followLink(), keys: ['accountId'] });
  watch(list.bindings, followLink);

  // Typed secrets do not outlive the visit, though the tab does.
  onDeactivated(reset);
  onScopeDispose(reset);

  return {
    act,
    close,
    command,
    failure: step.failure,
    info,
    list: { ...list, refresh },
    open,
    people,
    registration,
    step,
    unconfirmed,
    view,
  };

  /** A link names the account that is to be looked after. */
  async function followLink(): Promise<void> {
    const { accountId } = route.query;
    const linked = list.bindings.value.find((binding) => binding.accountId === accountId);
    if (!linked) return;
    await link.leave();
    await view.show(linked);
  }

  function act(binding: ChannelBinding, key: string): Promise<void> {
    return key === 'view'
      ? view.show(binding)
      : command.start(binding, key as ChannelBindingAction);
  }

  /** By the user: not while the outcome of what was sent is open. */
  async function close(): Promise<void> {
    if (unconfirmed.value) message.warning('结果未确认，请先核对原请求。');
    else await guard.guarded(reset);
  }

  function refresh(): Promise<boolean> {
    info.value = '';
    return list.load();
  }

  function reset() {
    step.stop();
    info.value = '';
    registration.clear();
    command.clear();
    view.clear();
  }

  function finish(text: string, changed?: ChannelBinding) {
    reset();
    if (changed) list.put(changed);
    info.value = text;
    void list.load();
  }
}
