import { watch } from 'vue';

import type { AgentSurface } from '../agent-surface';
import { readSurfaceState } from '../surface-registry';

/** The form that a plan waits on. */
export interface OpenForm {
  /** It was closed or saved since, whatever is open now. */
  ended: () => boolean;
  forget: () => void;
}

export function holdOpenForm(surface: AgentSurface | undefined): OpenForm {
  const form = () => {
    const { dirtyDraft, drawerOpen, formMode } = surface ? readSurfaceState(surface) : {};
    return { dirtyDraft, drawerOpen, formMode };
  };
  const held = form();
  let ended = false;
  const forget = watch(
    form,
    ({ dirtyDraft, drawerOpen, formMode }) => {
      const saved = held.dirtyDraft && !dirtyDraft;
      if (held.drawerOpen && (!drawerOpen || formMode !== held.formMode || saved)) ended = true;
    },
    // Between two turns another form may have taken its place.
    { flush: 'sync' },
  );
  return { ended: () => ended, forget };
}
