/*
 * Carries out one command on one lead and tells the caller what came of it. `ask` either runs the
 * command at once or stores it and opens the question, and `confirm` then runs the stored one.
 * Both ways meet in `run`, where `useAskedAction` wraps the request made by `send`.
 */
import { computed, ref } from 'vue';

import {
  submitLeadManagementActionApi,
  submitLeadWorkflowActionApi,
  type LeadRecord,
} from '@/api/sales/leads';
import { message } from '@/components/controls';
import { useAskedAction } from '@/components/mobile/command';
import { isRetentionExpired } from '@/records/deleted-record';

import { LEAD_COMMANDS, leadConfirmation, type LeadCommand } from './lead-commands';

export type LeadCommandRun = ReturnType<typeof useLeadCommand>;

/** Confirms, drops, switches, deletes or restores a lead; all but the first after asking. */
export function useLeadCommand(options: {
  /** With the answer, when it is the lead as it is now. */
  onDone: (command: LeadCommand, record?: LeadRecord) => void;
  /** It can no longer be restored. */
  onExpired: () => void;
  record: () => LeadRecord | undefined;
  reload: () => unknown;
}) {
  const command = ref<LeadCommand>('delete');
  const action = useAskedAction({
    // An expired retention is reported and reloads the lead in any case; another refusal reloads
    // it only when `reread` is set.
    onRefused(error, { reread }) {
      const expired = isRetentionExpired(error);
      if (expired) options.onExpired();
      if (expired || reread) void options.reload();
    },
  });
  const { alert, busy, open } = action;

  return {
    alert,
    ask,
    busy,
    confirm: () => run(command.value),
    confirmation: computed(() => leadConfirmation(command.value, options.record())),
    open,
  };

  function ask(wanted: LeadCommand): void {
    if (busy.value) return;
    if (wanted === 'qualify') return void run(wanted);
    command.value = wanted;
    open.value = true;
  }

  async function run(wanted: LeadCommand): Promise<void> {
    // Read when the command runs, not when it was asked for, so `updatedAt` comes from the record
    // held at that moment.
    const lead = options.record()?.lead;
    if (!lead) return;
    await action.run(
      () => send(wanted, lead),
      (answer) => {
        void message.success(LEAD_COMMANDS[wanted].done);
        // An answer with another id or without `actions` still counts as success, but `onDone`
        // then gets no record to show.
        const isRecord = answer?.lead?.id === lead.id && Boolean(answer.actions);
        options.onDone(wanted, isRecord ? answer : undefined);
      },
    );
  }
}

function send(command: LeadCommand, { id, updatedAt }: LeadRecord['lead']): Promise<LeadRecord> {
  const { request: action } = LEAD_COMMANDS[command];
  return action === 'QUALIFY' || action === 'DISQUALIFY'
    ? submitLeadWorkflowActionApi(id, { action, expectedUpdatedAt: updatedAt })
    : submitLeadManagementActionApi(id, action, updatedAt);
}
