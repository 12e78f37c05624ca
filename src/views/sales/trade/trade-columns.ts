/*
 * Declares the columns of each kind of record as ready lists in which a column brings its own
 * function for the text, caption or status of a cell. The lists are put together once, when the
 * module loads, from shared columns that are spread and then overridden where a kind differs. The
 * shared constants must therefore stand above TRADE_COLUMNS, while the helper functions may follow
 * it because function declarations are hoisted. A change to a shared column reaches every list
 * that spreads it, except where the same property is overridden.
 */
import type { BusinessRecord, BusinessRecordKind } from '@/api/sales/trade-records';
import {
  PRODUCT_AVAILABILITY_LABELS,
  TRADE_FIELD_SCHEMAS,
  VISIT_METHOD_LABELS,
  toFieldText,
  tradeStatusLabel,
} from '@/api/sales/trade-rules';
import type { ListColumn } from '@/records/desktop/records-page';
import type { CrmEnumEntry, SemanticTone } from '@/shared/crm-enum';
import { formatSalesDateTime } from '@/shared/shanghai-time';

import { statusTone } from './trade-kinds';

type Column = ListColumn<BusinessRecord>;

/**
 * Both parts come from namesOf by position: 0 is the name, or the number if there is no name, and
 * 1 is then undefined, which leaves no caption.
 */
const name: Column = {
  caption: (record) => namesOf(record)[1],
  key: 'name',
  text: (record) => namesOf(record)[0],
  title: '编号 / 名称',
};
/** Visits and payments have no name besides it. */
const number: Column = { ...name, caption: undefined, figures: true };
const customer: Column = {
  key: 'customer',
  minWidth: 222,
  text: ({ customerName }) => customerName || '名称暂不可用',
  title: '客户',
  wrap: true,
};
const money: Column = {
  align: 'right',
  figures: true,
  key: 'money',
  text: amountOf,
  title: '金额 / 币种',
};
const date: Column = {
  figures: true,
  key: 'date',
  // Takes the first date that gives a text; with none the result is undefined.
  text: ({ data }) =>
    [data.orderDate, data.paymentDate, data.applicationDate].map(toFieldText).find(Boolean),
  title: '业务日期',
  width: 100,
};
/**
 * Has no text function; statusEntry below builds a label and tone from the kind and the record.
 */
const status: Column = { key: 'status', title: '业务状态', width: 100 };
const updated: Column = {
  figures: true,
  key: 'updated',
  text: ({ data }) => formatSalesDateTime(data.updatedAt),
  title: '更新时刻',
  width: 170,
};
/** Beside states and amounts, and in the drawer anyway */
const rareUpdate: Column = { ...updated, rareBelow: 1600 };
/**
 * Looked up once for all rows. If the schema had no such field this would be undefined, and the
 * cells would fall back to the unknown type.
 */
const invoiceTypes = TRADE_FIELD_SCHEMAS.invoices.find(({ key }) => key === 'invoiceType')?.options;

/**
 * The order within a list is the order of its columns. In an override the later property wins, so
 * what follows a spread replaces the shared value.
 */
export const TRADE_COLUMNS: Readonly<Record<BusinessRecordKind, readonly Column[]>> = {
  // The second status of a contract is that of its scan.
  contracts: [
    name,
    { ...customer, minWidth: 170 },
    money,
    date,
    { ...status, width: 200 },
    rareUpdate,
  ],
  invoices: [
    { ...name, caption: invoiceCaption },
    { ...customer, rareBelow: 1600, width: 260 },
    money,
    date,
    {
      key: 'invoiceType',
      text: ({ data }) =>
        invoiceTypes?.find(({ value }) => value === data.invoiceType)?.label ?? '未知票种',
      title: '票种',
      width: 140,
    },
    status,
    {
      key: 'issue',
      // Anything but ISSUED counts as not issued, a missing value included.
      text: ({ data }) => (data.issueStatus === 'ISSUED' ? '已开票' : '未开票'),
      title: '开票状态',
      width: 100,
    },
    rareUpdate,
  ],
  payments: [
    number,
    customer,
    money,
    date,
    { key: 'method', text: ({ data }) => toFieldText(data.paymentMethod), title: '收款方式' },
    status,
    rareUpdate,
  ],
  products: [
    { ...name, title: '编码 / 产品' },
    {
      ...money,
      text: (record) => {
        // An empty amount is returned as it is, so that no lone slash and unit appear. With amount
        // 12.50, currency CNY and unit 项 the cell reads "12.50 CNY / 项".
        const amount = amountOf(record);
        return amount && `${amount} / ${toFieldText(record.data.unitName)}`;
      },
      title: '标准价格 / 单位',
    },
    { key: 'availability', status: availabilityEntry, title: '可用性', width: 100 },
    {
      ...date,
      text: ({ data }) =>
        `${toFieldText(data.validFrom)} 至 ${toFieldText(data.validTo) || '不限'}`,
      title: '有效期',
      width: 210,
    },
    status,
    { ...updated, rareBelow: 1400 },
  ],
  visits: [
    number,
    customer,
    {
      key: 'purpose',
      minWidth: 170,
      text: ({ data }) => toFieldText(data.purpose),
      title: '回访目的',
      wrap: true,
    },
    {
      ...date,
      // Replaces the business date of the shared column, since a visit shows a planned time, which
      // also needs more width.
      text: ({ data }) => formatSalesDateTime(toFieldText(data.plannedAt)),
      title: '计划时间',
      width: 170,
    },
    {
      key: 'method',
      text: ({ data }) => VISIT_METHOD_LABELS[toFieldText(data.method)] ?? '未知方式',
      title: '回访方式',
      width: 100,
    },
    status,
    rareUpdate,
  ],
};

/** The name, and the number below it; records without a name go by their number. */
function namesOf({ data }: BusinessRecord): string[] {
  return [data.name ?? data.invoiceTitle, data.code ?? data.number]
    .map(toFieldText)
    .filter(Boolean);
}

/** An invoice is mostly made out to the customer itself, who is then named above. */
function invoiceCaption({ customerName, data }: BusinessRecord): string {
  // Becomes false when the title equals the customer's name, and the filter below then drops it.
  // Number FP-1 alone gives "FP-1"; with a customer whose name differs from the title it gives
  // "FP-1 · " and that name.
  const payer = customerName !== data.invoiceTitle && customerName;
  return [toFieldText(data.number), payer].filter(Boolean).join(' · ');
}

function amountOf({ amountText, data }: BusinessRecord): string {
  // Empty rather than a dash, which the price column of products relies on to leave out the unit.
  if (amountText === null || amountText === undefined) return '';
  return `${amountText} ${toFieldText(data.currency)}`;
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
 * Must stay a function declaration, as TRADE_COLUMNS refers to it further up while the module
 * loads. The tones above it are read only when it is called, by which time they are set.
 */
function availabilityEntry({ availability }: BusinessRecord): CrmEnumEntry {
  return {
    description: '',
    known: true,
    label: (availability && PRODUCT_AVAILABILITY_LABELS[availability]) || '未知',
    semantic: AVAILABILITY_TONES[availability ?? ''] ?? 'neutral',
  };
}
