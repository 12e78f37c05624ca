/*
 * Shows captured comment leads as a phone list, from the contact to the outcome of the follow-up.
 * The small helpers supply the wording for missing contact details and times, so that card and
 * facts agree. Whatever action is chosen, the lead is handed to the campaigns side at its
 * follow-up step.
 */
import type { CommentLeadCapture } from '@/api/agent/new-media/distribution';
import { useUserStore } from '@/framework/stores';

import { LEAD_ACTIONS, leadTask } from '../../campaigns/leads/lead-texts';
import { followupLabel, leadIntent } from '../../rules/media-labels';
import type { Workbench } from '../../workbench/use-workbench';
import type { MediaKind } from './media-kind';

export function useLeads(workbench: Workbench): MediaKind<CommentLeadCapture> {
  const { openInCampaigns, rights, workspace } = workbench;
  // Taken once while the list is set up; the user's data is read from it later, whenever facts are
  // drawn.
  const user = useUserStore();
  const contactOf = ({ maskedContact }: CommentLeadCapture) => maskedContact || '未留电话/邮箱';
  const timeOf = ({ preferredContactWindow }: CommentLeadCapture) =>
    preferredContactWindow || '尽快联系';
  const sourceOf = ({ accountName, platformName }: CommentLeadCapture) =>
    `${platformName} · ${accountName}`;

  return {
    // The step's key is ignored because each action ends in the same place. An action that should
    // lead elsewhere would have to be told apart here.
    act: (_step, lead) => openInCampaigns({ lead, step: 'followup' }),
    actions: () => (rights.value.canWrite ? LEAD_ACTIONS : []),
    // The title leaves out an empty name or company before joining: "A" and "B" give "A · B",
    // while "A" alone stays "A" without a separator.
    card: (lead) => ({
      fields: [
        { label: '联系', value: `${contactOf(lead)} · ${timeOf(lead)}` },
        { label: '咨询', value: lead.intentSummary },
        { label: '来源', value: sourceOf(lead) },
        { label: '跟进', value: followupLabel(lead.followupOutcome) },
      ],
      status: leadIntent(lead.intentLevel),
      tags: [],
      title: [lead.commenterDisplayName, lead.companyName].filter(Boolean).join(' · '),
    }),
    emptyText: '访客在作品下留言或预约后，在这里登记并安排真人联系。',
    // The task text is worked out from the current user as well as the lead, so the same lead may
    // need both to be described.
    facts: (lead) => [
      {
        fields: [
          { label: '联系方式', value: contactOf(lead) },
          { label: '方便联系', value: timeOf(lead) },
          { label: '来源账号', value: sourceOf(lead), wide: true },
        ],
      },
      { fields: [{ label: '咨询摘要', value: lead.intentSummary }], title: '咨询' },
      {
        fields: [
          { label: '跟进结果', value: followupLabel(lead.followupOutcome) },
          { label: '协同任务', value: leadTask(user.userInfo, lead) },
          { label: '沟通纪要', value: lead.followupNote || '—' },
        ],
        title: '真人跟进',
      },
    ],
    noun: '咨询线索',
    records: () => workspace.value?.commentLeadCaptures ?? [],
  };
}
