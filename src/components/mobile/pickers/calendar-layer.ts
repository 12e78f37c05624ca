import { onBeforeUnmount, onDeactivated, ref, watch } from 'vue';

import { useSheetBackGuard } from '@/shell/sheet-back-guard';
import { pushSheet, removeSheet } from '@/shell/sheet-stack';

/** Whether a calendar is open: it lies over the page like a sheet, so that back closes only it. */
export function useCalendarLayer() {
  const open = ref(false);
  const layer = Symbol('crm-mobile-calendar');

  useSheetBackGuard();
  watch(open, (now) => {
    if (now) pushSheet({ close, id: layer, root: () => null, trapFocus: false });
    else removeSheet(layer);
  });
  onDeactivated(close);
  onBeforeUnmount(() => removeSheet(layer));
  return open;

  function close() {
    open.value = false;
  }
}
