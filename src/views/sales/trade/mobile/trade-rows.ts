/*
 * Prepares rows for the lists inside a record: contract lines, payment instalments and status
 * history, and the note on payments still in approval. Each function sorts a copy or a mapped
 * array, so the data passed in keeps its order. Sums are formatted as received and not worked out
 * here. Gaps in the data become a dash or a fixed phrase, so a row is still shown.
 */
import type { PaymentPlanSummary } from '@/api/sales/payment-plans';
import type { BusinessRecord, TradeStatusChange } from '@/api/sales/trade-records';
import { formatShanghaiDateTime } from '@/shared/shanghai-time';
import type { CrmEnumEntry } from '@/shared/crm-enum';
import { VISIT_RESULT_OWNER_ONLY_NOTE } from '@/shared/follow-up-visibility';
import { newestFirst } from '@/shared/newest-first';

import {
  dateText,
  instalmentStatusEntry,
  tradeMoneyText,
  tradeStatusEntry,
  trimmed,
  type TradeMobileKind,
} from './trade-texts';

/** A sum with what it is made of. */
export interface TradeRow {
  /**
   * How the sum comes about, as one line of text, such as "2 × — · 原价" for a line without a price.
   */
  calc: string;
  key: string;
  name: string;
  status?: CrmEnumEntry;
  sum: string;
}

/** The products of a contract; their sums are the service's. */
export function contractLineRows({ data }: Pick<BusinessRecord, 'data'>): TradeRow[] {
  // Anything but an array counts as no lines.
  const lines = (Array.isArray(data.lines) ? data.lines : []) as Record<string, unknown>[];
  // A line without an order takes its place in the array; an order that is not a number would
  // become NaN and upset the sort, so it turns into 0.
  const placeOf = (order: unknown, index: number) => Number(order ?? index) || 0;
  // The index is kept from before the sort: it settles equal places and gives a line without an id
  // its key.
  return lines
    .map((line, index) => ({ index, line, place: placeOf(line.displayOrder, index) }))
    .sort((one, other) => one.place - other.place || one.index - other.index)
    .map(({ index, line }) => ({
      calc: `${[trimmed(line.quantity) || '—', trimmed(line.unitName)].filter(Boolean).join(' ')} × ${tradeMoneyText(line.unitPrice)} · ${discountText(line.discountRate)}`,
      key: trimmed(line.id) || `line-${index}`,
      name: trimmed(line.productName) || trimmed(line.name) || '产品名称暂不可用',
      sum: tradeMoneyText(line.lineAmount),
    }));
}

function discountText(rate: unknown): string {
  const text = trimmed(rate);
  // Strips zeros in front and at the end of the decimals: "07.50" gives 7 and 5, "0.00" gives 0
  // and nothing. A text that does not match, such as "abc", leaves whole empty and is shown
  // unchanged.
  const [, whole = '', decimals = ''] = /^0*(\d+)(?:\.(\d*?)0*)?$/.exec(text) ?? [];
  const percent = whole ? [whole, decimals].filter(Boolean).join('.') : text;
  return percent === '' || percent === '0' ? '原价' : `让利 ${percent}%`;
}

export function paymentPlanRows(summary: PaymentPlanSummary | undefined): TradeRow[] {
  const plans = summary?.plans ?? [];
  // Sorting works in place, hence the copy. An instalment without a number sorts as 0 and is then
  // named by its position, so if it comes first it is called the first.
  return [...plans]
    .sort((one, other) => (one.sequenceNumber ?? 0) - (other.sequenceNumber ?? 0))
    .map((plan, index) => ({
      calc: `到期 ${dateText(plan.dueDate)} · 未收 ${tradeMoneyText(plan.outstandingAmount)}`,
      key: plan.id,
      name: `第 ${plan.sequenceNumber ?? index + 1} 期`,
      status: instalmentStatusEntry(plan.status),
      sum: tradeMoneyText(plan.plannedAmount),
    }));
}

/** What is received but not yet approved, or the empty text. */
export function pendingPaymentsNote(count: number, amount: unknown, currency: string): string {
  if (!Number.isInteger(count) || count <= 0) return '';
  // With several payments the amount is not shown, only the count. A single payment of 1234.5 CNY
  // reads "1,234.50 CNY"; if its amount is unknown, the note falls back to the count as well.
  const money = count === 1 ? tradeMoneyText(amount) : '—';
  if (money === '—') return `审批中 ${count} 笔未计入。`;
  return `审批中 1 笔 ${[money, currency].filter(Boolean).join(' ')} 未计入。`;
}

/**
 * The index is part of the key because two changes can bear the same time. A hidden reason is
 * replaced by a note before its text is looked at, and a missing earlier status reads as none.
 */
export function tradeHistoryRows(kind: TradeMobileKind, changes: readonly TradeStatusChange[]) {
  const label = (status: unknown) =>
    trimmed(status) ? tradeStatusEntry(kind, status).label : '无';
  return newestFirst(changes, ({ changedAt }) => changedAt).map(
    ({ changedAt, fromStatus, reason, reasonHidden, toStatus }, index) => ({
      key: `${changedAt}-${index}`,
      reason: reasonHidden ? VISIT_RESULT_OWNER_ONLY_NOTE : trimmed(reason) || '无说明',
      time: formatShanghaiDateTime(changedAt),
      transition: `${label(fromStatus)} → ${label(toStatus)}`,
    }),
  );
}
