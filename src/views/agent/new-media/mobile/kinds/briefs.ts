/*
 * Shows the topic briefs of the workspace as a phone list. Cards and facts draw on the same two
 * helpers for origin and action, whose labels are looked up in the workspace at the time of the
 * call. Both steps on a brief lead into the studio, which receives the brief together with the
 * step to open.
 */
import type { TopicBrief } from '@/api/agent/new-media/content';

import { conversionActionLabel, problemSourceLabel } from '../../rules/dict-options';
import { BRIEF_ACTIONS, briefOrigin, briefStatus } from '../../studio/briefs/brief-texts';
import type { Workbench } from '../../workbench/use-workbench';
import type { MediaKind } from './media-kind';

export function useBriefs({ openInStudio, rights, workspace }: Workbench): MediaKind<TopicBrief> {
  const actionOf = ({ primaryActionType }: TopicBrief) =>
    conversionActionLabel(workspace.value, primaryActionType);
  const originOf = (brief: TopicBrief) =>
    `${problemSourceLabel(workspace.value, brief.problemSourceType)} · ${briefOrigin(brief)}`;

  return {
    // The key 'edit' opens the studio at 'brief'; any other key ends at 'generate', so a further
    // action would need its own case here.
    act: (step, brief) => openInStudio({ brief, step: step === 'edit' ? 'brief' : 'generate' }),
    // The choice depends on the rights alone, not on the brief. Without the right to write the
    // list is empty and the card has no step to offer.
    actions: () => (rights.value.canWrite ? BRIEF_ACTIONS : []),
    card: (brief) => ({
      fields: [
        { label: '来源', value: originOf(brief) },
        { label: '客群', value: brief.targetAudience },
        { label: '产品事实', value: brief.verifiedFeatureFact || '—' },
        { label: '承接动作', value: actionOf(brief) },
      ],
      status: briefStatus(brief),
      tags: [],
      title: brief.problemStatement,
    }),
    emptyText: '从客户反复提出的问题、演示时的卡点或未成交原因中提炼第一条选题。',
    facts: (brief) => [
      {
        fields: [
          { label: '产品线', value: brief.productLineName },
          { label: '目标客群', value: brief.targetAudience },
          { label: '问题来源', value: originOf(brief), wide: true },
        ],
      },
      {
        fields: [
          { label: '产品事实', value: brief.verifiedFeatureFact || '—' },
          { label: '承接动作', value: actionOf(brief) },
          { label: '图片与视频', value: `已绑 ${brief.sourceMaterialIds.length} 项` },
        ],
        title: '制作内容',
      },
    ],
    noun: '选题简报',
    // Empty until the workspace has been read, so callers can take the length without a check.
    records: () => workspace.value?.topicBriefs ?? [],
  };
}
