import { encodePathSegment } from '../path-segment';
import type { CrmRequestConfig } from '../request';
import { mergeRequestConfig, optionalConfigArgs, requestClient } from '../request';
import type { CustomerOption } from './contact-records';
import type { NumberReservation } from './customer-records';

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
export type ContractComplianceStatus =
  | 'MANUAL_REVIEW_REQUIRED'
  | 'NON_COMPLIANT_BLOCK'
  | 'NOT_APPLICABLE'
  | 'PENDING_SCAN'
  | 'VERIFIED_EFFECTIVE';

type Optional = null | string;

/** As sent; money, quantities and percentages are decimal texts. */
export interface ContractLineWrite {
  /** Percentage taken off the price */
  discountRate: string;
  productId: string;
  quantity: string;
  unitPrice: string;
}

export interface ContractLine extends ContractLineWrite {
  displayOrder: number;
  id: string;
  lineAmount: string;
  name?: string;
  productName?: string;
  quantityPrecision?: null | number;
  unitName: string;
}

/** The fields of each kind; dates are `YYYY-MM-DD`, times are instants. */
export interface BusinessRecordFields {
  contracts: {
    complianceStatus: ContractComplianceStatus;
    currency: string;
    customerId: string;
    endDate: Optional;
    lines: ContractLine[];
    name: string;
    number: string;
    opportunityId: Optional;
    orderDate: string;
    primaryContactId: Optional;
    remark: Optional;
    startDate: Optional;
  };
  invoices: {
    amount: string;
    applicationDate: string;
    contractId: string;
    currency: string;
    customerId: string;
    invoiceProfileId: string;
    invoiceTitle: string;
    invoiceType: string;
    issuedInvoiceNumber: Optional;
    issueStatus: 'ISSUED' | 'NOT_ISSUED';
    number: string;
    paymentReceiptId: Optional;
    recipientAddress: Optional;
    recipientName: Optional;
    recipientPhone: Optional;
    remark: Optional;
  };
  payments: {
    amount: string;
    contractId: string;
    currency: string;
    customerId: string;
    number: string;
    paymentDate: string;
    paymentMethod: string;
    paymentPlanId: Optional;
    remark: Optional;
  };
  products: {
    code: string;
    currency: string;
    description: Optional;
    name: string;
    /** None: the unit's default */
    quantityPrecision: null | number;
    specification: Optional;
    standardPrice: string;
    unitName: string;
    validFrom: string;
    validTo: Optional;
  };
  visits: {
    cancelReason?: Optional;
    completedAt?: Optional;
    /** The customer follow-up that the completion wrote */
    completionFollowUpId?: Optional;
    contactId: Optional;
    contractId: Optional;
    customerId: string;
    method: string;
    nextFollowUpAt?: Optional;
    number: string;
    plannedAt: string;
    purpose: string;
    result?: Optional;
    /** The result is kept from this user. */
    resultHidden?: boolean;
    satisfaction?: Optional;
    visibility?: 'OWNER_ONLY' | 'TEAM' | null;
  };
}

interface KeptFields {
  ownerUserId: string;
  status: BusinessRecordStatus;
  /** The version: every write on the record sends it back. */
  updatedAt: string;
}

export type BusinessRecordData<Kind extends BusinessRecordKind = BusinessRecordKind> =
  BusinessRecordFields[Kind] & KeptFields & Record<string, unknown>;

/** One record of any kind; with the kind given its fields are typed. */
export interface BusinessRecord<Kind extends BusinessRecordKind = BusinessRecordKind> {
  actions: BusinessRecordAction[];
  /** None on visits */
  amountText?: null | string;
  /** Products only */
  availability?: ProductAvailability;
  /** Every kind but products */
  customerName?: string;
  data: BusinessRecordData<Kind>;
  id: string;
}

export interface TradeRecordFilters {
  availability?: string;
  contractId?: string;
  customerId?: string;
  id?: string;
  issueStatus?: string;
  keyword?: string;
  status?: string;
}

export interface BusinessRecordPage<Kind extends BusinessRecordKind = BusinessRecordKind> {
  items: BusinessRecord<Kind>[];
  total: number;
}

