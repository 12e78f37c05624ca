import { inject, onScopeDispose, provide, watch } from 'vue';
import type { InjectionKey, VNode } from 'vue';

import type { useListPanels } from '@/records/mobile/list';
import { nextPanelKey } from '@/records/mobile/use-panel-stack';

/** A page over the list of the workbench, drawn by whatever opened it */
export interface MediaPanel {
  draw: () => VNode;
  key: string;
}

export type MediaPanels = ReturnType<typeof useListPanels<MediaPanel>>;

const PANELS: InjectionKey<MediaPanels> = Symbol('pages over the workbench');

export const provideMediaPanels = (panels: MediaPanels): void => provide(PANELS, panels);

export function useMediaPanels(): MediaPanels {
  const panels = inject(PANELS);
  if (!panels) throw new Error('There is no list to lie over');
  return panels;
}

/** A page that stands as long as something is open; closing it is up to that. */
export function useMediaPanel(open: () => boolean, draw: () => VNode): void {
  const panels = useMediaPanels();
  const key = nextPanelKey('media');
  const stands = () => panels.stack.value.some((panel) => panel.key === key);

  // One below that closes takes the others along, though they are still open.
  watch(
    () => open() !== stands(),
    (differs) => {
      if (!differs) return;
      if (open()) panels.push({ draw, key });
      else void panels.close(key);
    },
    { immediate: true },
  );
  onScopeDispose(() => void panels.close(key));
}
