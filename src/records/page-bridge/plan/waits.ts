import { nextTick } from 'vue';

import type { AgentSurface } from '../agent-surface';
import { isRestrictedWritePath } from '../agent-values';
import { surfacesOn } from '../surface-registry';

const LONGEST_WAIT_MS = 4500;
const PAUSE_MS = 40;

/** A page that stays busy is left to refuse the step itself. */
export async function waitWhileSurfaceBusy(surface: AgentSurface): Promise<void> {
  if (surface.isBusy) await waitUntil(() => !surface.isBusy?.());
}

/** Until the page is there and has read what it shows. */
export function waitForRouteSurfaces(routePath: string): Promise<void> {
  return waitUntil(() => {
    if (isRestrictedWritePath(routePath)) return true;
    const surfaces = surfacesOn(routePath);
    return surfaces.length > 0 && !surfaces.some((surface) => surface.isBusy?.());
  });
}

async function waitUntil(done: () => boolean): Promise<void> {
  const end = performance.now() + LONGEST_WAIT_MS;
  while (performance.now() < end) {
    await nextTick();
    if (done()) return;
    await new Promise((resolve) => setTimeout(resolve, PAUSE_MS));
  }
}
