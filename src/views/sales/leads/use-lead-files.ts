/*
 * Asks the service whether this user may import and export leads, and pairs each answer with the
 * button right of its route, so both must agree before an action is offered. Opening the export
 * panel goes through the shared page work, which refuses while busy or blocked.
 */
import { ref, shallowRef } from 'vue';

import { getLeadFileCapabilitiesApi } from '@/api/sales/lead-files';
import { hasSalesRouteButton } from '@/framework/access/sales-menu-policy';
import { useStep } from '@/records/use-step';

import type { LeadWork } from './use-lead-work';

/** What the service takes in and gives out as files, as far as the user may. */
export function useLeadFiles(work: LeadWork) {
  const able = shallowRef({ exports: false, imports: false });
  const exporting = ref(false);
  const reads = useStep({ describe: () => '未能确认是否可以导入和导出，请刷新列表再试。' });

  return {
    exporting,
    async export() {
      if (work.busy.value || work.blocked.value) return;
      work.reset();
      exporting.value = await work.panelsReady();
    },
    failure: reads.failure,
    mayExport: () => able.value.exports && hasSalesRouteButton('/sales/leads', 'CRM_LEAD_EXPORT'),
    mayImport: () =>
      able.value.imports && hasSalesRouteButton('/sales/lead-imports', 'CRM_LEAD_IMPORT'),
    start,
  };

  /** Without an answer the page offers neither. */
  function start(): Promise<boolean> {
    return reads.start(async (isCurrent) => {
      const { canExport, canImport } = await getLeadFileCapabilitiesApi();
      // Only a literal true grants, so a missing field denies. The object is replaced whole
      // because a shallowRef does not notice a changed field.
      if (isCurrent()) able.value = { exports: canExport === true, imports: canImport === true };
    });
  }
}
