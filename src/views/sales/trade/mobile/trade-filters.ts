import type { LocationQuery } from 'vue-router';

import type { BusinessRecordKind, TradeRecordFilters } from '@/api/sales/trade-records';
import { PRODUCT_AVAILABILITY_LABELS, tradeStatusOptions } from '@/api/sales/trade-rules';
import {
  customerCondition,
  isRecordId,
  type ListCondition,
  recordCondition,
} from '@/records/mobile/list';

import { TRADE_MOBILE_KINDS, type TradeMobileKind } from './trade-texts';

const LONGEST_KEYWORD = 160;

/** An empty text is no condition. */
export interface TradeFilters {
  availability: string;
  customerId: string;
  /** Only for the chip */
  customerName: string;
  /** These records know none. */
  dataScope?: never;
  /** The one record that a link shows */
  id: string;
  issueStatus: string;
  status: string;
}

export const emptyTradeFilters = (): TradeFilters => ({
  availability: '',
  customerId: '',
  customerName: '',
  id: '',
  issueStatus: '',
  status: '',
});

export function tradeListQuery(
  { customerName, ...filters }: TradeFilters,
  keyword: string,
): TradeRecordFilters {
  const asked = { ...filters, keyword: keyword.trim().slice(0, LONGEST_KEYWORD) };
  return Object.fromEntries(Object.entries(asked).filter(([, value]) => value));
}

/** The kind that an address asks for. */
export const linkedTradeKind = ({ tab }: LocationQuery): TradeMobileKind =>
  TRADE_MOBILE_KINDS.find((kind) => kind === tab) ?? 'contracts';

/** The customer, or the status, of the records that an address asks for. */
export function linkedTradeFilters(
  kind: TradeMobileKind,
  query: LocationQuery,
): TradeFilters | undefined {
  const { customerId, customerName, status } = query;
  if (kind === 'products' || linkedTradeKind(query) !== kind) return undefined;
  const known = tradeStatusOptions(kind).find(({ value }) => value === status);
  if (known || status === 'ALL') return { ...emptyTradeFilters(), status: known?.value ?? '' };
  if (typeof customerId !== 'string' || !isRecordId(customerId)) return undefined;
  const name = typeof customerName === 'string' ? customerName : '';
  return { ...emptyTradeFilters(), customerId, customerName: name };
}

export function tradeConditions(
  kind: BusinessRecordKind,
  /** For links without the name */
  customerNameOf?: (customerId: string) => string,
): ListCondition<TradeFilters>[] {
  return [
    { key: 'status', label: '业务状态', options: tradeStatusOptions(kind) },
    ...(kind === 'products' ? [availability] : [customerCondition<TradeFilters>(customerNameOf)]),
    ...(kind === 'invoices' ? [issueStatus] : []),
    recordCondition<TradeFilters>(),
  ];
}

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
