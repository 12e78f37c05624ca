import { message } from 'ant-design-vue';
import { watch } from 'vue';

import { PANEL_MISSING_TEXT, panelArrives, usePanelsDue } from './use-panels-due';

/** `usePanelsDue` for pages that open their panels at once: one that cannot be had closes again. */
export function useLatePanels(options: {
  close: () => unknown;
  listStands: () => boolean;
  load: () => Promise<unknown>;
  open: () => boolean;
}) {
  const { close, load, open } = options;
  watch(
    open,
    async (isOpen) => {
      if (!isOpen || (await panelArrives(load))) return;
      message.error(PANEL_MISSING_TEXT);
      close();
    },
    { immediate: true },
  );
  return usePanelsDue(options);
}
