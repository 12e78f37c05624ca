/*
 * Supplies the words that the phone's trade cards, facts, rows and menus share. Raw values pass
 * through toFieldText, mostly by way of trimmed, before they are tested or shown. Codes go through
 * labelOf, which finds a label or returns the caller's fallback; entryOf adds a tone and a mark
 * for whether the code is known. Titles, periods and money texts are put together from the same
 * small helpers, so an absent value reads alike wherever they are used.
 */
import type { BusinessRecord, BusinessRecordKind } from '@/api/sales/trade-records';
import {
  PRODUCT_AVAILABILITY_LABELS,
  TRADE_KIND_LABELS,
  toFieldText,
  tradeStatusOptions,
  VISIT_METHOD_LABELS,
  VISIT_SATISFACTION_LABELS,
} from '@/api/sales/trade-rules';
import { formatShanghaiDate } from '@/shared/shanghai-time';
import type { CrmEnumEntry, SemanticTone } from '@/shared/crm-enum';
import { formatDecimal } from '@/shared/display-format';

import { PLAN_STATUS_LABELS } from '../payment-plans';

/** What the phone works on; invoices are only looked at. */
export const TRADE_MOBILE_KINDS = ['products', 'contracts', 'payments', 'visits'] as const;
/**
 * Derived from the list, so the type and the kinds tried at run time cannot drift apart.
 */
export type TradeMobileKind = (typeof TRADE_MOBILE_KINDS)[number];

export const TRADE_MOBILE_KIND_LABELS: Readonly<Record<TradeMobileKind, string>> = {
  contracts: TRADE_KIND_LABELS.contracts,
  payments: TRADE_KIND_LABELS.payments,
  products: TRADE_KIND_LABELS.products,
  visits: '回访',
};

/**
 * One table for record statuses, product availability and instalments, so a code used by more than
 * one has the same tone in each. Codes not listed here come out neutral.
 */
const TONES: Readonly<Record<string, SemanticTone>> = {
  ACTIVE: 'success',
  APPROVED: 'success',
  AVAILABLE: 'success',
  COMPLETED: 'success',
  NOT_STARTED: 'info',
  OVERDUE: 'danger',
  PAID: 'success',
  PARTIALLY_PAID: 'info',
  PENDING_APPROVAL: 'warning',
  PLANNED: 'info',
  REJECTED: 'danger',
};

type Labels = Readonly<Record<string, string>>;

function entryOf(labels: Labels, value: unknown, fallback = '状态待核实'): CrmEnumEntry {
  const code = trimmed(value);
  const label = labelOf(labels, code, '');
  // Without a label the code itself is not shown; the entry is marked unknown and asks for a
  // refresh.
  if (!label) {
    return {
      description: '状态需要刷新后核对。',
      known: false,
      label: fallback,
      semantic: 'neutral',
    };
  }
  // Reached only by codes that have a label, so an unknown code cannot pick up a tone.
  const semantic = TONES[code] ?? 'neutral';
  return { description: `状态为“${label}”。`, known: true, label, semantic };
}

export function tradeStatusEntry(kind: BusinessRecordKind, status: unknown): CrmEnumEntry {
  // Turns the options, a list, into the code-to-label table that entryOf expects. The codes depend
  // on the kind, so one valid for payments may be unknown for visits.
  const labels = tradeStatusOptions(kind).map(({ label, value }) => [value, label]);
  return entryOf(Object.fromEntries(labels) as Labels, status);
}

export const productAvailabilityEntry = ({ availability }: BusinessRecord): CrmEnumEntry =>
  entryOf(PRODUCT_AVAILABILITY_LABELS, availability, '暂不可用');

export const instalmentStatusEntry = (status: unknown): CrmEnumEntry =>
  entryOf(PLAN_STATUS_LABELS, status);

export const visitMethodLabel = (code: unknown): string =>
  labelOf(VISIT_METHOD_LABELS, code, '未知方式');

export const visitSatisfactionLabel = (code: unknown): string =>
  labelOf(VISIT_SATISFACTION_LABELS, code, '—');

function labelOf(labels: Labels, value: unknown, fallback: string): string {
  const code = toFieldText(value);
  // Looks at the table's own keys only; a code such as toString would otherwise find a function
  // inherited from the prototype. An empty label counts as none.
  return (Object.hasOwn(labels, code) && labels[code]) || fallback;
}

export const trimmed = (value: unknown): string => toFieldText(value).trim();

/**
 * Zero is kept, provided it arrives as text: "0" is not empty, while spaces alone give the dash.
 */
export const orDash = (value: unknown): string => trimmed(value) || '—';

export const tradeMoneyText = (value: unknown): string => formatDecimal(trimmed(value));

/** Three letters, or none at all. */
export function tradeCurrencyCode(record: Pick<BusinessRecord, 'data'> | undefined): string {
  const code = trimmed(record?.data.currency).toUpperCase();
  // Checked after trimming and capitals, so "cny " gives CNY and "CNYX" gives the empty text,
  // which callers can leave out when joining.
  return /^[A-Z]{3}$/.test(code) ? code : '';
}

export const withCurrencyLabel = (label: string, code: string): string =>
  code ? `${label}（${code}）` : label;

export const dateText = (value: unknown): string => formatShanghaiDate(toFieldText(value));

export const tradeValidityText = ({ data }: Pick<BusinessRecord, 'data'>): string =>
  `${dateText(data.validFrom)} 至 ${data.validTo ? dateText(data.validTo) : '不限'}`;

export function contractPeriodText({ data }: Pick<BusinessRecord, 'data'>): string {
  const ends = [data.startDate, data.endDate];
  // One date is enough to show the period; the missing end is then left to dateText. With neither
  // there is a single dash.
  return ends.some(Boolean) ? ends.map(dateText).join(' 至 ') : '—';
}

export const customerText = ({ customerName }: BusinessRecord): string =>
  trimmed(customerName) || '暂不可用';

/** How a record is told from the others of its kind. */
export function tradeRecordTitle(
  kind: BusinessRecordKind,
  { customerName, data }: Pick<BusinessRecord, 'customerName' | 'data'>,
): string {
  // The parts for each kind, most telling first. A payment has its number alone, and a visit takes
  // the customer's name in place of one of its own.
  const names = {
    contracts: [data.number, data.name],
    invoices: [data.number, data.invoiceTitle],
    payments: [data.number],
    products: [data.code, data.name],
    visits: [data.number, customerName],
  }[kind];
  const fallbacks: Partial<Record<BusinessRecordKind, string>> = {
    invoices: '发票申请',
    visits: '回访记录',
  };
  // Empty parts go before joining, so HT-001 without a name has no trailing dot. Only when nothing
  // is left does the fallback of the kind, or the general one, apply.
  const title = names.map(trimmed).filter(Boolean).join(' · ');
  return title || (fallbacks[kind] ?? '名称暂不可用');
}
