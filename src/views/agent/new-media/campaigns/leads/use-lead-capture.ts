import { captureCommentLeadApi } from '@/api/agent/new-media/comment-leads';
import type { CommentLeadWrite } from '@/api/agent/new-media/comment-leads';
import type { CommentLeadCapture, LeadIntent } from '@/api/agent/new-media/distribution';
import { filledTexts } from '@/api/agent/new-media/media-request';
import { useUserStore } from '@/framework/stores';

import { leadIntent } from '../../rules/media-labels';
import { currentUserDisplayName } from '../../rules/person-name';
import type { Workbench } from '../../workbench/use-workbench';
import { useWorkbenchAction } from '../../workbench/use-workbench-action';
import { useWorkbenchForm } from '../../workbench/use-workbench-form';

const emptyCapture = () => ({
  commentText: '',
  commenterDisplayName: '',
  companyName: '',
  // Only whoever asked the visitor can say so.
  contactPurposeConfirmed: false,
  intentLevel: 'EXPLICIT_INTENT' as LeadIntent,
  plainEmail: '',
  plainMobile: '',
  planId: '',
  preferredContactWindow: '工作日 15:00-17:00',
});

export type CaptureForm = ReturnType<typeof emptyCapture>;

/** Notes who asked below a work; what they left is stored encrypted and never shown back. */
export function useLeadCapture(workbench: Workbench) {
  const { campaignsView, pageErrorText, showPageError, workspace } = workbench;
  const user = useUserStore();
  const capture = useWorkbenchForm(workbench, {
    empty: emptyCapture,
    secrets: ['plainEmail', 'plainMobile'],
  });
  const { form } = capture;

  const saving = useWorkbenchAction(workbench, {
    done: ({ intentLevel, officeTaskId }: CommentLeadCapture) =>
      officeTaskId
        ? `已加密登记预约线索，并自动创建/复用唯一协同跟进任务（${officeTaskId}）。`
        : `已登记咨询互动（意向分层：${leadIntent(intentLevel).label}）。`,
    fallback: '登记咨询与预约线索失败',
    onSaved() {
      capture.shut();
      campaignsView.value = 'leads';
    },
    send: (lead: CommentLeadWrite) => captureCommentLeadApi(lead),
  });

  return { captureLead, close: capture.close, form, open: capture.open, openCapture, saving };

  function openCapture(): void {
    pageErrorText.value = '';
    saving.restart();
    // Under a plan chosen by chance the visitor would count for another work.
    const [plan, ...others] = workspace.value?.distributionPlans ?? [];
    capture.start({ planId: plan && others.length === 0 ? plan.id : '' });
  }

  async function captureLead(): Promise<void> {
    if (saving.busy.value) return;
    const { companyName, contactPurposeConfirmed, intentLevel, plainEmail, plainMobile } = form;
    const { planId, preferredContactWindow } = form;
    const commenterDisplayName = form.commenterDisplayName.trim();
    if (!planId || !commenterDisplayName) {
      return showPageError('请选择来源发布计划并填写咨询访客称呼');
    }
    await saving.submit({
      commenterDisplayName,
      commentText: form.commentText.trim() || '预约10分钟产品演示与痛点答疑',
      contactPurposeConfirmed,
      intentLevel,
      planId,
      ...filledTexts({
        assigneeName: currentUserDisplayName(user.userInfo),
        companyName,
        plainEmail,
        plainMobile,
        preferredContactWindow,
      }),
    });
  }
}
