import { inject, onScopeDispose, provide, watch } from 'vue';
import type { InjectionKey, VNode } from 'vue';

import type { useListPanels } from '../list';
import { nextPanelKey } from '../use-panel-stack';

/** A page over the list, drawn by whatever opened it */
export interface PagePanel {
  draw: () => VNode;
  key: string;
}

export type PagePanels = ReturnType<typeof useListPanels<PagePanel>>;

const PANELS: InjectionKey<PagePanels> = Symbol('pages over the list');

export const providePagePanels = (panels: PagePanels): void => provide(PANELS, panels);

export function usePagePanels(): PagePanels {
  const panels = inject(PANELS);
  if (!panels) throw new Error('There is no list to lie over');
  return panels;
}

/** A page that stands as long as something is open; closing it is up to that. */
export function usePagePanel(open: () => boolean, draw: () => VNode): void {
  const panels = usePagePanels();
  const key = nextPanelKey('page');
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
