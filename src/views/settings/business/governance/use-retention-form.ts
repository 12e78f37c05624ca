import { reactive, ref } from 'vue';

import type { Governance } from './use-governance';

export type RetentionForm = ReturnType<typeof useRetentionForm>;

/** The retention rules as typed; they become numbers when they are published. */
export function useRetentionForm(options: { governance: () => Governance }) {
  const open = ref(false);
  const input = reactive({
    attachmentRetentionDays: '365',
    auditRetentionDays: '730',
    channelMessageRetentionDays: '365',
    channelRecoveryDays: '30',
    reason: '',
  });

  return { close, input, open, publish, show };

  function show() {
    const { error, locked, mayPublish, record } = options.governance();
    if (!record.value || !mayPublish.value || locked.value) return;
    const { policy } = record.value;
    input.attachmentRetentionDays = String(policy.attachmentRetentionDays);
    input.auditRetentionDays = String(policy.auditRetentionDays);
    input.channelMessageRetentionDays = String(policy.channelMessageRetentionDays);
    input.channelRecoveryDays = String(policy.channelRecoveryDays);
    input.reason = '';
    error.value = '';
    open.value = true;
  }

  function close() {
    open.value = false;
  }

  function publish() {
    const policy = {
      attachmentRetentionDays: Number(input.attachmentRetentionDays),
      auditRetentionDays: Number(input.auditRetentionDays),
      channelMessageRetentionDays: Number(input.channelMessageRetentionDays),
      channelRecoveryDays: Number(input.channelRecoveryDays),
    };
    return options.governance().publish(policy, input.reason);
  }
}
