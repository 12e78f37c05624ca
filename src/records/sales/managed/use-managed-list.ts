/*
 * Keeps two layers of state for a managed list: filters that the user edits, and the applied query
 * with an optional single record, which is what gets fetched. start fills both from the address,
 * search turns the filters into a query, and resetFilters empties both; refresh and turnTo leave
 * them alone. All of these end in load, whose fetch reads query and located at that moment, so
 * they must be set before it is called. A page that stands then passes through settle, which
 * unblocks the work and stores new customers.
 */
import { computed, reactive, ref, shallowRef } from 'vue';
import { useRoute } from 'vue-router';

import { describeRecordReadFailure } from '@/api/record-failure';
import { salesCustomerOptionsApi } from '@/api/sales/contact-records';
import type { CustomerOption } from '@/api/sales/contact-records';
import { onReturn } from '@/framework/kept-page';
import type { PageResponse } from '@/shared/paging';

import {
  currentScopeText,
  narrowedDataScope,
  reconcileDataScopeFilter,
  useDataScope,
  watchDataScopeTiers,
} from '../../data-scope';
import type { PageWork } from '../../use-page-work';
import { usePagedList } from '../../use-paged-list';
import { routeRecordId } from '../route-context';
import { useAssignmentMembers } from '../use-assignment-members';
import { useListLink } from '../use-list-link';
import { emptyManagedFilters, managedFiltersOf, managedQuery } from './managed-filters';
import type { ManagedKind, ManagedQuery } from './managed-filters';

export type ManagedList<R = unknown> = ReturnType<typeof useManagedList<R>>;

/** Keys of the address that begin the page anew. */
const LINK_KEYS = [
  ...['customerId', 'entityId', 'newFromFollowUp', 'opportunityId', 'owner', 'pipeline'],
  ...['recordId', 'recordType', 'scope', 'status'],
];

