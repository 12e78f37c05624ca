import { computed, onDeactivated, ref, shallowRef } from 'vue';
import { useRoute } from 'vue-router';

import { salesCustomerOptionsApi } from '@/api/sales/contact-records';
import type { CustomerOption } from '@/api/sales/contact-records';
import type { PageResponse } from '@/shared/paging';

import { useDataScope, useListScope } from '../../data-scope';
import type { PageWork } from '@/records/desktop/use-page-work';
import { useQueriedList } from '@/records/desktop/use-queried-list';
import { routeRecordId } from '../route-context';
import { useAssignmentMembers } from '../use-assignment-members';
import { useListLink } from '@/records/desktop/use-list-link';
import { emptySubrecordFilters, subrecordFiltersOf, subrecordQuery } from './subrecord-filters';
import type { SubrecordFilters, SubrecordKind, SubrecordQuery } from './subrecord-filters';

export type SubrecordList<R = unknown> = ReturnType<typeof useSubrecordList<R>>;

interface Answer<R> extends PageResponse<R> {
  customers?: readonly CustomerOption[];
  /** Why they were asked for */
  due?: symbol;
}

/** Keys of the address that begin the page anew. */
const LINK_KEYS = [
  ...['customerId', 'entityId', 'newFromFollowUp', 'opportunityId', 'owner', 'pipeline'],
  ...['recordId', 'recordType', 'scope', 'status'],
];

/** The records of customers, the query over them, and the links that open the page on some of them. */
export function useSubrecordList<R>(options: {
  fetch: (
    query: SubrecordQuery & { id?: string },
    page: number,
    size: number,
  ) => Promise<PageResponse<R>>;
  kind: SubrecordKind;
  /** With every list that stands. */
  onLoaded?: () => void;
  statuses: readonly string[];
  work: PageWork;
}) {
  const { fetch, kind, statuses, work } = options;
  const route = useRoute();
  const members = useAssignmentMembers();
  const { tiers } = useDataScope();

  /** The one record that a link points at. */
  const located = ref('');
  const customers = shallowRef<readonly CustomerOption[]>([]);
  /** Customers and colleagues change rarely: they are read at the start, on return and on "刷新". */
  let optionsDue: symbol | undefined = Symbol('start');
  onDeactivated(() => (optionsDue = Symbol('return')));

  const { apply, clear, narrowed, refresh, ...list } = useQueriedList<
    SubrecordFilters,
    Answer<R>,
    SubrecordQuery
  >({
    emptyFilters: emptySubrecordFilters,
    async fetch({ page, size, ...query }) {
      const id = located.value;
      const due = optionsDue;
      if (due) void members.load();
      const [answer, found] = await Promise.all([
        fetch({ ...query, ...(id && { id }) }, page, size),
        due ? salesCustomerOptionsApi(kind) : undefined,
      ]);
      return { ...answer, customers: found, due };
    },
    onLoaded: settle,
    onQuery() {
      located.value = '';
      return link.leave();
    },
    queryOf: (filters) => subrecordQuery(filters, tiers.value),
    work,
  });
  const customerNames = computed(() => new Map(customers.value.map(({ id, name }) => [id, name])));
  const creatable = computed(() => customers.value.filter(({ canCreate }) => canCreate));

  const link = useListLink({ follow: () => void work.guarded(start), keys: LINK_KEYS });

  return {
    ...list,
    ...useListScope(list),
    creatable,
    customerNames,
    customers,
    forget: link.leave,
    given,
    isCreatable,
    located,
    members,
    narrowed: computed(() => located.value !== '' || narrowed.value),
    refresh() {
      optionsDue = Symbol('refresh');
      return refresh();
    },
    start,
  };

  /** A new record is for the customer of the query when the user may create for it. */
  function given() {
    const { customerId } = list.filters;
    return isCreatable(customerId) ? { customerId } : {};
  }

  function isCreatable(customerId: string): boolean {
    return creatable.value.some(({ id }) => id === customerId);
  }

  function start() {
    work.reset();
    const { opportunityId } = route.query;
    const listed = kind === 'opportunities' && typeof opportunityId === 'string';
    located.value = routeRecordId(route.query, kind) || (listed ? opportunityId : '');
    optionsDue = Symbol('link');
    const selfId = members.selfId.value;
    // A user who signs out leaves the page a moment later.
    if (selfId) void apply(subrecordFiltersOf(route.query, { kind, selfId, statuses }));
  }

  function settle({ customers: found, due }: Answer<R>) {
    if (found) {
      customers.value = found;
      // An answer that comes after the page was left may miss a customer made meanwhile.
      if (due === optionsDue) optionsDue = undefined;
    }
    options.onLoaded?.();
  }
}
