/*
 * Configures the shared record list for contacts: how a page is fetched, how rows are keyed and
 * which filters apply at first. A customer named in the route query becomes the filters of one
 * customer's contacts.
 */
import { queryContactRecordsApi, type ContactRecord } from '@/api/sales/contact-records';
import { contactItemKey, type SalesDirectory } from '@/records/sales';
import { type PageTools } from '@/records/use-page-tools';
import { useRecordList } from '@/records/mobile/list';

import {
  CONTACT_CONDITIONS,
  contactListQuery,
  customerContactFilters,
  defaultContactListFilters,
  type ContactListFilters,
} from './contact-list-filters';

/** The contacts that the user may see, of one customer when the address names one. */
export function useContactList(options: {
  directory: SalesDirectory;
  /** Called before the list turns to another customer. */
  onCustomer: () => void;
  page: PageTools;
}) {
  const { directory, page } = options;

  return useRecordList<ContactRecord, ContactListFilters>({
    asked: {
      keys: ['customerId'],
      onApply: options.onCustomer,
      read() {
        const { customerId, customerName } = page.route.query;
        const id = page.single(customerId);
        // Without a customer id the result is undefined, not a filter with an empty id; a
        // customerName alone has no effect.
        return id ? customerContactFilters(id, page.single(customerName)) : undefined;
      },
    },
    conditions: CONTACT_CONDITIONS,
    defaults: defaultContactListFilters,
    directory,
    // Filters, keyword and tiers become the query; the remaining arguments are passed on unchanged
    // and in order.
    fetch: ({ filters, keyword, tiers }, ...rest) =>
      queryContactRecordsApi(contactListQuery(filters, keyword, tiers), ...rest),
    itemKey: contactItemKey,
    memoryKey: 'SalesContacts',
    page,
    unfiltered: '全部联系人',
  });
}
