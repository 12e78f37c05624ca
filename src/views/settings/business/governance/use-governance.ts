/*
 * Reads the tenant's retention rules and publishes changed ones. `load` and `renew` both read
 * through `readRules`, which refuses an answer for another tenant. `publish` checks and confirms,
 * then hands the write to `usePendingWrite`, whose callbacks put the answer into `record` or read
 * it again. Reads and writes share one error text, while `locked` covers loading, work and a write
 * still pending.
 */
import { computed, shallowRef } from 'vue';

import { describeConfigurationError } from '@/api/configuration/configuration-error';
import {
  getGovernanceApi,
  getGovernanceReceiptApi,
  publishGovernanceApi,
  type GovernanceRecord,
} from '@/api/configuration/governance';
import { ask } from '@/components/desktop/confirm';
import { getSessionTenant } from '@/framework/session/palisk-session';
import { renewAfterConflict } from '@/records/writes/keep-typed';
import { usePendingWrite } from '@/records/writes/use-pending-write';
import { useStep } from '@/records/use-step';
import { isValidRetention } from '@/shared/retention-policy';
import type { RetentionPolicy } from '@/shared/retention-policy';

import { useSettingsRights } from '../settings-rights';

export type Governance = ReturnType<typeof useGovernance>;

/**
 * The tenant's retention rules. A publish without an answer locks them until its receipt was
 * looked up; it is sent again only as it was.
 */
export function useGovernance(options: {
  /** Others published rules meanwhile: says what they changed in the open form. */
  onRenewed: (before: RetentionPolicy, now: RetentionPolicy) => string;
  /** The open form is published. */
  onSettled: () => void;
}) {
  const record = shallowRef<GovernanceRecord>();
  const describeRead = (failure: unknown) => describeConfigurationError(failure, 'read');
  const reads = useStep({ describe: describeRead });
  const { busy: loading, failure: error } = reads;
  // Takes over the failure of `reads`, so the page has one place for errors whichever of the two
  // fails.
  const step = useStep({ describe: describeRead, failure: error });
  const { busy, run: work, visit } = step;
  const { check, discard, info, pending, receiptMissing, retry, submit } = usePendingWrite({
    describe: describeConfigurationError,
    lookUp: ({ requestId }) => getGovernanceReceiptApi(requestId),
    missingText: '未发现原请求，请核对后再手动重试。',
    async onFound() {
      options.onSettled();
      info.value = '原请求已发布，请刷新查看当前规则。';
      await load();
    },
    // Gives `renew` as the way to fetch the newer rules, so that the open form can be brought up
    // to date with them.
    onRefused: (failure) => renewAfterConflict(failure, error, renew),
    onSaved(answer) {
      record.value = answer;
      options.onSettled();
      info.value = '保留规则已发布。已有已删除附件继续使用删除时保存的清理时间。';
    },
    send: publishGovernanceApi,
    step,
  });

  const { mayPublish } = useSettingsRights();
  const locked = computed(() => loading.value || busy.value || Boolean(pending.value));

  // The first read starts as soon as the composable is set up.
  void load();

  return {
    busy,
    check,
    discard,
    error,
    info,
    load,
    loading,
    locked,
    mayPublish,
    pending,
    publish,
    receiptMissing,
    record,
    retry,
    visit,
    work,
  };

  function load() {
    return reads.start(
      async (isCurrent) => {
        const answer = await readRules();
        if (isCurrent()) record.value = answer;
      },
      (failure) => {
        // Old rules are dropped after a failed read, and without a record `publish` does nothing.
        record.value = undefined;
        error.value = describeRead(failure);
      },
    );
  }

  async function readRules(): Promise<GovernanceRecord> {
    const answer = await getGovernanceApi();
    // Thrown rather than returned, so that it takes the same path as a failed request.
    if (answer.tenantId !== getSessionTenant()) throw new Error('Rules of another tenant');
    return answer;
  }

  async function renew(): Promise<string | undefined> {
    const before = record.value;
    const answer = await readRules();
    // If nothing was held before, or the record was replaced during the read, this answer is
    // ignored and the form is not told.
    if (!before || record.value !== before) return undefined;
    record.value = answer;
    return options.onRenewed(before.policy, answer.policy);
  }

  async function publish(policy: RetentionPolicy, reason: string) {
    if (!record.value || !mayPublish.value || locked.value) return;
    if (!isValidRetention(policy) || !reason.trim()) {
      error.value = '请填写合法保留期和修改理由。';
      return;
    }
    // The version is fixed before the question, so what is confirmed is a change to the rules that
    // were on screen.
    const write = {
      expectedVersion: record.value.version,
      policy,
      reason: reason.trim(),
    };
    const isLatest = reads.visit();
    const confirmed = await ask(
      '发布本租户保留规则？',
      '更新附件/消息治理规则与此后正文删除的恢复期；已有删除批次的恢复截止不变，不自动删除文件、消息或系统日志。',
    );
    // The turn and the right are checked again because both may be lost while the question stands
    // open.
    if (confirmed && isLatest() && mayPublish.value) await submit(write);
  }
}
