import { computed } from 'vue';

import { leadOperationScope } from '@/api/sales/lead-operation-rules';
import { describeLeadFailure } from '@/api/sales/lead-rules';
import { getSessionTenant } from '@/framework/session/palisk-session';
import { useUserStore } from '@/framework/stores';
import type { DropQuestion } from '@/components/desktop/confirm';
import { usePageWork } from '@/records/desktop/use-page-work';

export type LeadWork = ReturnType<typeof useLeadWork>;

const DROP_QUESTION: DropQuestion = ['关闭未保存资料', '资料尚未保存，确认关闭并放弃本次修改？'];

/** After a write that was not confirmed the page only reads, until the list stands again. */
export function useLeadWork(
  options: Pick<Parameters<typeof usePageWork>[0], 'list' | 'loadPanels' | 'parts'>,
) {
  const user = useUserStore();
  const work = usePageWork({
    ...options,
    describeRead: describeLeadFailure,
    describeWrite: describeLeadFailure,
    openText: ' 提交未获确认，请刷新核对；不会自动重试。',
    questions: { drop: DROP_QUESTION, leave: DROP_QUESTION },
  });
  return {
    ...work,
    /** Under which the request ids of the user are kept; nothing is written without it. */
    scope: computed(() => leadOperationScope(getSessionTenant(), user.userInfo?.userId)),
  };
}
