/*
 * Picks the columns of a record table by kind and turns a record into what a cell shows. A column
 * carries only a key; cellTextOf takes that key back with the record and builds the text. Keys it
 * has no case for, such as name, status and availability, give an empty text, while namesOf,
 * statusEntry and availabilityEntry return the values that belong to them. Nothing is kept between
 * calls, so a new column with plain text needs both an entry in the list and a case in the switch.
 */
import type { BusinessRecord, BusinessRecordKind } from '@/api/sales/trade-records';
import {
  PRODUCT_AVAILABILITY_LABELS,
  TRADE_FIELD_SCHEMAS,
  VISIT_METHOD_LABELS,
  toFieldText,
  tradeStatusLabel,
} from '@/api/sales/trade-records-ui';
import type { RecordColumn } from '@/components/desktop/table/record-column';
import type { CrmEnumEntry, SemanticTone } from '@/shared/crm-enum';
import { formatSalesDateTime } from '@/shared/shanghai-time';

import { statusTone } from './trade-kinds';

/**
 * Without `kinds` a column is shown for every kind of record.
 */
type Column = RecordColumn & { kinds?: readonly BusinessRecordKind[] };

const approved: readonly BusinessRecordKind[] = ['contracts', 'payments', 'invoices'];
const withCustomer: readonly BusinessRecordKind[] = [...approved, 'visits'];

export function tradeColumns(
  kind: BusinessRecordKind,
  records: readonly BusinessRecord[],
): RecordColumn[] {
  // The width belongs to the whole column, so one editable record is enough to widen it: payments
  // get 144 with such a row and 100 without, contracts 220 either way.
  const editable = records.some(({ actions }) => actions.includes('EDIT'));
  const actionsWidth = kind === 'contracts' ? 220 : editable ? 144 : 100;
  // Money, date and method stand here twice under the same key, but their `kinds` never overlap,
  // so a key is unique once the list is filtered.
  const columns: Column[] = [
    { fixed: 'left', key: 'actions', title: '操作', width: actionsWidth },
    { key: 'name', title: kind === 'products' ? '编码 / 产品' : '编号 / 名称', width: 220 },
    { align: 'right', key: 'money', kinds: ['products'], title: '标准价格 / 单位' },
    { key: 'availability', kinds: ['products'], title: '可用性' },
    { key: 'date', kinds: ['products'], title: '有效期' },
    { key: 'customer', kinds: withCustomer, title: '客户', width: 180 },
    { key: 'purpose', kinds: ['visits'], title: '回访目的', width: 220 },
    { align: 'right', key: 'money', kinds: approved, title: '金额 / 币种' },
    { key: 'date', kinds: withCustomer, title: kind === 'visits' ? '计划时间' : '业务日期' },
    { key: 'method', kinds: ['visits'], title: '回访方式' },
    { key: 'method', kinds: ['payments'], title: '收款方式' },
    { key: 'invoiceType', kinds: ['invoices'], title: '票种' },
    { key: 'status', title: '业务状态' },
    { key: 'issue', kinds: ['invoices'], title: '开票状态' },
    { key: 'updated', title: '更新时刻' },
  ];
  // Filtering has to come first, as the mapping then drops `kinds`, which is no part of a
  // RecordColumn.
  return columns
    .filter(({ kinds }) => !kinds || kinds.includes(kind))
    .map(({ kinds, ...column }) => column);
}

export function cellTextOf(kind: BusinessRecordKind, key: string, record: BusinessRecord): string {
  const { data } = record;
  switch (key) {
    case 'customer':
      return record.customerName || '名称暂不可用';
    case 'date':
      return dateText(kind, record);
    case 'invoiceType':
      return (
        TRADE_FIELD_SCHEMAS.invoices
          .find((field) => field.key === 'invoiceType')
          ?.options?.find(({ value }) => value === data.invoiceType)?.label ?? '未知票种'
      );
    case 'issue':
      return data.issueStatus === 'ISSUED' ? '已开票' : '未开票';
    case 'method':
      // A visit holds a code that is looked up, a payment the text itself.
      return kind === 'visits'
        ? (VISIT_METHOD_LABELS[toFieldText(data.method)] ?? '未知方式')
        : toFieldText(data.paymentMethod);
    case 'money':
      return moneyText(kind, record);
    case 'purpose':
      return toFieldText(data.purpose);
    case 'updated':
      return formatSalesDateTime(data.updatedAt);
    default:
      return '';
  }
}

/** The name, and the number below it; records without a name go by their number. */
export function namesOf({ data }: BusinessRecord): string[] {
  // `??` passes over null and undefined only, and blanks are dropped afterwards, so the number
  // moves to the first place when there is no name.
  return [data.name ?? data.invoiceTitle, data.code ?? data.number]
    .map(toFieldText)
    .filter(Boolean);
}

function moneyText(kind: BusinessRecordKind, { amountText, data }: BusinessRecord): string {
  // Only a missing amount becomes a dash; an empty text would go on to the currency.
  if (amountText === null || amountText === undefined) return '—';
  const amount = `${amountText} ${toFieldText(data.currency)}`;
  return kind === 'products' ? `${amount} / ${toFieldText(data.unitName)}` : amount;
}

function dateText(kind: BusinessRecordKind, { data }: BusinessRecord): string {
  if (kind === 'products') {
    // Without an end date the range reads as unlimited.
    return `${toFieldText(data.validFrom)} 至 ${toFieldText(data.validTo) || '不限'}`;
  }
  if (kind === 'visits') return formatSalesDateTime(toFieldText(data.plannedAt));
  // The first of the three dates that gives a text wins, and none of them leaves the cell empty.
  return (
    [data.orderDate, data.paymentDate, data.applicationDate].map(toFieldText).find(Boolean) ?? ''
  );
}

export const statusEntry = (kind: BusinessRecordKind, record: BusinessRecord): CrmEnumEntry => ({
  description: '',
  known: true,
  label: tradeStatusLabel(kind, record),
  semantic: statusTone(record.data.status),
});

const AVAILABILITY_TONES: Readonly<Record<string, SemanticTone>> = {
  AVAILABLE: 'success',
  EXPIRED: 'warning',
  NOT_STARTED: 'info',
};

/**
 * A missing availability, or one without a label, reads as unknown; a code without a tone is
 * neutral.
 */
export const availabilityEntry = ({ availability }: BusinessRecord): CrmEnumEntry => ({
  description: '',
  known: true,
  label: (availability && PRODUCT_AVAILABILITY_LABELS[availability]) || '未知',
  semantic: AVAILABILITY_TONES[availability ?? ''] ?? 'neutral',
});
