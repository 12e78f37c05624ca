import { onScopeDispose } from 'vue';

import { readSurfaceState, surfacesOn } from './surface-registry';

const REFRESHES: ReadonlySet<string> = new Set(['REFRESH', 'REFRESH_LIST']);

/** Pages on which the assistant does nothing itself, though it writes what they show */
const readers = new Map<string, () => unknown>();

export function useRefreshForAgent(routePath: string, refresh: () => unknown): void {
  readers.set(routePath, refresh);
  onScopeDispose(() => readers.delete(routePath));
}

/** Has the open page read its list again, unless something is being typed or saved there. */
export async function refreshOpenPage(routePath: string): Promise<void> {
  await readers.get(routePath)?.();
  for (const surface of surfacesOn(routePath)) {
    const { availableToolbarActions, dirtyDraft } = readSurfaceState(surface);
    const refresh = availableToolbarActions.find((action) => REFRESHES.has(action));
    if (refresh && !dirtyDraft && !surface.isBusy?.()) await surface.triggerToolbar?.(refresh);
  }
}
