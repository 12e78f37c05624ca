import type { CommentLeadCapture } from '@/api/agent/new-media/distribution';
import type { useUserStore } from '@/framework/stores';

import { leadRoutingLabel } from '../../rules/media-labels';
import { ownerDisplayName } from '../../rules/person-name';

export const LEAD_ACTIONS = [{ key: 'followup', label: '回填跟进结果' }];

/** Who calls the visitor back, or where the visitor went */
export function leadTask(
  user: ReturnType<typeof useUserStore>['userInfo'],
  { assigneeName, assigneeUserId, officeTaskId, routingStatus }: CommentLeadCapture,
): string {
  if (!officeTaskId) return leadRoutingLabel(routingStatus);
  const assignee = { id: assigneeUserId, name: assigneeName };
  return `唯一协同任务已绑定 · ${ownerDisplayName(user, assignee, '默认负责人')}`;
}
