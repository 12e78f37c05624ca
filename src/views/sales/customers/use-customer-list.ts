import { computed } from 'vue';
import { useRoute } from 'vue-router';

import { listCustomerRecordsApi } from '@/api/sales/customer-records';
import type { CustomerRecordPage, CustomerRecordQuery } from '@/api/sales/customer-records';
import { useDataScope, useListScope } from '@/records/data-scope';
import { parseSalesListEntry, SALES_LIST_ENTRY_QUERY_KEYS } from '@/records/sales';
import { useListLink } from '@/records/desktop/use-list-link';
import type { AssignmentMembers } from '@/records/sales';
import type { PageWork } from '@/records/desktop/use-page-work';
import { useQueriedList } from '@/records/desktop/use-queried-list';
import { useRecordFocus } from '@/records/desktop/use-record-focus';

import { CUSTOMER_STATUSES, emptyFilters, filtersOfEntry, searchQuery } from './customer-filters';
import type { CustomerFilters } from './customer-filters';

/** The customers shown, the filters over them, and the links that open the page on some of them. */
export function useCustomerList(options: { members: AssignmentMembers; work: PageWork }) {
  const { members, work } = options;
  const route = useRoute();
  const { focusId } = useRecordFocus();
  const { tiers } = useDataScope();

  const { apply, ...list } = useQueriedList<
    CustomerFilters,
    CustomerRecordPage,
    CustomerRecordQuery
  >({
    emptyFilters,
    async fetch({ page, size, ...query }) {
      void members.load();
      const id = focusId.value;
      if (!id) return listCustomerRecordsApi(query, page, size);
      const found = await listCustomerRecordsApi({ ...query, id }, page, size);
      // Reminders also lead to customers in the pool.
      return found.total > 0 ? found : listCustomerRecordsApi({ id, scope: 'POOL' }, page, size);
    },
    onQuery: () => link.leave(),
    queryOf: (filters) => searchQuery(filters, tiers.value),
    work,
  });
  const scope = useListScope(list);

  const link = useListLink({
    follow: () => void work.guarded(start),
    keys: ['entityId', ...SALES_LIST_ENTRY_QUERY_KEYS],
  });
  start();

  return {
    ...list,
    ...scope,
    narrowed: computed(() => focusId.value !== '' || list.narrowed.value),
    /** The pool knows no data scope. */
    scopeNote: computed(() => (list.query.value.scope === 'POOL' ? '' : scope.scopeNote.value)),
  };

  /** At the start and for another link. */
  function start() {
    work.reset();
    const entry = parseSalesListEntry(route.query, CUSTOMER_STATUSES);
    const wanted = filtersOfEntry(entry, members.selfId.value);
    // An earlier query would hide the one customer that a link names.
    void (wanted || focusId.value ? apply(wanted ?? emptyFilters()) : list.load(1));
  }
}
