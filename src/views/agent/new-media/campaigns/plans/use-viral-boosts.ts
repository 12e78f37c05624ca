/*
 * Starts the scan for works that do well without a budget and sends the decision on each proposal
 * that comes of it. The scan is one action for the whole list, while decisions have an action per
 * proposal id, so deciding one does not mark the others busy. A proposal leaves the waiting list
 * when the workspace shows a status other than PENDING_APPROVAL.
 */
import { computed } from 'vue';

import {
  decideViralBoostProposalApi,
  scanViralBoostProposalsApi,
} from '@/api/agent/new-media/plans';

import { perRecord } from '../../workbench/per-record';
import type { Workbench } from '../../workbench/use-workbench';
import { useWorkbenchAction } from '../../workbench/use-workbench-action';

/** Works that do well by themselves may get a budget. */
export function useViralBoosts(workbench: Workbench) {
  const scanning = useWorkbenchAction(workbench, {
    done: () => '已完成高互动自然作品追投扫描。',
    fallback: '扫描自然高互动作品失败',
    quiet: true,
    send: (request: { requestId: string }) => scanViralBoostProposalsApi(request),
  });
  const decisions = perRecord((proposalId) => useDecision(workbench, proposalId));

  return {
    // The note follows from the decision; nobody types it.
    decide: (proposalId: string, approved: boolean) =>
      decisions.of(proposalId).submit({
        approved,
        decisionNote: approved ? '人工批准追加预算放大' : '暂不追加付费预算',
      }),
    // A proposal for which known returns nothing counts as idle.
    isBusy: (proposalId: string) => decisions.known(proposalId)?.busy.value ?? false,
    scan: () => scanning.submit({}),
    scanning: scanning.busy,
    waiting: computed(() =>
      (workbench.workspace.value?.viralBoostProposals ?? []).filter(
        ({ status }) => status === 'PENDING_APPROVAL',
      ),
    ),
  };
}

function useDecision(workbench: Workbench, proposalId: string) {
  return useWorkbenchAction(workbench, {
    done: (_answer: unknown, { approved }) =>
      approved ? '已批准自然作品追投并生成投放计划。' : '已关闭该追投建议。',
    fallback: '处理追投建议失败',
    forgets: true,
    found({ approved }) {
      const proposals = workbench.workspace.value?.viralBoostProposals ?? [];
      const status = proposals.find(({ id }) => id === proposalId)?.status;
      // The stored status has to match this very decision. An approval that finds DISMISSED
      // compares unequal, and || turns that false into undefined; a proposal that is not in the
      // list ends the same way.
      return status === (approved ? 'APPROVED' : 'DISMISSED') || undefined;
    },
    quiet: true,
    send: (decision: { approved: boolean; decisionNote: string; requestId: string }) =>
      decideViralBoostProposalApi(proposalId, decision),
  });
}
