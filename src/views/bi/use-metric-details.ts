/*
 * Looks up the detail records behind a report figure and holds them one page at a time. `show`
 * turns a report, and perhaps one group of it, into the question kept in `asked`, then reads page
 * one; `load` repeats that question for another page. The view counts as open for as long as a
 * question is held, and `clear` ends it.
 */
import { computed, shallowRef } from 'vue';

import { listBiReportDetailsApi, listOfficeAnalyticsDetailsApi } from '@/api/bi/bi-analytics';
import type {
  BiDetailPage,
  BiMetricDefinition,
  BiMetricReport,
  BiQuery,
  OfficeMetric,
} from '@/api/bi/bi-analytics';
import type { PageWork } from '@/records/desktop/use-page-work';

interface Asked {
  definition: BiMetricDefinition;
  office: boolean;
  query: BiQuery;
}

/** The records behind one figure or one of its groups, page by page. */
export function useMetricDetails(work: PageWork) {
  const asked = shallowRef<Asked>();
  const page = shallowRef<BiDetailPage>();
  const place = shallowRef({ current: 1, pageSize: 20 });

  return { asked, clear, load, open: computed(() => asked.value !== undefined), page, place, show };

  function clear(): void {
    asked.value = undefined;
    page.value = undefined;
  }

  async function show(wanted: {
    /** The key of one group */
    group?: string;
    office: boolean;
    report: BiMetricReport;
  }): Promise<void> {
    const { group, office, report } = wanted;
    const { definition, query } = report;
    work.reset();
    if (!(await work.panelsReady())) return;
    // An undefined group adds no key, so the report's query goes out as it was. Each showing makes
    // a new object, which `load` relies on to tell two questions apart.
    asked.value = {
      definition,
      office,
      query: { ...query, ...(group !== undefined && { group }) },
    };
    await load(1);
  }

  async function load(
    current = place.value.current,
    pageSize = place.value.pageSize,
  ): Promise<void> {
    const wanted = asked.value;
    // While other work is busy, the page position stays unmoved too.
    if (!wanted || work.busy.value) return;
    place.value = { current, pageSize };
    const { definition, office, query } = wanted;
    const stands = await work.read(async (isCurrent) => {
      const found = office
        ? await listOfficeAnalyticsDetailsApi(
            definition.code as OfficeMetric,
            query,
            current,
            pageSize,
          )
        : await listBiReportDetailsApi(definition.code, query, current, pageSize);
      if (isCurrent()) page.value = found;
    });
    // An unsuccessful read empties the page only if its question still stands; a newer one keeps
    // its own page.
    if (!stands && asked.value === wanted) page.value = undefined;
  }
}
