import { getCurrentScope, onScopeDispose } from 'vue';

import type { AgentSurface, AgentSurfaceState } from './agent-surface';
import { isFieldHighlighted } from './field-highlight';

/** What `useAgentSurface` gives a page for its own surface. */
export interface AgentSurfaceHandle {
  /** A form opened or closed: what the assistant had filled in is gone. */
  clearAgentTouched: () => void;
  isFieldHighlighted: (key: string) => boolean;
  /** The user typed: the assistant asks before it writes over the form. */
  markManualEdit: () => void;
  surfaceId: string;
  unregister: () => void;
}

const surfaces = new Map<string, AgentSurface>();

/** Surfaces whose open form the assistant filled and nobody has touched or saved since. */
export const agentTouchedSurfaces = new Set<string>();

/** Makes a page's operations known; the answer takes them back. */
export function registerAgentSurface(surface: AgentSurface): () => void {
  const { surfaceId } = surface;
  surfaces.set(surfaceId, surface);
  return () => {
    // Another page may have taken the id meanwhile.
    if (surfaces.get(surfaceId) === surface) surfaces.delete(surfaceId);
    agentTouchedSurfaces.delete(surfaceId);
  };
}

/** The same for as long as the calling component lives. */
export function useAgentSurface(surface: AgentSurface): AgentSurfaceHandle {
  const { surfaceId } = surface;
  const unregister = registerAgentSurface(surface);
  if (getCurrentScope()) onScopeDispose(unregister);
  const forget = () => void agentTouchedSurfaces.delete(surfaceId);
  return {
    clearAgentTouched: forget,
    isFieldHighlighted: (key) => isFieldHighlighted(surfaceId, key),
    markManualEdit: forget,
    surfaceId,
    unregister,
  };
}

export function surfacesOn(routePath: string): AgentSurface[] {
  return [...surfaces.values()].filter((surface) => surface.routePath === routePath);
}

/** The surface that a step is meant for: the wanted one, else the one in front. */
export function pickAgentSurface(
  routePath: string,
  wantedId?: string,
  preferCreate = false,
): AgentSurface | undefined {
  const wanted = wantedId ? surfaces.get(wantedId) : undefined;
  if (wanted?.routePath === routePath) return wanted;
  const ranked = surfacesOn(routePath).map((surface) => ({
    rank: [
      preferCreate && surface.saveNewDraftRecord ? 1 : 0,
      readSurfaceState(surface).drawerOpen ? 1 : 0,
      surface.priority ?? 0,
    ],
    surface,
  }));
  return ranked.sort((one, other) => compareRanks(other.rank, one.rank))[0]?.surface;
}

/** A page that cannot tell its state counts as one without an open form. */
export function readSurfaceState(surface: AgentSurface): AgentSurfaceState {
  try {
    return surface.getState();
  } catch {
    return {
      availableToolbarActions: [],
      dirtyDraft: false,
      drawerOpen: false,
      fieldMeta: [],
      filterFields: {},
      formFields: {},
      formMode: 'none',
      validationErrors: {},
    };
  }
}

function compareRanks(one: readonly number[], other: readonly number[]): number {
  const at = one.findIndex((value, index) => value !== other[index]);
  return at === -1 ? 0 : (one[at] ?? 0) - (other[at] ?? 0);
}
