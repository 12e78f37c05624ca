import { nextTick } from 'vue';

import { agentTouchedSurfaces } from './surface-registry';

let epoch = 1;
let navigations = 0;

/** Counts what the user changed by hand; a plan made before such a change is void. */
export function currentUiEpoch(): number {
  return epoch;
}

/** `manual_route`, `manual_drawer_close` and `identity_switch` are the reasons in use. */
export function bumpUiEpoch(reason: string): void {
  if (reason === 'manual_route' && isAgentNavigating()) return;
  epoch += 1;
  if (reason === 'identity_switch') agentTouchedSurfaces.clear();
}

export function isAgentNavigating(): boolean {
  return navigations > 0;
}

/**
 * Runs a change of the address that belongs to a step of the assistant, also one that a page
 * makes itself, so that it does not count as the user's.
 */
export async function navigateForAgent<T>(change: () => Promise<T> | T): Promise<T> {
  navigations += 1;
  try {
    return await change();
  } finally {
    // Those who watch the route see the change in the next turn.
    await nextTick();
    navigations -= 1;
  }
}
