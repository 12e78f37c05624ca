import { ref, watch } from 'vue';

import { saveCommentLeadFollowupApi } from '@/api/agent/new-media/comment-leads';
import type { CommentLeadFollowup } from '@/api/agent/new-media/comment-leads';
import type { CommentLeadCapture, FollowupOutcome } from '@/api/agent/new-media/distribution';
import { filledTexts } from '@/api/agent/new-media/media-request';
import { useUserStore } from '@/framework/stores';

import { currentUserDisplayName, ownerDisplayName } from '../../rules/person-name';
import type { Workbench } from '../../workbench/use-workbench';
import { useWorkbenchAction } from '../../workbench/use-workbench-action';
import { useWorkbenchForm } from '../../workbench/use-workbench-form';

const emptyFollowup = () => ({
  assigneeName: '',
  followupNote: '',
  followupOutcome: 'CONTACTED' as FollowupOutcome,
  preferredContactWindow: '',
});

export type FollowupForm = ReturnType<typeof emptyFollowup>;

/** What a person heard on the phone, or wrote with the visitor */
export function useLeadFollowup(workbench: Workbench) {
  const user = useUserStore();
  const leadId = ref('');
  const followup = useWorkbenchForm(workbench, {
    empty: emptyFollowup,
    labels: {
      assigneeName: '跟进负责人',
      followupNote: '沟通纪要',
      preferredContactWindow: '约定演示时段',
    },
    stored(read) {
      const lead = read.commentLeadCaptures?.find(({ id }) => id === leadId.value);
      return lead && storedFollowup(lead);
    },
  });
  const { form } = followup;
  /** Names who was called. */
  const subject = ref('');
  /** Nobody has noted a result yet. */
  let isFirst = false;

  // Whoever passes a visitor on to a colleague has not called, unless they say so.
  watch(
    () => followup.open.value && followup.isTyped(['assigneeName']),
    (isPassedOn) => {
      const before = isPassedOn ? 'CONTACTED' : 'REASSIGNED';
      if (!isFirst || form.followupOutcome !== before) return;
      form.followupOutcome = isPassedOn ? 'REASSIGNED' : 'CONTACTED';
    },
  );

  const saving = useWorkbenchAction(workbench, {
    done: () => '真人电话/微信跟进结果已回填归档。',
    fallback: '回填真人跟进结果失败',
    fields: followup,
    onSaved: followup.shut,
    send: ({ leadId: id, ...sent }: CommentLeadFollowup & { leadId: string }) =>
      saveCommentLeadFollowupApi(id, sent),
  });

  return {
    close: followup.close,
    form,
    open: followup.open,
    openFollowup,
    saveFollowup,
    saving,
    subject,
  };

  function openFollowup(lead: CommentLeadCapture): void {
    workbench.pageErrorText.value = '';
    saving.restart();
    leadId.value = lead.id;
    isFirst = (lead.followupOutcome ?? 'PENDING') === 'PENDING';
    subject.value = [lead.commenterDisplayName, lead.companyName].filter(Boolean).join(' · ');
    followup.start(storedFollowup(lead));
  }

  function storedFollowup(lead: CommentLeadCapture): FollowupForm {
    const { followupOutcome: outcome } = lead;
    return {
      assigneeName: ownerDisplayName(
        user.userInfo,
        { id: lead.assigneeUserId, name: lead.assigneeName },
        currentUserDisplayName(user.userInfo),
      ),
      followupNote: lead.followupNote ?? '',
      followupOutcome: outcome && outcome !== 'PENDING' ? outcome : 'CONTACTED',
      preferredContactWindow: lead.preferredContactWindow ?? '',
    };
  }

  async function saveFollowup(): Promise<void> {
    const { followupOutcome, ...texts } = form;
    await saving.submit({ followupOutcome, leadId: leadId.value, ...filledTexts(texts) });
  }
}