/** The records shown, the filters over them, and the links that open the page on some of them. */
export function useManagedList<R>(options: {
  fetch: (
    query: ManagedQuery & { id?: string },
    page: number,
    size: number,
  ) => Promise<PageResponse<R>>;
  kind: ManagedKind;
  /** With every list that stands. */
  onLoaded?: () => void;
  statuses: readonly string[];
  work: PageWork;
}) {
  const { fetch, kind, statuses, work } = options;
  const route = useRoute();
  const members = useAssignmentMembers();
  const { departments, tiers } = useDataScope();

  const filters = reactive(emptyManagedFilters());
  // The query as last applied. Edits to filters do not touch it, and being shallow it must be
  // replaced whole: changing a key inside would update nothing that depends on it.
  const query = shallowRef<ManagedQuery>({});
  /** The one record that a link points at. */
  const located = ref('');
  const customers = shallowRef<readonly CustomerOption[]>([]);
  /** Customers and colleagues change rarely: they are read at the start, on return and on "刷新". */
  let optionsDue = true;
  onReturn(() => (optionsDue = true));

  const page = usePagedList<PageResponse<R> & { customers?: readonly CustomerOption[] }>({
    fetch: async (at, size) => {
      const id = located.value;
      // Rows and customer options stand or fall together, as one rejection rejects the pair. An
      // empty id spreads to nothing, so the query then carries no id key. When the options are not
      // due, customers stays undefined and settle keeps the earlier list.
      const [answer, found] = await Promise.all([
        fetch({ ...query.value, ...(id && { id }) }, at, size),
        optionsDue ? salesCustomerOptionsApi(kind) : undefined,
      ]);
      return { ...answer, customers: found };
    },
    onFailure: (error) => work.report(describeRecordReadFailure(error)),
    onLoaded: settle,
  });

  const customerNames = computed(() => new Map(customers.value.map(({ id, name }) => [id, name])));
  const creatable = computed(() => customers.value.filter(({ canCreate }) => canCreate));
  const narrowed = computed(() => Boolean(located.value) || Object.keys(query.value).length > 0);
  const scopeNote = computed(() =>
    currentScopeText(query.value.dataScope, tiers.value, departments.value),
  );

  // start has no guard of its own, so it is wrapped here; search, resetFilters, refresh and turnTo
  // bring theirs.
  const link = useListLink({ follow: () => void work.guarded(start), keys: LINK_KEYS });
  watchDataScopeTiers(
    () => tiers.value,
    () => {
      // Filters and query are fitted apart because the filters may hold edits that were never
      // searched. When the query needs no change nothing is read again; otherwise it is replaced
      // before load, which reads it.
      filters.dataScope = narrowedDataScope(filters.dataScope, tiers.value);
      const fitted = reconcileDataScopeFilter(query.value, tiers.value);
      if (!fitted) return;
      query.value = fitted;
      void load(1);
    },
  );

  return {
    creatable,
    customerNames,
    customers,
    departments,
    failed: page.failed,
    filters,
    forget: link.leave,
    given,
    isCreatable,
    items: page.items,
    load,
    loading: page.loading,
    located,
    members,
    narrowed,
    place: page.place,
    query,
    refresh,
    resetFilters,
    scopeNote,
    search,
    start,
    tiers,
    turnTo,
  };

  /** A new record is for the customer of the query when the user may create for it. */
  function given() {
    // Taken from the filters as they stand, even before a search applies them. Without the right
    // to create for that customer the result is an empty object, not an empty id.
    const { customerId } = filters;
    return isCreatable(customerId) ? { customerId } : {};
  }

  function isCreatable(customerId: string): boolean {
    return creatable.value.some(({ id }) => id === customerId);
  }

  // The address fills the filters and the filters give the query, in that order. A record id in
  // the address wins; failing that, opportunityId counts for the kind 'opportunities' alone, and a
  // repeated key, which arrives as an array, is passed over.
  function start() {
    work.reset();
    Object.assign(
      filters,
      managedFiltersOf(route.query, { kind, selfId: members.selfId.value, statuses }),
    );
    query.value = managedQuery(filters, tiers.value);
    const { opportunityId } = route.query;
    const listed = kind === 'opportunities' && typeof opportunityId === 'string';
    located.value = routeRecordId(route.query, kind) || (listed ? opportunityId : '');
    optionsDue = true;
    // A user who signs out leaves the page a moment later.
    if (members.selfId.value) void load(1);
  }

  function load(at?: number, size?: number): Promise<boolean> {
    work.report('');
    return page.load(at, size);
  }

  // optionsDue is cleared here and not when the request is sent, so after a failed load the next
  // one asks for the customers again. Members are reloaded alongside, without holding up the list.
  function settle({ customers: found }: { customers?: readonly CustomerOption[] }) {
    work.blocked.value = false;
    if (found) {
      customers.value = found;
      optionsDue = false;
      void members.load();
    }
    options.onLoaded?.();
  }

  // located is cleared, or the search would stay confined to the linked record. The link is left
  // before the first page is read.
  function search(): Promise<void> {
    return work.guarded(async () => {
      work.reset();
      query.value = managedQuery(filters, tiers.value);
      located.value = '';
      await link.leave();
      await load(1);
    });
  }

  async function resetFilters(): Promise<void> {
    await work.guarded(async () => {
      work.reset();
      // Assigned into the same reactive object, since the form and the functions here hold on to
      // it.
      Object.assign(filters, emptyManagedFilters());
      query.value = {};
      located.value = '';
      await link.leave();
      await load(1);
    });
  }

  // Keeps query, located and the position, as load gets no page number, but marks the customer
  // options as due.
  function refresh(): Promise<void> {
    return work.guarded(() => {
      work.reset();
      optionsDue = true;
      return load();
    });
  }

  // Pages through the applied query, so filters edited but not yet searched do not mix into later
  // pages.
  function turnTo(at: number, size: number): Promise<void> {
    return work.guarded(() => {
      work.reset();
      return load(at, size);
    });
  }
}
