import { encodePathSegment } from '../path-segment';
import type { CrmRequestConfig } from '../request';
import { CRM_CREATION_CONFIG, mergeRequestConfig, requestClient } from '../request';
import type { CustomerOption } from './contact-records';
import type { NumberReservation } from './customer-records';
import type { BusinessRecordFields } from './trade-record-fields';

export type BusinessRecordKind = 'contracts' | 'invoices' | 'payments' | 'products' | 'visits';

/** Of contracts, payments and invoices. */
export type ApprovedRecordStatus =
  'APPROVED' | 'DRAFT' | 'PENDING_APPROVAL' | 'REJECTED' | 'VOIDED';
export type ProductStatus = 'ACTIVE' | 'INACTIVE';
export type VisitStatus = 'CANCELLED' | 'COMPLETED' | 'PLANNED';
export type BusinessRecordStatus = ApprovedRecordStatus | ProductStatus | VisitStatus;

/** What the user may do with a record now; `EDIT` and `PLAN` have writes of their own. */
export type BusinessRecordAction =
  'CANCEL' | 'COMPLETE' | 'DEACTIVATE' | 'EDIT' | 'ISSUE' | 'PLAN' | 'SUBMIT' | 'VOID';

export type ProductAvailability = 'AVAILABLE' | 'EXPIRED' | 'INACTIVE' | 'NOT_STARTED';

interface KeptFields {
  ownerUserId: string;
  status: BusinessRecordStatus;
  /** The version: every write on the record sends it back. */
  updatedAt: string;
}

type BusinessRecordData<Kind extends BusinessRecordKind = BusinessRecordKind> =
  BusinessRecordFields[Kind] & KeptFields & Record<string, unknown>;

/** One record of any kind; with the kind given its fields are typed. */
export interface BusinessRecord<Kind extends BusinessRecordKind = BusinessRecordKind> {
  actions: BusinessRecordAction[];
  /** None on visits */
  amountText?: null | string;
  /** Products only */
  availability?: ProductAvailability;
  /** Contracts and visits: of the contact that they name, who may be out of use by now. */
  contactName?: string;
  /** Payments, invoices, visits: tells which contract it is where that can't be opened. */
  contractNumber?: string;
  /** Every kind but products */
  customerName?: string;
  data: BusinessRecordData<Kind>;
  id: string;
  /** It could be voided, but for what rests on it. */
  inUse?: boolean;
  /** Contracts: of the opportunity that they name, which can be out of the reader's sight. */
  opportunityName?: string;
  /** Invoices: of the payment that they are for, also once it was voided. */
  paymentNumber?: string;
}

export interface TradeRecordFilters {
  availability?: string;
  contractId?: string;
  customerId?: string;
  /** By the owner alone: what others shared belongs to none. */
  dataScope?: string;
  /** The days on which visits are planned */
  from?: string;
  id?: string;
  issueStatus?: string;
  keyword?: string;
  status?: string;
  to?: string;
}

export interface BusinessRecordPage<Kind extends BusinessRecordKind = BusinessRecordKind> {
  items: BusinessRecord<Kind>[];
  total: number;
}

export interface TradeOptions {
  canManageProducts: boolean;
  contracts: BusinessRecord<'contracts'>[];
  customers: CustomerOption[];
  /** Where the enterprise wants it so, payments wait for the check of the sealed contract. */
  paymentsWaitForScan?: boolean;
}

export interface InvoiceProfileDraft {
  bankAccount: string;
  bankName: string;
  invoiceTitle: string;
  registeredAddress: string;
  registeredPhone: string;
  remark: string;
  taxNumber: string;
  titleType: 'INDIVIDUAL' | 'ORGANIZATION';
}

export interface InvoiceProfile extends InvoiceProfileDraft {
  id: string;
}

export interface CustomerTradeOptions {
  contacts: { displayName: string; id: string }[];
  contracts: BusinessRecord<'contracts'>[];
  /** Also those that have ended, which an approved contract names no more */
  opportunities: { ended?: boolean; id: string; name: string }[];
  payments: BusinessRecord<'payments'>[];
  profiles: InvoiceProfile[];
}

