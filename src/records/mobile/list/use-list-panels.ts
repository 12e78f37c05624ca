import { shallowRef } from 'vue';

import { usePanelStack, type StackedPanel } from '../use-panel-stack';

export interface ListPanel extends StackedPanel {
  /** Of the record panel that a form was opened from */
  detailKey?: string;
  /** Raised to have the record read again */
  version?: number;
}

export type ListPanelStack<P extends ListPanel = ListPanel> = ReturnType<typeof useListPanels<P>>;

/**
 * The panels over a phone list. What they cover, list and records alike, reads itself again once it
 * is seen and something was written.
 */
export function useListPanels<P extends ListPanel>() {
  const root = shallowRef<HTMLElement | null>(null);
  const panels = usePanelStack<P>({ root });

  return {
    ...panels,
    finish,
    /** The element of the page, which holds the panels. */
    root,
  };

  /** Closes a form and has the record below it read again. */
  function finish({ detailKey, key }: P, changes?: Partial<P>): void {
    void panels.close(key);
    if (!detailKey) return;
    panels.update(detailKey, (panel) => ({
      ...panel,
      ...changes,
      version: (panel.version ?? 0) + 1,
    }));
  }
}
