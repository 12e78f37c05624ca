import { computed, shallowRef } from 'vue';

import {
  listEntrySourceNote,
  type SalesListEntry,
  type SalesListEntryMetric,
} from '@/records/sales/list-entry';
import type { PageTools } from '@/records/use-page-tools';

/** Tells above a list which figure of a dashboard led to it. */
export function useEntryNotice(options: {
  /** What the address asks for */
  entry: () => SalesListEntry;
  /** The figures that the list knows, in words */
  labels: Partial<Record<SalesListEntryMetric, string>>;
  page: PageTools;
  /** How many records the list holds, once it has loaded */
  total: () => number | undefined;
  unit?: string;
}) {
  const shown = shallowRef<SalesListEntry>();
  if (options.page.onThisPage()) follow();

  return {
    close() {
      shown.value = undefined;
    },
    /** Takes the figure in the address over, or drops the notice without one. */
    follow,
    text: computed(() => {
      const metric = shown.value?.source?.metric;
      const label = metric && options.labels[metric];
      if (!shown.value || !label) return '';
      return listEntrySourceNote(shown.value, label, options.total(), options.unit);
    }),
  };

  function follow() {
    const entry = options.entry();
    shown.value = entry.source ? entry : undefined;
  }
}