export interface TradeOptions {
  canManageProducts: boolean;
  contracts: BusinessRecord<'contracts'>[];
  customers: CustomerOption[];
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
  opportunities: { id: string; name: string }[];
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

export type PaymentPlanStatus = 'OVERDUE' | 'PAID' | 'PARTIALLY_PAID' | 'PENDING' | 'VOIDED';

export interface PaymentPlanDraft {
  dueDate: string;
  paymentMethod: null | string;
  plannedAmount: string;
  reminderDays: number;
  remark: null | string;
}

export interface PaymentPlanInstalment extends PaymentPlanDraft {
  /** Only when the instalment is read alone */
  contractId?: string;
  id: string;
  outstandingAmount: string;
  sequenceNumber: number;
  status: PaymentPlanStatus;
  updatedAt: string;
}

export interface PaymentPlanSummary {
  plans: PaymentPlanInstalment[];
  summary: {
    activePlannedAmount: string;
    approvedReceivedAmount: string;
    contractAmount: string;
    currency: string;
    outstandingAmount: string;
    unplannedAmount: string;
  };
}

export type TradeFields = Readonly<Record<string, unknown>>;
/** The `updatedAt` that the user saw. */
type SeenVersion = null | string | undefined;

const root = '/v1/business-records';
const recordPath = (kind: BusinessRecordKind, id: string) =>
  `${root}/${kind}/${encodePathSegment(id)}`;
const plansPath = (contractId: string) => `${recordPath('contracts', contractId)}/payment-plans`;
const versioned = (fields: TradeFields, seen: SeenVersion) => ({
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
  return requestClient.get(`${root}/${kind}/page`, mergeRequestConfig({ params }, config));
}

export function getTradeRecordApi<Kind extends BusinessRecordKind>(
  kind: Kind,
  id: string,
  config?: CrmRequestConfig,
): Promise<BusinessRecord<Kind>> {
  return requestClient.get(recordPath(kind, id), ...optionalConfigArgs(config));
}

export function createTradeRecordApi<Kind extends BusinessRecordKind>(
  kind: Kind,
  fields: TradeFields,
  numberReservationId?: string,
): Promise<BusinessRecord<Kind>> {
  const body = numberReservationId ? { fields, numberReservationId } : { fields };
  return requestClient.post(`${root}/${kind}`, body);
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
  config?: CrmRequestConfig,
  requestId?: string,
): Promise<unknown> {
  return requestClient.post(
    `${recordPath(kind, id)}/actions/${action}`,
    { ...versioned(fields, seen), ...(requestId ? { requestId } : {}) },
    ...optionalConfigArgs(config),
  );
}

export function tradeRecordHistoryApi(
  kind: BusinessRecordKind,
  id: string,
  config?: CrmRequestConfig,
): Promise<TradeStatusChange[]> {
  return requestClient.get(`${recordPath(kind, id)}/history`, ...optionalConfigArgs(config));
}

export function reserveTradeNumberApi(kind: BusinessRecordKind): Promise<NumberReservation> {
  return requestClient.post(`${root}/${kind}/number-reservations`);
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
  return requestClient.get(`${root}/options`, mergeRequestConfig({ params }, config));
}

/** The products that a contract signed on that day in that currency may name. */
export function tradeProductSelectionsApi(
  onDate: string,
  currency: string,
): Promise<BusinessRecord<'products'>[]> {
  return requestClient.get(`${root}/products/selections`, { params: { currency, onDate } });
}

export function createTradeInvoiceProfileApi(
  customerId: string,
  profile: InvoiceProfileDraft,
): Promise<InvoiceProfile> {
  return requestClient.post(`${root}/customers/${encodePathSegment(customerId)}/profiles`, profile);
}

export function tradePaymentPlansApi(
  contractId: string,
  config?: CrmRequestConfig,
): Promise<PaymentPlanSummary> {
  return requestClient.get(plansPath(contractId), ...optionalConfigArgs(config));
}

export function createTradePaymentPlansApi(
  contractId: string,
  fields: { plans: readonly PaymentPlanDraft[] },
  seen: SeenVersion,
): Promise<unknown> {
  return requestClient.post(plansPath(contractId), versioned(fields, seen));
}

export function updateTradePaymentPlanApi(
  contractId: string,
  planId: string,
  fields: PaymentPlanDraft,
  seen: SeenVersion,
): Promise<unknown> {
  const path = `${plansPath(contractId)}/${encodePathSegment(planId)}`;
  return requestClient.put(path, versioned({ ...fields }, seen));
}

export function voidTradePaymentPlanApi(
  contractId: string,
  planId: string,
  seen: SeenVersion,
): Promise<unknown> {
  const path = `${plansPath(contractId)}/${encodePathSegment(planId)}/void`;
  return requestClient.post(path, versioned({}, seen));
}

export function getTradePaymentPlanApi(
  id: string,
  config?: CrmRequestConfig,
): Promise<PaymentPlanInstalment> {
  const path = `${root}/payment-plans/${encodePathSegment(id)}`;
  return requestClient.get(path, ...optionalConfigArgs(config));
}
