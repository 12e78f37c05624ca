/*
 * Loads the published pool policy and runs the actions around it: publishing, previewing and
 * listing recycle runs. Reads and the count before a publish go through one step, whose busy flag
 * and error are shared with the drawer and the picker. A publish is handed to the pending write,
 * which reports it as saved, found by receipt or refused; a refusal may renew the record and the
 * open draft.
 */
import { computed, ref, shallowRef } from 'vue';

import { describeConfigurationError } from '@/api/configuration/configuration-error';
import {
  countPoolDueApi,
  getPoolPolicyApi,
  getPoolPolicyReceiptApi,
  listPoolRecycleRunsApi,
  previewCustomerPoolApi,
  publishPoolPolicyApi,
  type PoolPolicyRecord,
  type PoolPreviewPage,
  type PoolRecycleRun,
} from '@/api/configuration/pool-policy';
import { ask } from '@/components/desktop/confirm';
import { useDelayedBusy } from '@/components/state';
import type { PoolPolicy } from '@/shared/pool-policy';
import { renewAfterConflict } from '@/records/writes/keep-typed';
import { usePendingWrite } from '@/records/writes/use-pending-write';
import { useStep } from '@/records/use-step';

import { useSettingsRights } from '../settings-rights';

const describeRead = (failure: unknown) => describeConfigurationError(failure, 'read');

export type PoolPolicyState = ReturnType<typeof usePoolPolicy>;

/**
 * The published pool policy. A publish that failed locks the policy until its receipt was looked
 * up; nothing is sent again by itself.
 */
export function usePoolPolicy(options: {
  /** The draft has become the policy. */
  onPublished: () => void;
  /** Others published one meanwhile: says what they changed in the open draft. */
  onRenewed: (before: PoolPolicy, now: PoolPolicy) => string;
}) {
  const record = shallowRef<PoolPolicyRecord>();
  const step = useStep({ describe: describeRead });
  const { busy, failure: error, run, start, turns, visit } = step;
  const { check, info, submit, unconfirmed } = usePendingWrite({
    describe: describeConfigurationError,
    lookUp: ({ requestId }) => getPoolPolicyReceiptApi(requestId),
    missingText: '未发现当前账号上次发布回执；核对后可以重新编辑发布，不会自动重发。',
    // A receipt brings only the version here, so the record stays the old one until a refresh,
    // unlike after a saved answer.
    onFound({ version }) {
      options.onPublished();
      info.value = `上次发布已保存，版本 ${version}；请刷新核对。`;
    },
    onRefused: (failure) => renewAfterConflict(failure, error, renew),
    onSaved(answer) {
      record.value = answer;
      options.onPublished();
      info.value = `策略版本 ${answer.version} 已发布；预览不执行回收，自动执行由任务中心调度。`;
    },
    send: publishPoolPolicyApi,
    step,
  });

  const preview = shallowRef<PoolPreviewPage>();
  const previewOpen = ref(false);
  /** Read on demand only */
  const runs = shallowRef<readonly PoolRecycleRun[]>();
  // Shares error and turns with the main step but has its own busy flag, so reading the runs does
  // not make the policy unusable.
  const runsRead = useStep({ describe: describeRead, failure: error, turns });

  const { mayManage, mayPublish } = useSettingsRights();
  const usable = computed(() => Boolean(record.value) && !busy.value && !unconfirmed.value);
  /** The same for the eye: work that is done at once turns no control grey. */
  const slow = useDelayedBusy(busy);

  // Must come after runsRead is set up, because load touches its busy flag at once.
  void load();

  return {
    busy,
    check,
    current: visit,
    error,
    info,
    locked: computed(() => slow.value || !record.value || unconfirmed.value),
    mayManage,
    mayPublish,
    preview,
    previewOpen,
    publish,
    readRuns,
    readingRuns: runsRead.busy,
    record,
    refresh: () => !busy.value && load(),
    run,
    runs,
    showPreview,
    slow,
    unconfirmed,
    usable,
  };

  function load() {
    // Cleared by hand, or a runs read begun before the reload could still make readRuns return
    // early.
    runsRead.busy.value = false;
    return start(async (isCurrent) => {
      const answer = await getPoolPolicyApi();
      if (isCurrent()) record.value = answer;
    });
  }

  async function renew(): Promise<string | undefined> {
    const before = record.value;
    const answer = await getPoolPolicyApi();
    // If there was no record, or another one arrived during the read, this answer is dropped and
    // the draft is not merged.
    if (!before || record.value !== before) return undefined;
    // The record is replaced along with the merge, so the next publish expects the new version.
    record.value = answer;
    return options.onRenewed(before.policy, answer.policy);
  }

  async function publish(policy: PoolPolicy, reason: string) {
    if (!usable.value || !mayPublish.value || !record.value) return;
    // Built before the question is asked, so the expected version is that of the record the user
    // was looking at, even if the record changes while the dialog is open.
    const write = {
      expectedVersion: record.value.version,
      policy,
      reason: reason.trim(),
    };
    const isCurrent = visit();
    // Only an enabled policy needs the question; a disabled one is sent straight away.
    if (policy.enabled && !(await agreesToTake(policy))) return;
    if (isCurrent()) await submit(write);
  }

  /** Whoever is overdue already goes at once, with the next scan. */
  async function agreesToTake(policy: PoolPolicy): Promise<boolean> {
    // This general wording stays if the count fails, so the user is still asked. A count of 12
    // puts "12 个客户" into the question; a count of 0 empties the text, and the publish goes ahead
    // without asking.
    let taken = '已超过期限的客户';
    const counted = await run(
      async () => {
        const { count } = await countPoolDueApi(policy);
        taken = count > 0 ? `${count} 个客户` : '';
      },
      () => undefined,
    );
    if (counted && !taken) return true;
    return ask(
      '发布策略？',
      `按此策略，${taken}已达到回收阈值，下一次自动扫描会将其全部放入公海，原负责人可能失去访问权。`,
      { danger: true },
    );
  }

  async function showPreview(page = 1, size = 20) {
    if (busy.value || !mayManage.value) return;
    await run(async (isCurrent) => {
      const answer = await previewCustomerPoolApi('', page, size);
      if (!isCurrent()) return;
      preview.value = answer;
      previewOpen.value = true;
    });
  }

  async function readRuns() {
    if (runsRead.busy.value || !mayManage.value) return;
    await runsRead.run(async (isCurrent) => {
      const answer = await listPoolRecycleRunsApi();
      if (isCurrent()) runs.value = answer;
    });
  }
}
