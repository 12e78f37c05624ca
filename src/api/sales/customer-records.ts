/*
 * Lists, reads, creates and changes customers as records that bundle the customer with the user's
 * access, the allowed actions and the source leads. Writes on an existing customer send back the
 * `updatedAt` that was last read, so a caller must keep it current. A create may be preceded by a
 * number reservation, and a merge by a preview that supplies the target's timestamp for the merge
 * command.
 */
import type { DataScope } from '@/framework/types';

import { encodePathSegment } from '../path-segment';
import type { CrmRequestConfig } from '../request';
import { CRM_CREATION_CONFIG, mergeRequestConfig, requestClient } from '../request';
import type { CustomerAccess, ShareAccess } from './customer-access';

export type CustomerListScope = 'ACCESSIBLE' | 'POOL';
export type CustomerStatus = 'ACTIVE' | 'INACTIVE';

export interface Customer {
  createdAt: string;
  customerNumber: string;
  id: string;
  name: string;
  ownerUserId?: null | string;
  status: CustomerStatus;
  /** Every write on the customer sends it back as `expectedUpdatedAt`. */
  updatedAt: string;
}

/**
 * Arrives with each record, so a list can show its actions without a request per row. It adds
 * `claim` and `view` to the rights that `deriveCustomerRights` works out locally.
 */
export interface CustomerActionFlags {
  assign: boolean;
  claim: boolean;
  edit: boolean;
  manage: boolean;
  merge: boolean;
  recycle: boolean;
  release: boolean;
  transfer: boolean;
  view: boolean;
}

export interface CustomerSourceLead {
  leadId: string;
  name: string;
}

export interface CustomerRecord {
  access: CustomerAccess;
  actions: CustomerActionFlags;
  customer: Customer;
  inPool: boolean;
  sources: CustomerSourceLead[];
}

export interface CustomerRecordQuery {
  dataScope?: DataScope;
  id?: string;
  keyword?: string;
  ownerUserId?: string;
  scope?: CustomerListScope;
  status?: '' | CustomerStatus;
}

export interface CustomerRecordPage {
  items: CustomerRecord[];
  page: number;
  size: number;
  total: number;
}

/** A record number taken before a create; abandoning the create leaves a gap. */
export interface NumberReservation {
  /**
   * When this is false, expect no number and no reservation id; both are optional for that reason.
   */
  enabled: boolean;
  number?: string;
  reservationId?: string;
}

export interface CustomerCreateRequest {
  customerNumber?: string;
  name: string;
  /**
   * Takes `reservationId` from the reservation, as `customerNumber` takes its `number`; send the
   * two together.
   */
  numberReservationId?: string;
  ownerUserId: string;
  reason: string;
  requestId: string;
}

export interface CustomerUpdate {
  /**
   * The `updatedAt` that the user's form was loaded with. If a colleague has saved since, the two
   * differ and the service can notice; a freshly fetched value would hide that change.
   */
  expectedUpdatedAt: string;
  name: string;
  status: CustomerStatus;
}

/**
 * Sent in the body in capitals, unlike the lower-case actions of customer-operations, which are
 * parts of a path.
 */
export type CustomerWriteAction =
  'ASSIGN' | 'CLAIM' | 'MERGE' | 'RECYCLE' | 'RELEASE' | 'REVOKE' | 'SHARE' | 'TRANSFER';

/**
 * One shape serves all eight actions, and the compiler does not tie fields to an action. A `SHARE`
 * without `userId` or `access` still compiles, so the caller must fill in what its action needs.
 */
export interface CustomerActionCommand {
  access?: ShareAccess;
  action: CustomerWriteAction;
  expectedUpdatedAt: string;
  reason?: string;
  requestId: string;
  targetCustomerId?: string;
  /**
   * Does for the merge target what `expectedUpdatedAt` does for the customer in the path;
   * `previewCustomerRecordMergeApi` returns the value.
   */
  targetUpdatedAt?: string;
  userId?: string;
}

export interface CustomerRecordMergePreview {
  preview: { counts: Record<string, number>; executable: boolean };
  targetUpdatedAt: string;
}

const recordPath = (id: string) => `/v1/customer-records/${encodePathSegment(id)}`;

export function listCustomerRecordsApi(
  query: CustomerRecordQuery,
  page = 1,
  size = 20,
  config?: CrmRequestConfig,
): Promise<CustomerRecordPage> {
  return requestClient.get(
    '/v1/customer-records',
    mergeRequestConfig({ params: { ...query, page, size } }, config),
  );
}

export function getCustomerRecordApi(
  id: string,
  config?: CrmRequestConfig,
): Promise<CustomerRecord> {
  return requestClient.get(recordPath(id), config);
}

/**
 * Resolves to the record after the change; take its `updatedAt` for the next write, since the old
 * one is outdated.
 */
export function updateCustomerRecordApi(id: string, body: CustomerUpdate): Promise<CustomerRecord> {
  return requestClient.put(recordPath(id), body);
}

export function createCustomerRecordApi(body: CustomerCreateRequest): Promise<CustomerRecord> {
  return requestClient.post('/v1/customer-records', body, CRM_CREATION_CONFIG);
}

export function reserveCustomerNumberApi(config?: CrmRequestConfig): Promise<NumberReservation> {
  // The `undefined` fills the place of the body, so that `config` is not sent as one. Each call is
  // a post that may take another number, so call it once per form.
  return requestClient.post('/v1/customer-records/number-reservations', undefined, config);
}

/**
 * Returns no typed record, so read the customer again before another write needs its `updatedAt`.
 */
export function runCustomerRecordActionApi(
  id: string,
  body: CustomerActionCommand,
): Promise<unknown> {
  return requestClient.post(`${recordPath(id)}/actions`, body);
}

/**
 * `expectedUpdatedAt` belongs to the customer in the path. The target is named by id alone, and
 * its timestamp comes back in the answer.
 */
export function previewCustomerRecordMergeApi(
  id: string,
  targetCustomerId: string,
  expectedUpdatedAt: string,
): Promise<CustomerRecordMergePreview> {
  return requestClient.post(`${recordPath(id)}/merge-preview`, {
    expectedUpdatedAt,
    targetCustomerId,
  });
}
