/*
 * Registers the routes for customer records, contacts, accounts and members on one gateway. The
 * first three groups get a gateway made by `forPages` from their pages and the shared `further`
 * map, which adds pages route by route. Members get the plain gateway.
 */
import { forPages } from '../../core/page-rights';
import type { Gateway } from '../../core/types';
import { registerAccounts, registerMembers } from './accounts';
import { registerContacts } from './contacts';
import { registerCustomerRecords } from './customer-records';
import { customerPages } from './customer-rights';

const api = '/crm-api/v1';

/** Where customers and contacts are shown beside their own pages */
const further = {
  [`${api}/accounts`]: [
    '/channels/conversations',
    '/overview',
    '/sales/inbound',
    '/sales/marketing',
  ],
  [`${api}/accounts/:id/access`]: ['/sales/inbound', '/sales/marketing'],
  [`${api}/accounts/:id/contacts`]: ['/sales/customers', '/sales/opportunities'],
  [`${api}/accounts/:id/owner-history`]: ['/sales/workbench'],
  [`${api}/contact-records/page`]: ['/sales/customers'],
  [`${api}/customer-records`]: ['/overview', '/sales/follow-ups'],
  [`${api}/customer-records/:id`]: ['/sales/follow-ups', '/sales/leads', '/settings/business'],
};

export function registerCustomers(gateway: Gateway): void {
  const own = forPages(gateway, customerPages, further);
  registerCustomerRecords(own);
  // Contacts have a page list of their own. The same `further` is passed, so an entry added there
  // reaches this wrapper and `own` alike.
  registerContacts(forPages(gateway, ['/sales/contacts'], further));
  registerAccounts(own);
  // Records of every kind name their people.
  registerMembers(gateway);
}
