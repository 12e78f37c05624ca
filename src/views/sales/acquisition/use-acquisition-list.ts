/*
 * Connects the filters of one kind of record to its list request, and keeps beside the list
 * whether the user may create one.
 */
import { ref } from 'vue';

import { listAcquisitionRecordsApi } from '@/api/sales/acquisition-records';
import type {
  AcquisitionMode,
  AcquisitionPage,
  AcquisitionRecords,
} from '@/api/sales/acquisition-records';
import { useQueriedList } from '@/records/use-queried-list';

import type { AcquisitionWork } from './use-acquisition-work';

/**
 * A function, so that each call yields a fresh object.
 */
const emptyFilters = () => ({ keyword: '', sourceId: '', status: '' });

/** The records of one kind. */
export function useAcquisitionList<M extends AcquisitionMode>(
  mode: M,
  { onLoaded, work }: { onLoaded: () => void; work: AcquisitionWork },
) {
  const canCreate = ref(false);
  const list = useQueriedList({
    emptyFilters,
    // Imports send the status as "state"; submissions send it as is, plus a source if chosen;
    // sources send neither.
    fetch: ({ sourceId, status, ...query }): Promise<AcquisitionPage<AcquisitionRecords[M]>> =>
      listAcquisitionRecordsApi(mode, {
        ...query,
        ...(mode === 'imports' && { state: status }),
        ...(mode === 'inbound' && { status, ...(sourceId && { sourceId }) }),
      }),
    onFailed: () => (canCreate.value = false),
    onLoaded(answer) {
      // A missing flag counts as no.
      canCreate.value = answer.canCreate === true;
      onLoaded();
    },
    work,
  });

  return { ...list, canCreate };
}
