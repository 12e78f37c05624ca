import type { PageLocation } from './reminder-items';

/**
 * The phone's pages of visits and invoices only show them: visits are completed among the trade
 * records, invoices decided on among the approvals.
 */
export function phoneWorkplace(
  location: null | PageLocation,
  opens: (path: string) => boolean,
): null | PageLocation {
  const { path, query = {} } = location ?? {};
  const commercial = '/sales/commercial';
  const approvals = '/office/approvals';
  if (path === '/sales/visits' && opens(commercial)) {
    return { path: commercial, query: { ...query, tab: 'visits' } };
  }
  if (path === '/sales/invoices' && query.entityId && opens(approvals)) {
    return { path: approvals, query: { recordId: query.entityId } };
  }
  return location;
}

/** Pages whose records the phone finds by their names, in the order in which business comes about. */
export const SEARCHED_PAGES = [
  '/sales/leads',
  '/sales/customers',
  '/sales/contacts',
  '/sales/opportunities',
] as const;
