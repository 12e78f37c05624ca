/*
 * Records what became of a published plan: its stage, post id and link, the review minutes, and
 * further visits, demos and deals. openReceipt notes the plan's id and starts the form from what
 * is stored; saveReceipt checks the form against the plan and submits it. The plan is found by
 * that id in the current workspace, so the checks compare with the latest read and not with the
 * plan that was clicked.
 */
import { computed, ref } from 'vue';

import type { DistributionPlan, ReleaseStage } from '@/api/agent/new-media/distribution';
import { filledTexts } from '@/api/agent/new-media/media-request';
import { updatePlanReleaseStageApi } from '@/api/agent/new-media/plans';
import type { PublishReceipt } from '@/api/agent/new-media/plans';
import type { NewMediaWorkspace } from '@/api/agent/new-media/workspace';

import type { Workbench } from '../../workbench/use-workbench';
import { useWorkbenchAction } from '../../workbench/use-workbench-action';
import { useWorkbenchForm } from '../../workbench/use-workbench-form';
import { excessFaults, receiptFields } from './receipt-fields';

/**
 * The deltas start at 0, which changes() takes as nothing newly counted.
 */
const emptyReceipt = () => ({
  attendedDemosDelta: 0,
  closedDealsDelta: 0,
  externalDraftOrPostId: '',
  externalPostUrl: '',
  manualReviewMinutes: 5,
  releaseStage: 'PUBLIC_VISIBLE' as ReleaseStage,
  validVisitsDelta: 0,
});

export type ReceiptForm = ReturnType<typeof emptyReceipt>;

/** What really became of a published work; its numbers add to those before. */
export function usePlanReceipt(workbench: Workbench) {
  const planId = ref('');
  // Takes the read as a parameter because stored is handed one, while the computed plan below uses
  // the current workspace.
  const planIn = (read: NewMediaWorkspace | undefined) =>
    read?.distributionPlans.find(({ id }) => id === planId.value);
  const plan = computed(() => planIn(workbench.workspace.value));
  const receipt = useWorkbenchForm(workbench, {
    empty: emptyReceipt,
    labels: { externalDraftOrPostId: '作品 ID', externalPostUrl: '作品链接' },
    stored(read) {
      // A plan that the read does not contain gives undefined. The deltas are not part of the
      // result, since a plan stores sums and not the last addition.
      const stands = planIn(read);
      return stands && statedOf(stands);
    },
  });
  const { form } = receipt;
  /** Names the plan: what is counted there adds up. */
  const subject = ref('');

  const saving = useWorkbenchAction(workbench, {
    done: () => '发布四态回执与有效访问/到场指标已更新。',
    fallback: '更新发布回执状态失败',
    fields: receipt,
    onSaved: receipt.shut,
    // The id is split off because it travels as an argument of its own and does not belong in the
    // receipt.
    send: ({ planId: id, ...sent }: PublishReceipt & { planId: string }) =>
      updatePlanReleaseStageApi(id, sent),
  });

  return {
    close: receipt.close,
    fields: computed(() => receiptFields(plan.value)),
    form,
    open: receipt.open,
    openReceipt,
    saveReceipt,
    saving,
    subject,
  };

  function openReceipt(chosen: DistributionPlan): void {
    workbench.pageErrorText.value = '';
    saving.restart();
    planId.value = chosen.id;
    // Copied as text from the chosen plan, so a later read does not change the heading of an open
    // dialog.
    subject.value = `${chosen.platformName} · ${chosen.accountName} · ${chosen.assetTitle}`;
    receipt.start(statedOf(chosen));
  }

  async function saveReceipt(): Promise<void> {
    if (saving.busy.value) return;
    const { externalDraftOrPostId, externalPostUrl, ...counted } = form;
    // Blank texts are left out of the request here; changes() puts them back as empty strings for
    // its comparison.
    const sent = { ...counted, ...filledTexts({ externalDraftOrPostId, externalPostUrl }) };
    // Both checks need the plan and an unlocked action. Where either is lacking, the form goes
    // straight on to submit.
    if (!saving.locked.value && plan.value) {
      if (saving.refuse(excessFaults(plan.value, form))) return;
      if (!changes(plan.value, sent)) {
        return workbench.showPageError('回执没有任何变化，请先修改状态、链接或数量。');
      }
    }
    await saving.submit({ ...sent, planId: planId.value });
  }
}

/** What a receipt says anew each time, beside what it counts */
function statedOf(plan: DistributionPlan): Partial<ReceiptForm> {
  // A stored stage is taken over only together with a post link. A plan that has a stage but no
  // link opens with PUBLIC_VISIBLE proposed. Review minutes of 0 are kept, as ?? replaces only
  // null and undefined.
  const published = plan.externalPostUrl && plan.releaseStage;
  return {
    externalDraftOrPostId: plan.externalDraftOrPostId ?? '',
    externalPostUrl: plan.externalPostUrl ?? '',
    manualReviewMinutes: plan.manualReviewMinutes ?? 5,
    releaseStage: published || 'PUBLIC_VISIBLE',
  };
}

type Sent = Omit<PublishReceipt, 'requestId'>;

/** Whether a receipt says anything that the plan does not show yet */
function changes(plan: DistributionPlan, receipt: Sent): boolean {
  // The deltas are taken out because they are measured against 0, the rest against the plan.
  const { attendedDemosDelta, closedDealsDelta, validVisitsDelta, ...rest } = receipt;
  // What is left out was taken away.
  const stated = { externalDraftOrPostId: '', externalPostUrl: '', ...rest };
  // A value the plan lacks is read as an empty string. Clearing a stored link 'x' compares '' with
  // 'x' and is a change; leaving an absent link empty compares '' with '' and is none. The
  // proposed 5 minutes against a plan without minutes compare 5 with '' and count as a change.
  return (
    [attendedDemosDelta, closedDealsDelta, validVisitsDelta].some((change) => change !== 0) ||
    (Object.keys(stated) as (keyof typeof stated)[]).some(
      (key) => stated[key] !== (plan[key] ?? ''),
    )
  );
}
