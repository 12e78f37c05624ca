// The page with a way in for journeys that play the agent; no other build contains it.
import '@/main';

import type { UiActionPlan, WriteApprovalMode } from '@/api/agent/ui-actions';

export interface PlanOrder {
  approvalMode: WriteApprovalMode;
  confirmedByUser: boolean;
  plan: UiActionPlan;
}

const assistant = {
  /** Keys whose field the page does not mark, so that nobody sees what was filled in. */
  hiddenFields(keys: string[]) {
    return keys.filter((key) => !document.querySelector(`[data-crm-agent-field="${key}"]`));
  },
  // Loaded late: the page sets up its preferences first.
  async run(order: PlanOrder) {
    const { runUiActionPlan } = await import('@/records/page-bridge/plan');
    const { router } = await import('@/router');
    return runUiActionPlan({
      ...order,
      currentRoutePath: () => router.currentRoute.value.path,
      navigateTo: (target) => router.push(target),
    });
  },
};
export type Assistant = typeof assistant;

Object.assign(window, { assistant });
