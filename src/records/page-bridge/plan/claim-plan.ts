import type { UiActionPlan } from '@/api/agent/ui-actions';

const claimed = new Set<string>();

/**
 * Whether this tab may carry out the plan: as long as the page lives, no other tab may then. Only
 * in a secure context tabs know of each other.
 */
export function claimPlan({ gateId }: UiActionPlan): Promise<boolean> {
  const locks = navigator.locks as LockManager | undefined;
  if (claimed.has(gateId) || !locks) return Promise.resolve(true);
  return new Promise((resolve) => {
    void locks.request(`corvane-crm.agent-plan:${gateId}`, { ifAvailable: true }, (lock) => {
      resolve(lock !== null);
      if (!lock) return undefined;
      claimed.add(gateId);
      return new Promise(() => undefined);
    });
  });
}
