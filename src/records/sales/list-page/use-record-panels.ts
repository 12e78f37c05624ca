import { shallowRef, watch } from 'vue';

import { useIdentityKey } from '@/shell/mobile-shell';

import { useSalesPanels, type SalesPanel } from '../use-sales-panels';

interface RecordPanel extends SalesPanel {
  /** Of the record panel that a form was opened from */
  detailKey?: string;
  /** Raised to have the record read again */
  version?: number;
}

export type RecordPanelStack<P extends RecordPanel = RecordPanel> = ReturnType<
  typeof useRecordPanels<P>
>;

/** The panels over a record list; another user finds none of them. */
export function useRecordPanels<P extends RecordPanel>(options: {
  /** When the list is outdated, once all panels are closed. */
  onListOutdated: () => unknown;
}) {
  const root = shallowRef<HTMLElement | null>(null);
  const panels = useSalesPanels<P>({ root });
  let listOutdated = false;

  watch(panels.open, (open) => {
    if (open || !listOutdated) return;
    listOutdated = false;
    options.onListOutdated();
  });
  watch(useIdentityKey(), () => void panels.closeAll());

  return {
    ...panels,
    finish,
    outdateList() {
      if (panels.open.value) listOutdated = true;
      else options.onListOutdated();
    },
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
