import type { LocationQuery } from 'vue-router';

import { SALES_LIST_ENTRY_QUERY_KEYS } from './list-entry';

/** Keys that a sales page takes from the address when a link opens it. */
const consumedKeys = new Set<string>([
  'customerId',
  'entityId',
  'newFromFollowUp',
  'paymentPlanId',
  'pipeline',
  'recordId',
  'recordName',
  'recordType',
  ...SALES_LIST_ENTRY_QUERY_KEYS,
]);

export function stripSalesRouteQuery(query: LocationQuery): LocationQuery {
  return Object.fromEntries(Object.entries(query).filter(([key]) => !consumedKeys.has(key)));
}

export function allowedStatusQuery(query: LocationQuery, allowed: readonly string[]): string {
  return typeof query.status === 'string' && allowed.includes(query.status) ? query.status : '';
}

/** The record that a link to the page points at, or the empty text. */
export function routeRecordId(
  { entityId, recordId, recordType }: LocationQuery,
  page: 'contacts' | 'opportunities',
): string {
  if (typeof entityId === 'string') return entityId;
  const type = page === 'contacts' ? 'CONTACT' : 'OPPORTUNITY';
  return recordType === type && typeof recordId === 'string' ? recordId : '';
}
