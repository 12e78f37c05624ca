import { readSurfaceState, surfacesOn } from './surface-registry';

const REFRESHES: ReadonlySet<string> = new Set(['REFRESH', 'REFRESH_LIST']);

/** Has the open page read its list again, unless something is being typed or saved there. */
export async function refreshOpenPage(routePath: string): Promise<void> {
  for (const surface of surfacesOn(routePath)) {
    const { availableToolbarActions, dirtyDraft } = readSurfaceState(surface);
    const refresh = availableToolbarActions.find((action) => REFRESHES.has(action));
    if (refresh && !dirtyDraft && !surface.isBusy?.()) await surface.triggerToolbar?.(refresh);
  }
}
