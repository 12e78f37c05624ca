/*
 * Reads and changes customer contacts as records that bundle the contact with its customer's name
 * and the user's access. Filtered lists come page by page, while changes go to a single record and
 * return it anew. Both kinds of change send `expectedUpdatedAt`, so the caller must hold the
 * version it last read.
 */
import type { DataScope } from '@/framework/types';

import { encodePathSegment } from '../path-segment';
import type { CrmRequestConfig } from '../request';
import { mergeRequestConfig, requestClient } from '../request';
import type { Contact, ContactPoint, ContactStatus } from './contacts';
import type { CustomerAccess } from './customer-access';

/**
 * `canEdit` stands beside `access`, which has a `canEdit` of its own; the two may differ. The
 * primary contact point is cut down to its type and masked value.
 */
export interface ContactRecord {
  access: CustomerAccess;
  canEdit: boolean;
  contact: Contact;
  customerName: string;
  primaryContactPoint?: null | Pick<ContactPoint, 'maskedValue' | 'type'>;
}

export interface ContactRecordQuery {
  customerId?: string;
  dataScope?: DataScope;
  id?: string;
  keyword?: string;
  /** Who owns the customer */
  ownerUserId?: string;
  primary?: boolean;
  status?: ContactStatus;
}

export interface ContactRecordPage {
  items: ContactRecord[];
  page: number;
  size: number;
  total: number;
}

/** A customer that the user may pick for a new contact or opportunity. */
export interface CustomerOption {
  canCreate: boolean;
  id: string;
  name: string;
}

/**
 * Holds only the role and the name. Status and the primary mark are changed through
 * `contactRecordActionApi`.
 */
export interface ContactRecordUpdate {
  businessRole: string;
  displayName: string;
  expectedUpdatedAt: string;
}

export type ContactRecordAction = 'DEACTIVATE' | 'PRIMARY';

const recordPath = (id: string) => `/v1/contact-records/${encodePathSegment(id)}`;

export function queryContactRecordsApi(
  filters: ContactRecordQuery,
  page = 1,
  size = 20,
  config?: CrmRequestConfig,
): Promise<ContactRecordPage> {
  // `page` and `size` follow the filters, so they win over keys of the same name. Without
  // arguments the first 20 records are asked for.
  return requestClient.get(
    '/v1/contact-records/page',
    mergeRequestConfig({ params: { ...filters, page, size } }, config),
  );
}

export function salesCustomerOptionsApi(
  kind: 'contacts' | 'opportunities',
  config?: CrmRequestConfig,
): Promise<CustomerOption[]> {
  // Both kinds share the answer's shape but ask different resources, so `canCreate` is told for
  // the kind in question.
  const resource = kind === 'contacts' ? 'contact-records' : 'opportunity-records';
  return requestClient.get(`/v1/${resource}/customer-options`, config);
}

export function getContactRecordApi(id: string, config?: CrmRequestConfig): Promise<ContactRecord> {
  return requestClient.get(recordPath(id), config);
}

export function updateContactRecordApi(
  id: string,
  body: ContactRecordUpdate,
): Promise<ContactRecord> {
  return requestClient.put(recordPath(id), body);
}

export function contactRecordActionApi(
  id: string,
  action: ContactRecordAction,
  expectedUpdatedAt: string,
): Promise<ContactRecord> {
  // The action goes in the body, so both actions share one path. The record returned can replace
  // the old one and supplies the next `expectedUpdatedAt`.
  return requestClient.post(`${recordPath(id)}/actions`, { action, expectedUpdatedAt });
}
