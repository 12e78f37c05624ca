import { ref } from 'vue';

import type { DistributionPlan, ReleaseStage } from '@/api/agent/new-media/distribution';
import { filledTexts } from '@/api/agent/new-media/media-request';
import { updatePlanReleaseStageApi } from '@/api/agent/new-media/plans';
import type { PublishReceipt } from '@/api/agent/new-media/plans';

import type { Workbench } from '../../workbench/use-workbench';
import { useWorkbenchAction } from '../../workbench/use-workbench-action';
import { useWorkbenchForm } from '../../workbench/use-workbench-form';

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
  const receipt = useWorkbenchForm(workbench, { empty: emptyReceipt });
  const { form } = receipt;
  const planId = ref('');
  /** Names the plan: what is counted there adds up. */
  const subject = ref('');

  const saving = useWorkbenchAction(workbench, {
    done: () => '发布四态回执与有效访问/到场指标已更新。',
    fallback: '更新发布回执状态失败',
    onSaved: receipt.shut,
    send: ({ planId: id, ...sent }: PublishReceipt & { planId: string }) =>
      updatePlanReleaseStageApi(id, sent),
  });

  return {
    close: receipt.close,
    form,
    open: receipt.open,
    openReceipt,
    saveReceipt,
    saving,
    subject,
  };

  function openReceipt(plan: DistributionPlan): void {
    workbench.pageErrorText.value = '';
    saving.restart();
    planId.value = plan.id;
    subject.value = `${plan.platformName} · ${plan.accountName} · ${plan.assetTitle}`;
    const published = plan.externalPostUrl && plan.releaseStage;
    receipt.start({
      externalDraftOrPostId: plan.externalDraftOrPostId ?? '',
      externalPostUrl: plan.externalPostUrl ?? '',
      manualReviewMinutes: plan.manualReviewMinutes ?? 5,
      releaseStage: published || 'PUBLIC_VISIBLE',
    });
  }

  async function saveReceipt(): Promise<void> {
    const { externalDraftOrPostId, externalPostUrl, ...counted } = form;
    await saving.submit({
      ...counted,
      planId: planId.value,
      ...filledTexts({ externalDraftOrPostId, externalPostUrl }),
    });
  }
}
