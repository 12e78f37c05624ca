import { isScanSound } from '../../../src/api/sales/trade-form-rules';
import type { BusinessRecordFields } from '../../../src/api/sales/trade-record-fields';
import type {
  BusinessRecordKind,
  BusinessRecordStatus,
  TradeStatusChange,
} from '../../../src/api/sales/trade-records';
import { CONTRACT_PAGES } from '../../../src/api/sales/trade-rules';
import type { RecordEntity } from '../../../src/api/record-files';

export interface StoredTrade<Kind extends BusinessRecordKind> {
  /** Price, total or amount; none on visits. */
  amountText: null | string;
  fields: BusinessRecordFields[Kind];
  /** Newest first. */
  history: TradeStatusChange[];
  id: string;
  kind: Kind;
  ownerUserId: string;
  status: BusinessRecordStatus;
  tenantId: string;
  updatedAt: string;
}

/** A record of any kind; its `kind` tells the fields. */
export type AnyTrade = { [Kind in BusinessRecordKind]: StoredTrade<Kind> }[BusinessRecordKind];
export type TradeOf<Kind extends BusinessRecordKind> = Extract<AnyTrade, { kind: Kind }>;

export const hasSoundScan = ({ fields }: StoredTrade<'contracts'>): boolean =>
  isScanSound(fields.complianceStatus);

export const isOf =
  <Kind extends BusinessRecordKind>(kind: Kind) =>
  (record: AnyTrade): record is TradeOf<Kind> =>
    record.kind === kind;

/** What allows writing, the code for numbers and attachments, and the page of each kind. */
export const tradeKinds = {
  contracts: { buttons: ['CRM_TRADE_WRITE'], entity: 'CONTRACT', page: '/sales/commercial' },
  invoices: { buttons: ['CRM_INVOICE_WRITE'], entity: 'INVOICE', page: '/sales/invoices' },
  payments: { buttons: ['CRM_TRADE_WRITE'], entity: 'PAYMENT', page: '/sales/commercial' },
  products: { buttons: ['CRM_TRADE_WRITE'], entity: 'PRODUCT', page: '/sales/commercial' },
  visits: {
    buttons: ['CRM_VISIT_WRITE', 'CRM_TRADE_WRITE'],
    entity: 'VISIT',
    page: '/sales/visits',
  },
} as const satisfies Readonly<
  Record<BusinessRecordKind, { buttons: readonly string[]; entity: RecordEntity; page: string }>
>;

/**
 * The pages that show records of a kind: invoices name contracts and payments, quotations products,
 * and on the phone visits stand beside the contracts.
 */
export const readingPages: Readonly<Record<BusinessRecordKind, readonly string[]>> = {
  contracts: CONTRACT_PAGES,
  invoices: ['/sales/invoices'],
  payments: ['/sales/commercial', '/sales/invoices'],
  products: ['/sales/commercial', '/sales/opportunities'],
  visits: ['/sales/commercial', '/sales/visits'],
};

export const isTradeKind = (kind: unknown): kind is BusinessRecordKind =>
  typeof kind === 'string' && Object.hasOwn(tradeKinds, kind);

export const customerIdOf = (record: AnyTrade): string =>
  record.kind === 'products' ? '' : record.fields.customerId;

/** The code of a product, the number of every other record. */
export const numberOf = (record: AnyTrade): string =>
  record.kind === 'products' ? record.fields.code : record.fields.number;
