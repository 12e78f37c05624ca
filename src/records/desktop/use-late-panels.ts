import { computed } from 'vue';

import { useLatePanel } from '@/framework/late-panel';

import { usePanelsDue } from '../use-panels-due';

/** `usePanelsDue` for pages that open their panels at once: one that cannot be had closes again. */
export function useLatePanels(options: {
  close: () => unknown;
  listStands: () => boolean;
  load: () => Promise<{ default: unknown }>;
  open: () => boolean;
}) {
  const { close, load, open } = options;
  const panel = useLatePanel(load, computed({ get: open, set: () => void close() }));
  return usePanelsDue({ ...options, open: () => panel.value !== undefined });
}
