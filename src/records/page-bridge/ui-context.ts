/*
 * Builds the description of the open page that goes with a request to the agent service. The
 * surfaces registered for the path are read, reduced to capped and sanitized snapshots and joined
 * with the route and the current epoch. The result is then measured: if it is too large, every
 * surface loses its fields, and if that is not enough, the surfaces go altogether.
 */
import type { AgentFieldMeta, AgentSurface, AgentSurfaceState } from './agent-surface';
import { isRestrictedWritePath, sanitizeContextValues } from './agent-values';
import { readSurfaceState, surfacesOn } from './surface-registry';
import { currentUiEpoch } from './ui-epoch';

type SurfaceFields = 'fieldMeta' | 'filterFields' | 'formFields';

/** One surface as the agent service is told of it. */
type SurfaceSnapshot = Omit<AgentSurfaceState, SurfaceFields> &
  Partial<Pick<AgentSurfaceState, 'filterFields' | 'formFields'>> &
  Pick<AgentSurface, 'module' | 'surfaceId'> & { fieldMeta?: Required<AgentFieldMeta>[] };

/** The open page, sent with every request that the agent service may answer with a plan. */
export interface UiContext {
  /** Here the assistant may only navigate. */
  restrictedWriteOnly: boolean;
  routeName: string;
  routePath: string;
  surfaces: SurfaceSnapshot[];
  uiEpoch: number;
}

const MAX_BYTES = 32_768;
const MAX_SURFACES = 6;
const MAX_ACTIONS = 12;
const MAX_FIELDS = 24;

export function buildUiContext(routePath: string, routeName = ''): UiContext {
  const path = routePath || '/';
  const restrictedWriteOnly = isRestrictedWritePath(path);
  // On a restricted path no surface is even read. Elsewhere the first six in order of registration
  // are taken; priority plays no part here.
  const live = restrictedWriteOnly ? [] : surfacesOn(path).slice(0, MAX_SURFACES);
  const context: UiContext = {
    restrictedWriteOnly,
    routeName,
    routePath: path,
    surfaces: live.map(snapshotOf),
    uiEpoch: currentUiEpoch(),
  };
  if (fits(context)) return context;
  const short = { ...context, surfaces: context.surfaces.map(withoutFields) };
  // The last resort keeps the route, the epoch and the restriction flag, and is not measured
  // again.
  return fits(short) ? short : { ...context, surfaces: [] };
}

function snapshotOf(surface: AgentSurface): SurfaceSnapshot {
  // A page whose getState throws yields an empty state here, so it cannot stop the request for the
  // others.
  const state = readSurfaceState(surface);
  return {
    availableToolbarActions: (state.availableToolbarActions ?? []).slice(0, MAX_ACTIONS),
    dirtyDraft: Boolean(state.dirtyDraft),
    drawerOpen: Boolean(state.drawerOpen),
    fieldMeta: (state.fieldMeta ?? []).slice(0, MAX_FIELDS).map((field) => ({
      key: field.key,
      label: field.label,
      readonly: Boolean(field.readonly),
      required: Boolean(field.required),
      type: field.type ?? 'text',
    })),
    filterFields: sanitizeContextValues(state.filterFields),
    formFields: sanitizeContextValues(state.formFields),
    formMode: state.formMode,
    module: surface.module,
    surfaceId: surface.surfaceId,
    validationErrors: sanitizeContextValues(state.validationErrors) as Record<string, string>,
  };
}

function withoutFields(snapshot: SurfaceSnapshot): SurfaceSnapshot {
  // The keys are deleted from a copy, since the full context still holds the original snapshots.
  const short = { ...snapshot };
  for (const key of ['fieldMeta', 'filterFields', 'formFields'] as const) delete short[key];
  return short;
}

function fits(context: UiContext): boolean {
  // Counts UTF-8 bytes, not characters: 12,000 Chinese characters have a string length of 12,000
  // but take 36,000 bytes, which is over the limit.
  return new TextEncoder().encode(JSON.stringify(context)).length <= MAX_BYTES;
}
