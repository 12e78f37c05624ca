/*
 * Sets up the mobile customer list together with the notice about the overview figure that led to
 * it. The route query is parsed into an entry; its conditions go to the list, and the notice takes
 * its total from the list's loader.
 */
import { listCustomerRecordsApi, type CustomerRecord } from '@/api/sales/customer-records';
import { customerItemKey, parseSalesListEntry, type SalesDirectory } from '@/records/sales';
import { type PageTools } from '@/records/use-page-tools';
import { useEntryNotice, useRecordList } from '@/records/mobile/list';

import {
  CUSTOMER_CONDITIONS,
  customerFiltersFromListEntry,
  customerListQuery,
  defaultCustomerListFilters,
  type CustomerListFilters,
} from './customer-list-filters';

const STATUSES = ['ACTIVE', 'INACTIVE'];

/** The customers that the user may see, and the figure of the overview that led to them. */
export function useCustomerList(options: {
  directory: SalesDirectory;
  /** Called before the conditions of another figure are applied. */
  onAsked: () => void;
  page: PageTools;
}) {
  const { directory, page } = options;
  // A function, so that each call parses the query of the route as it stands then.
  const entry = () => parseSalesListEntry(page.route.query, STATUSES);

  const list = useRecordList<CustomerRecord, CustomerListFilters>({
    asked: {
      keys: ['status', 'owner', 'scope', 'metric'],
      // Uses notice, which is declared further down. It must not run before useRecordList has
      // returned, or the access throws.
      onApply() {
        options.onAsked();
        notice.follow();
      },
      read: (tiers) => customerFiltersFromListEntry(entry(), tiers),
    },
    conditions: CUSTOMER_CONDITIONS,
    defaults: defaultCustomerListFilters,
    directory,
    fetch: ({ filters, keyword, tiers }, ...rest) => {
      const query = customerListQuery(filters, keyword, { selfId: directory.selfId, tiers });
      return listCustomerRecordsApi(query, ...rest);
    },
    itemKey: customerItemKey,
    memoryKey: 'SalesCustomers',
    page,
    unfiltered: '可访问客户',
  });
  const notice = useEntryNotice({
    entry,
    labels: { 'customers-active': '合作中客户' },
    page,
    // Undefined until the list is ready, so no total is given out while a read is under way or has
    // failed.
    total: () => (list.loader.state.status === 'ready' ? list.loader.state.total : undefined),
    unit: '个',
  });

  return { list, notice };
}