export interface TradeStatusChange {
  changedAt: string;
  fromStatus?: null | string;
  reason?: null | string;
  /** The reason is kept from this user. */
  reasonHidden?: boolean;
  toStatus: string;
}

export type TradeFields = Readonly<Record<string, unknown>>;
/** The `updatedAt` that the user saw. */
export type SeenVersion = null | string | undefined;

export const recordsPath = '/v1/business-records';
export const recordPath = (kind: BusinessRecordKind, id: string) =>
  `${recordsPath}/${kind}/${encodePathSegment(id)}`;
export const versioned = (fields: TradeFields, seen: SeenVersion) => ({
  expectedUpdatedAt: seen ?? '',
  fields,
});

export function queryTradeRecordsApi<Kind extends BusinessRecordKind>(
  kind: Kind,
  filters: TradeRecordFilters,
  page = 1,
  size = 20,
  config?: CrmRequestConfig,
): Promise<BusinessRecordPage<Kind>> {
  const given = Object.entries(filters).filter(([, value]) => value);
  const params = { ...Object.fromEntries(given), page, size };
  return requestClient.get(`${recordsPath}/${kind}/page`, mergeRequestConfig({ params }, config));
}

export function getTradeRecordApi<Kind extends BusinessRecordKind>(
  kind: Kind,
  id: string,
  config?: CrmRequestConfig,
): Promise<BusinessRecord<Kind>> {
  return requestClient.get(recordPath(kind, id), config);
}

export function createTradeRecordApi<Kind extends BusinessRecordKind>(
  kind: Kind,
  fields: TradeFields,
  numberReservationId?: string,
): Promise<BusinessRecord<Kind>> {
  const body = numberReservationId ? { fields, numberReservationId } : { fields };
  return requestClient.post(`${recordsPath}/${kind}`, body, CRM_CREATION_CONFIG);
}

export function updateTradeRecordApi<Kind extends BusinessRecordKind>(
  kind: Kind,
  id: string,
  fields: TradeFields,
  seen: SeenVersion,
): Promise<BusinessRecord<Kind>> {
  return requestClient.put(recordPath(kind, id), versioned(fields, seen));
}

export function tradeRecordActionApi(
  kind: BusinessRecordKind,
  id: string,
  action: BusinessRecordAction,
  fields: TradeFields,
  seen: SeenVersion,
  requestId?: string,
): Promise<unknown> {
  return requestClient.post(`${recordPath(kind, id)}/actions/${action}`, {
    ...versioned(fields, seen),
    ...(requestId ? { requestId } : {}),
  });
}

export function tradeRecordHistoryApi(
  kind: BusinessRecordKind,
  id: string,
  config?: CrmRequestConfig,
): Promise<TradeStatusChange[]> {
  return requestClient.get(`${recordPath(kind, id)}/history`, config);
}

export function reserveTradeNumberApi(kind: BusinessRecordKind): Promise<NumberReservation> {
  return requestClient.post(`${recordsPath}/${kind}/number-reservations`);
}

/** Without a customer what may be created at all, with one what can be linked for that customer. */
export function tradeOptionsApi(
  customerId?: '' | undefined,
  config?: CrmRequestConfig,
): Promise<TradeOptions>;
export function tradeOptionsApi(
  customerId: string,
  config?: CrmRequestConfig,
): Promise<CustomerTradeOptions>;
export function tradeOptionsApi(
  customerId?: string,
  config?: CrmRequestConfig,
): Promise<CustomerTradeOptions | TradeOptions> {
  const params = customerId ? { customerId } : {};
  return requestClient.get(`${recordsPath}/options`, mergeRequestConfig({ params }, config));
}

/** The products that a contract signed on that day in that currency may name. */
export function tradeProductSelectionsApi(
  onDate: string,
  currency: string,
): Promise<BusinessRecord<'products'>[]> {
  return requestClient.get(`${recordsPath}/products/selections`, { params: { currency, onDate } });
}

export function createTradeInvoiceProfileApi(
  customerId: string,
  profile: InvoiceProfileDraft,
): Promise<InvoiceProfile> {
  return requestClient.post(
    `${recordsPath}/customers/${encodePathSegment(customerId)}/profiles`,
    profile,
    CRM_CREATION_CONFIG,
  );
}
