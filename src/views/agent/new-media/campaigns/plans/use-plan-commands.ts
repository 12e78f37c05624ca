/*
 * Sends the budget decision, the publishing and the engagement sync of a distribution plan to the
 * server, with a separate set of actions per plan id. The three actions of a plan share one step,
 * so a single busy flag covers them. Their callbacks look the plan up in the workspace when they
 * run, and so go by the latest read rather than by the row that was clicked.
 */
import type { DistributionPlan } from '@/api/agent/new-media/distribution';
import {
  approvePlanBudgetApi,
  publishDistributionPlanApi,
  syncPlanEngagementApi,
} from '@/api/agent/new-media/plans';

import { planStatus } from '../../rules/media-labels';
import { perRecord } from '../../workbench/per-record';
import type { Workbench } from '../../workbench/use-workbench';
import { useWorkbenchAction, useWorkbenchStep } from '../../workbench/use-workbench-action';

/** What is done with plans in their rows; each waits only for itself. */
export function usePlanCommands(workbench: Workbench) {
  const commands = perRecord((planId) => useCommandsOf(workbench, planId));
  return {
    commandsOf: commands.of,
    // A plan for which known returns nothing counts as idle.
    isBusy: (planId: string) => commands.known(planId)?.busy.value ?? false,
  };
}

function useCommandsOf(workbench: Workbench, planId: string) {
  const step = useWorkbenchStep(workbench);
  // Undefined while no workspace is loaded or once the plan has left it, so the callers below have
  // to cope with that.
  const current = () =>
    workbench.workspace.value?.distributionPlans.find(({ id }) => id === planId);

  const deciding = useWorkbenchAction(workbench, {
    done: (_answer: unknown, { approved }) =>
      approved ? '已批准推广预算，现在可执行发布或更新发布回执。' : '已退回该推广预算计划。',
    fallback: '处理推广预算审批失败',
    forgets: true,
    found({ approved }) {
      // A plan that is gone or still PENDING_BUDGET_APPROVAL shows no decision yet and gives
      // undefined. Otherwise the status must fit what was sent: a return finds BUDGET_RETURNED and
      // gives true, while an approval that finds BUDGET_RETURNED compares true with true and gives
      // undefined.
      const status = current()?.status;
      const isOpen = !status || status === 'PENDING_BUDGET_APPROVAL';
      return isOpen || approved === (status === 'BUDGET_RETURNED') ? undefined : true;
    },
    quiet: true,
    send: (decision: { approved: boolean; note: string; requestId: string }) =>
      approvePlanBudgetApi(planId, decision),
    step,
  });
  const publishing = useWorkbenchAction(workbench, {
    done: (plan: DistributionPlan) =>
      `已提交发布动作，当前真实回执状态：${planStatus(plan).label}。`,
    fallback: '执行发布回执失败',
    found({ before }) {
      const plan = current();
      // Whatever stage differs from the one noted at submit counts as the result. The plan itself
      // is returned, as done words its message from a plan.
      return plan && plan.releaseStage !== before ? plan : undefined;
    },
    quiet: true,
    send: ({ requestId }: { before: string; requestId: string }) =>
      publishDistributionPlanApi(planId, { requestId }),
    step,
  });
  const syncing = useWorkbenchAction(workbench, {
    done: () => '已从开放平台同步作品播放与互动指标。',
    fallback: '同步平台互动指标失败',
    quiet: true,
    send: (request: { requestId: string }) => syncPlanEngagementApi(planId, request),
    step,
  });

  return {
    busy: step.busy,
    decide: (approved: boolean) =>
      deciding.submit({
        approved,
        note: approved ? '人工批准推广预算与日上限' : '人工退回推广预算',
      }),
    // The stage is noted before sending, so that found has something to compare with; a plan
    // outside the workspace gives an empty string.
    publish: () => publishing.submit({ before: current()?.releaseStage ?? '' }),
    syncEngagement: () => syncing.submit({}),
  };
}
