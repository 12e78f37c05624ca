/*
 * Keeps the retention periods as text while they are edited and converts them when they are
 * checked or published. `show` fills the form from the current record, `renew` compares it with
 * newer rules, and `publish` passes policy and reason on. Closing is left to the caller, as
 * `publish` here does not touch `open`.
 */
import { reactive, ref } from 'vue';

import { keepTyped } from '@/records/writes/keep-typed';
import { INITIAL_RETENTION, retentionFault } from '@/shared/retention-policy';
import type { RetentionPolicy } from '@/shared/retention-policy';

import type { Governance } from './use-governance';

export type RetentionForm = ReturnType<typeof useRetentionForm>;

const LABELS = {
  attachmentRetentionDays: '软删除附件保留期',
  auditRetentionDays: '审计保留期',
  channelMessageRetentionDays: '渠道消息保留期',
  channelRecoveryDays: '消息正文删除后恢复期',
};

/**
 * The reason starts empty each time. In `renew` it is empty on both sides, so newer rules never
 * bring a change to it.
 */
const inputOf = (policy: RetentionPolicy) => ({
  attachmentRetentionDays: String(policy.attachmentRetentionDays),
  auditRetentionDays: String(policy.auditRetentionDays),
  channelMessageRetentionDays: String(policy.channelMessageRetentionDays),
  channelRecoveryDays: String(policy.channelRecoveryDays),
  reason: '',
});

/**
 * An empty field becomes 0 and text such as abc becomes NaN; judging them is left to the
 * validation.
 */
const policyOf = (input: ReturnType<typeof inputOf>): RetentionPolicy => ({
  attachmentRetentionDays: Number(input.attachmentRetentionDays),
  auditRetentionDays: Number(input.auditRetentionDays),
  channelMessageRetentionDays: Number(input.channelMessageRetentionDays),
  channelRecoveryDays: Number(input.channelRecoveryDays),
});

/** The retention rules as typed; they become numbers when they are published. */
export function useRetentionForm(options: { governance: () => Governance }) {
  const open = ref(false);
  const input = reactive(inputOf(INITIAL_RETENTION));

  return { close, faultOf, input, open, publish, renew, show };

  function show() {
    const { error, locked, mayPublish, record } = options.governance();
    if (!record.value || !mayPublish.value || locked.value) return;
    // Assigned into the same reactive object, so whatever is bound to the form keeps working.
    Object.assign(input, inputOf(record.value.policy));
    error.value = '';
    open.value = true;
  }

  function renew(before: RetentionPolicy, now: RetentionPolicy): string {
    return keepTyped({ base: inputOf(before), form: input, labels: LABELS, latest: inputOf(now) });
  }

  function close() {
    open.value = false;
  }

  function faultOf(period: keyof RetentionPolicy): string {
    // The whole form is converted at each call, so the fault follows what is typed at that moment.
    return retentionFault(policyOf(input), period);
  }

  function publish() {
    return options.governance().publish(policyOf(input), input.reason);
  }
}
