/*
 * Keeps the filters of the phone lists and translates them in three directions. linkedTradeFilters
 * reads them from an address, tradeConditions describes them to the filter panel and its chips,
 * and tradeListQuery turns them into the request. All three rely on the empty text meaning no
 * condition, and both the link reader and the chips build new filter objects instead of changing
 * the one they get.
 */
import type { LocationQuery } from 'vue-router';

import type { BusinessRecordKind, TradeRecordFilters } from '@/api/sales/trade-records';
import { PRODUCT_AVAILABILITY_LABELS, tradeStatusOptions } from '@/api/sales/trade-rules';
import {
  customerCondition,
  isRecordId,
  type ListCondition,
  recordCondition,
} from '@/records/mobile/list';
import { parseSalesListEntry } from '@/records/sales/list-entry';
import { addDays, shanghaiToday, startOfWeek } from '@/shared/date-range';

import { TRADE_MOBILE_KINDS, type TradeMobileKind } from './trade-texts';

/**
 * In UTF-16 units, counted after the outer spaces are gone.
 */
const LONGEST_KEYWORD = 160;

/** Planned visits that should have been made before today, or that are left of this week */
type VisitDue = 'OVERDUE' | 'WEEK';

/**
 * The keys double as the accepted values of due; the labels appear on the chip.
 */
const DUE_LABELS: Readonly<Record<VisitDue, string>> = { OVERDUE: '已逾期', WEEK: '本周' };
const WHOSE_LABELS = { DEPT: '本部门', SELF: '本人' } as const;

/** An empty text is no condition. */
export interface TradeFilters {
  availability: string;
  customerId: string;
  /** Only for the chip */
  customerName: string;
  /** These records know none. */
  dataScope?: never;
  due: '' | VisitDue;
  /** The one record that a link shows */
  id: string;
  issueStatus: string;
  status: string;
  /** Whose records a figure counted */
  whose: '' | keyof typeof WHOSE_LABELS;
}

/**
 * A function and not a constant, so each caller gets an object of its own to spread or change.
 */
export const emptyTradeFilters = (): TradeFilters => ({
  availability: '',
  customerId: '',
  customerName: '',
  due: '',
  id: '',
  issueStatus: '',
  status: '',
  whose: '',
});

/**
 * The customer name is taken out here because it serves the chip only, while due and whose are
 * renamed into what the request calls them. Today can be passed in, which fixes the date ranges
 * for a test.
 */
export function tradeListQuery(
  { customerName, due, whose, ...filters }: TradeFilters,
  keyword: string,
  today = shanghaiToday(),
): TradeRecordFilters {
  // On Friday 2026-12-18, OVERDUE asks up to 2026-12-17, and WEEK asks from that day to
  // 2026-12-20, six days after the Monday. Days of this week already past are therefore not in
  // WEEK.
  const asked = {
    ...filters,
    ...(due === 'OVERDUE' && { to: addDays(today, -1) }),
    ...(due === 'WEEK' && { from: today, to: addDays(startOfWeek(today), 6) }),
    dataScope: whose,
    keyword: keyword.trim().slice(0, LONGEST_KEYWORD),
  };
  // Drops each empty value, so an unset filter is absent from the request and not sent as an empty
  // text.
  return Object.fromEntries(Object.entries(asked).filter(([, value]) => value));
}

/** The kind that an address asks for. */
export const linkedTradeKind = ({ tab }: LocationQuery): TradeMobileKind =>
  TRADE_MOBILE_KINDS.find((kind) => kind === tab) ?? 'contracts';

/** In which an address names more than one record */
export const TRADE_FILTER_KEYS = ['customerId', 'due', 'status'] as const;

/** The customer, or the status, of the records that an address asks for. */
export function linkedTradeFilters(
  kind: BusinessRecordKind,
  query: LocationQuery,
): TradeFilters | undefined {
  const { customerId, customerName, due } = query;
  // A link speaks to one list only; undefined tells the others to keep their own filters. An
  // unknown tab counts as contracts, so tab=invoices narrows the contracts, and the invoices kind
  // gets nothing from any link.
  if (kind === 'products' || linkedTradeKind(query) !== kind) return undefined;
  const statuses = tradeStatusOptions(kind).map(({ value }) => value);
  const { ownerSelf, scope, status } = parseSalesListEntry(query, statuses);
  // A status goes before a customer: when both are in the address, the customer is ignored.
  if (status) {
    return {
      ...emptyTradeFilters(),
      due: due === 'OVERDUE' || due === 'WEEK' ? due : '',
      status,
      whose: ownerSelf ? 'SELF' : scope === 'DEPARTMENT' ? 'DEPT' : '',
    };
  }
  // A query parameter given twice arrives as an array, which the type check turns away before the
  // id is tested.
  if (typeof customerId !== 'string' || !isRecordId(customerId)) return undefined;
  const name = typeof customerName === 'string' ? customerName : '';
  return { ...emptyTradeFilters(), customerId, customerName: name };
}

export function tradeConditions(
  kind: BusinessRecordKind,
  /** For links without the name */
  customerNameOf?: (customerId: string) => string,
): ListCondition<TradeFilters>[] {
  // Due and whose have no options, so they can come from a link and be removed by their chip, but
  // offer nothing to choose from.
  return [
    { key: 'status', label: '业务状态', options: tradeStatusOptions(kind) },
    ...(kind === 'products' ? [availability] : [customerCondition<TradeFilters>(customerNameOf)]),
    ...(kind === 'invoices' ? [issueStatus] : []),
    dueCondition,
    whoseCondition,
    recordCondition<TradeFilters>(),
  ];
}

/**
 * The chip exists only while due is set. Removing it returns a copy with due cleared and leaves
 * the status as it was.
 */
const dueCondition: ListCondition<TradeFilters> = {
  chip: ({ due }) =>
    due
      ? { key: 'due', label: DUE_LABELS[due], remove: (rest) => ({ ...rest, due: '' }) }
      : undefined,
  key: 'due',
};

const whoseCondition: ListCondition<TradeFilters> = {
  chip: ({ whose }) =>
    whose
      ? {
          key: 'whose',
          label: `范围：${WHOSE_LABELS[whose]}`,
          remove: (rest) => ({ ...rest, whose: '' }),
        }
      : undefined,
  key: 'whose',
};

const availability: ListCondition<TradeFilters> = {
  key: 'availability',
  label: '可用性',
  options: Object.entries(PRODUCT_AVAILABILITY_LABELS).map(([value, label]) => ({ label, value })),
};

const issueStatus: ListCondition<TradeFilters> = {
  key: 'issueStatus',
  label: '开票状态',
  options: [
    { label: '未开票', value: 'NOT_ISSUED' },
    { label: '已开票', value: 'ISSUED' },
  ],
};
