/*
 * Holds the queried list of leads and turns the outcome of each read into page state: rights, the
 * forbidden flag, names to look up, or a blocked page. The filters come from the address through
 * start, at first and again when a link is followed, and searchQuery makes the request from them.
 * A failed read withdraws the rights; a successful one sets them as the answer says.
 */
import { ref, shallowRef } from 'vue';
import { useRoute } from 'vue-router';

import { listLeadRecordsApi } from '@/api/sales/leads';
import type { LeadRecordPage, LeadRecordQuery } from '@/api/sales/leads';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { useDataScope, useListScope } from '@/records/data-scope';
import { parseSalesListEntry, SALES_LIST_ENTRY_QUERY_KEYS } from '@/records/sales';
import { useListLink } from '@/records/desktop/use-list-link';
import { useQueriedList } from '@/records/desktop/use-queried-list';

import { emptyFilters, filtersOfEntry, LEAD_STATUSES, searchQuery } from './lead-filters';
import type { LeadFilters } from './lead-filters';
import type { LeadNames } from './use-lead-names';
import type { LeadWork } from './use-lead-work';

export type LeadList = ReturnType<typeof useLeadList>;

/** The leads shown, the filters over them, and the links that open the page on some of them. */
export function useLeadList(options: {
  names: LeadNames;
  /** With every list that stands. */
  onLoaded: () => void;
  selfId: () => string;
  work: LeadWork;
}) {
  const { names, onLoaded, selfId, work } = options;
  const route = useRoute();
  const { tiers } = useDataScope();
  /** What the user may do with the list; unknown until it was read. */
  const rights = shallowRef<Pick<LeadRecordPage, 'canBulkDelete' | 'canCreate'>>();
  // Set only by a read that failed with a definite 403, so a refusal can be told from other
  // failures.
  const forbidden = ref(false);

  const list = useQueriedList<LeadFilters, LeadRecordPage, LeadRecordQuery>({
    emptyFilters,
    fetch: listLeadRecordsApi,
    onFailed(error) {
      rights.value = { canBulkDelete: false, canCreate: false };
      forbidden.value = definiteFailureStatus(error) === 403;
      work.reset();
      work.blocked.value = true;
    },
    onLoaded({ canBulkDelete, canCreate, items }) {
      rights.value = { canBulkDelete, canCreate };
      forbidden.value = false;
      // Not awaited: rows can stand before their names, and names keeps a failure flag of its own.
      void names.load(items.map(({ lead }) => lead.id));
      onLoaded();
    },
    // link is declared further down, so this must not be called while useQueriedList is still
    // being set up.
    onQuery: () => link.leave(),
    queryOf: (filters) => searchQuery(filters, tiers.value),
    work,
  });

  const link = useListLink({
    follow: () =>
      void work.guarded(() => {
        work.reset();
        return start();
      }),
    keys: SALES_LIST_ENTRY_QUERY_KEYS,
  });

  return {
    ...list,
    ...useListScope(list),
    forbidden,
    // Looks only at the rows now loaded; a lead on another page of the list counts as absent.
    has: (leadId: string) => list.items.value.some(({ lead }) => lead.id === leadId),
    rights,
    start,
  };

  /** With what the address asks for */
  function start(): Promise<boolean> {
    return list.apply(filtersOfEntry(parseSalesListEntry(route.query, LEAD_STATUSES), selfId()));
  }
}
