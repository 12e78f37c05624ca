import { computed, reactive, ref, shallowRef } from 'vue';

import { listAcquisitionRecordsApi } from '@/api/sales/acquisition-records';
import type {
  AcquisitionMode,
  AcquisitionPage,
  AcquisitionRecords,
} from '@/api/sales/acquisition-records';
import { describeMarketingFailure } from '@/api/sales/marketing-rules';
import { usePagedList } from '@/records/use-paged-list';

import type { AcquisitionWork } from './use-acquisition-work';

const emptyFilters = () => ({ keyword: '', sourceId: '', status: '' });

/** The records of one kind. What was typed into the query counts once it is sent. */
export function useAcquisitionList<M extends AcquisitionMode>(
  mode: M,
  options: { onLoaded: () => void; work: () => AcquisitionWork },
) {
  const { onLoaded, work } = options;
  const filters = reactive(emptyFilters());
  const query = shallowRef(emptyFilters());
  const canCreate = ref(false);
  const page = usePagedList<AcquisitionPage<AcquisitionRecords[M]>>({
    fetch: (at, size) => {
      const { keyword, sourceId, status } = query.value;
      return listAcquisitionRecordsApi(mode, {
        keyword,
        page: at,
        size,
        ...(mode === 'imports' && { state: status }),
        ...(mode === 'inbound' && { status, ...(sourceId && { sourceId }) }),
      });
    },
    onFailure(error) {
      canCreate.value = false;
      work().report(describeMarketingFailure(error));
    },
    onLoaded(answer) {
      canCreate.value = answer.canCreate === true;
      work().blocked.value = false;
      onLoaded();
    },
  });

  return {
    canCreate,
    failed: page.failed,
    filters,
    items: page.items,
    load,
    loading: page.loading,
    narrowed: computed(() => Object.values(query.value).some(Boolean)),
    place: page.place,
    refresh: () => step(() => load()),
    resetFilters: () =>
      step(() => {
        Object.assign(filters, emptyFilters());
        return apply();
      }),
    search: () => step(apply),
    turnTo: (at: number, size: number) => step(() => load(at, size)),
  };

  function load(at?: number, size?: number): Promise<boolean> {
    work().failure.value = '';
    return page.load(at, size);
  }

  function apply(): Promise<boolean> {
    query.value = { ...filters };
    return load(1);
  }

  function step(job: () => unknown): Promise<void> {
    return work().guarded(() => {
      work().reset();
      return job();
    });
  }
}
