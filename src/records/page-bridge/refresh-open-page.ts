import { onScopeDispose } from 'vue';

import { readSurfaceState, surfacesOn } from './surface-registry';

/** By what it leaves alone: the second one reads the whole page, which closes an open record. */
const REFRESHES = ['REFRESH_LIST', 'REFRESH'] as const;

/** Pages on which the assistant does nothing itself, though it writes what they show */
const readers = new Map<string, () => unknown>();

export function useRefreshForAgent(routePath: string, refresh: () => unknown): void {
  readers.set(routePath, refresh);
  onScopeDispose(() => readers.delete(routePath));
}

/** Has the open page read its list again, unless that would take something from the user. */
export async function refreshOpenPage(routePath: string): Promise<void> {
  await readers.get(routePath)?.();
  for (const surface of surfacesOn(routePath)) {
    const { availableToolbarActions, dirtyDraft, drawerOpen } = readSurfaceState(surface);
    const refresh = REFRESHES.find((action) => availableToolbarActions.includes(action));
    if (!refresh || dirtyDraft || surface.isBusy?.()) continue;
    if (refresh === 'REFRESH_LIST' || !drawerOpen) await surface.triggerToolbar?.(refresh);
  }
}
