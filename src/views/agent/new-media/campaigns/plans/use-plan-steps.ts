/*
 * Turns the action names of a plan's row into what they start: a command to the server, a handoff,
 * or a step opened elsewhere in the workbench. actionsOf asks planActions what the plan offers,
 * and act looks the chosen name up in a table and runs it. The busy state covers the server
 * commands, not handoffs or opened steps.
 */
import type { DistributionPlan } from '@/api/agent/new-media/distribution';

import type { Workbench } from '../../workbench/use-workbench';
import type { PublishHandoff } from '../handoff/use-publish-handoff';
import { planActions } from './plan-rules';
import type { PlanAction } from './plan-rules';
import { usePlanCommands } from './use-plan-commands';

/** What can be done with a plan of the list */
export function usePlanSteps(workbench: Workbench, handoff: Pick<PublishHandoff, 'handOff'>) {
  const { openAccountStep, openInCampaigns, workspace } = workbench;
  const { commandsOf, isBusy } = usePlanCommands(workbench);

  return {
    act,
    // Offers nothing until a workspace is loaded, as the rules need it.
    actionsOf: (plan: DistributionPlan) =>
      workspace.value ? planActions(workspace.value, plan) : [],
    isBusy,
  };

  function act(action: string, plan: DistributionPlan): void {
    // Typed by PlanAction, so the compiler demands an entry here for a newly added action.
    const steps: Record<PlanAction, () => unknown> = {
      ads: () => openInCampaigns({ plan, step: 'ads' }),
      approve: () => commandsOf(plan.id).decide(true),
      authorise: () => authorise(plan),
      engagement: () => commandsOf(plan.id).syncEngagement(),
      extension: () => handoff.handOff(plan, false),
      phone: () => handoff.handOff(plan, true),
      publish: () => commandsOf(plan.id).publish(),
      receipt: () => openInCampaigns({ plan, step: 'receipt' }),
      return: () => commandsOf(plan.id).decide(false),
    };
    // The name comes in as a plain string and is cast, so callers must pass one that planActions
    // knows. The result is not awaited.
    void steps[action as PlanAction]();
  }

  function authorise({ accountId }: DistributionPlan): void {
    // An account that is no longer in the workspace opens nothing.
    const account = workspace.value?.platformAccounts.find(({ id }) => id === accountId);
    if (account) openAccountStep('interfaces', account);
  }
}
