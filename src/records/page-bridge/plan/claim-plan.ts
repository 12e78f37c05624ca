import type { UiActionPlan } from '@/api/agent/ui-actions';

const claimed = new Set<string>();

const lockOf = ({ gateId }: UiActionPlan) => `corvane-crm.agent-plan:${gateId}`;
/** Only in a secure context tabs know of each other. */
const locks = () => navigator.locks as LockManager | undefined;

/** Whether this tab may carry out the plan: as long as the page lives, no other tab may then. */
export function claimPlan(plan: UiActionPlan): Promise<boolean> {
  const { gateId } = plan;
  if (claimed.has(gateId) || !locks()) return Promise.resolve(true);
  return new Promise((resolve) => {
    void locks()?.request(lockOf(plan), { ifAvailable: true }, (lock) => {
      resolve(lock !== null);
      if (!lock) return undefined;
      claimed.add(gateId);
      return new Promise(() => undefined);
    });
  });
}

export async function isClaimedElsewhere(plan: UiActionPlan): Promise<boolean> {
  if (claimed.has(plan.gateId)) return false;
  const { held = [] } = (await locks()?.query()) ?? {};
  return held.some(({ name }) => name === lockOf(plan));
}
