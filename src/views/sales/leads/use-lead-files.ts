import { ref, shallowRef } from 'vue';

import { getLeadFileCapabilitiesApi } from '@/api/sales/acquisition';
import { hasSalesRouteButton } from '@/framework/access/sales-menu-policy';

import type { LeadWork } from './use-lead-work';

/** What the service takes in and gives out as files, as far as the user may. */
export function useLeadFiles(work: LeadWork) {
  const able = shallowRef({ exports: false, imports: false });
  const exporting = ref(false);

  return {
    exporting,
    async export() {
      if (work.busy.value || work.blocked.value) return;
      work.reset();
      exporting.value = await work.panelsReady();
    },
    mayExport: () => able.value.exports && hasSalesRouteButton('/sales/leads', 'CRM_LEAD_EXPORT'),
    mayImport: () =>
      able.value.imports && hasSalesRouteButton('/sales/lead-imports', 'CRM_LEAD_IMPORT'),
    start,
  };

  async function start(): Promise<void> {
    const isHere = work.isHere();
    try {
      const { canExport, canImport } = await getLeadFileCapabilitiesApi();
      if (isHere()) able.value = { exports: canExport === true, imports: canImport === true };
    } catch {
      // Without an answer the page offers neither.
    }
  }
}
