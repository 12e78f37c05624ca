/*
 * Turns a business record into the card that a phone list shows. tradeRecordCard looks up the
 * field builder for the kind in one table, then adds the status, the tags and the title.
 * readonlyTradeCard starts from that finished card and, for visits, picks its lines out by
 * position, so the order inside the visits builder matters to it. The wording for absent or
 * unknown values comes largely from the text helpers, which give a dash or a fixed phrase.
 */
import type { BusinessRecord, BusinessRecordKind } from '@/api/sales/trade-records';
import { TRADE_FIELD_SCHEMAS, toFieldText } from '@/api/sales/trade-rules';
import { formatShanghaiDateTime } from '@/shared/shanghai-time';
import type { RecordCard } from '@/records/mobile/list/record-card';

import {
  customerText,
  dateText,
  orDash,
  productAvailabilityEntry,
  tradeCurrencyCode,
  tradeMoneyText,
  tradeRecordTitle,
  tradeStatusEntry,
  tradeValidityText,
  trimmed,
  visitMethodLabel,
  withCurrencyLabel,
} from './trade-texts';

type Field = RecordCard['fields'][number];

const field = (label: string, value: string): Field => ({ label, value });
const figure = (label: string, value: string): Field => ({ label, numeric: true, value });

/**
 * Keyed by the whole kind union, so a new kind does not compile until it has a builder. Some
 * builders call arrow constants declared further down; that works because they run only once the
 * module has loaded.
 */
const fieldsOf: Record<BusinessRecordKind, (record: BusinessRecord) => Field[]> = {
  contracts: (record) => [
    field('客户', customerText(record)),
    amountField(record),
    figure('签订日期', dateText(record.data.orderDate)),
  ],
  // Customer and amount come first, then two lines either way, so an invoice fills exactly four
  // lines.
  invoices: (record) => [
    field('客户', customerText(record)),
    amountField(record),
    ...(record.data.issueStatus === 'ISSUED' ? issueFields(record) : applicationFields(record)),
  ],
  payments: (record) => [
    field('客户', customerText(record)),
    amountField(record),
    figure('回款日期', dateText(record.data.paymentDate)),
    field('收款方式', trimmed(record.data.paymentMethod) || '未填写'),
  ],
  products: (record) => [
    figure('标准价格', priceText(record)),
    figure('有效期', tradeValidityText(record)),
  ],
  visits: (record) => [
    field('客户', customerText(record)),
    field('回访方式', visitMethodLabel(record.data.method)),
    figure('计划时间', formatShanghaiDateTime(toFieldText(record.data.plannedAt))),
    field('回访目的', orDash(record.data.purpose)),
  ],
};

export function tradeRecordCard(kind: BusinessRecordKind, record: BusinessRecord): RecordCard {
  // Any status other than ISSUED, including none, is tagged as not issued.
  const issued = record.data.issueStatus === 'ISSUED';
  return {
    fields: fieldsOf[kind](record),
    status:
      kind === 'products'
        ? productAvailabilityEntry(record)
        : tradeStatusEntry(kind, record.data.status),
    tags:
      kind === 'invoices'
        ? [{ label: issued ? '已开票' : '未开票', tone: issued ? 'success' : 'neutral' }]
        : [],
    title: tradeRecordTitle(kind, record),
  };
}

/** A visit that is only looked at begins with what it is about. */
export function readonlyTradeCard(mode: 'invoices' | 'visits', record: BusinessRecord): RecordCard {
  const card = tradeRecordCard(mode, record);
  if (mode === 'invoices') return card;
  // Taken by position: customer, method, planned time, purpose. The customer is skipped and the
  // rest reversed, so a line added to the visits builder has to be matched here.
  const [, method, planned, purpose] = card.fields;
  const fields = [purpose, planned, method].filter((shown) => shown !== undefined);
  return { ...card, fields };
}

const applicationFields = ({ data }: BusinessRecord): Field[] => [
  field('票种', invoiceTypeLabel(data.invoiceType)),
  figure('业务日期', orDash(data.applicationDate)),
];

/** Of the invoice itself, in place of its application: a card has room for four lines. */
function issueFields({ data }: BusinessRecord): Field[] {
  // A logistics number needs a line of its own, so number and date then share one: "2631 ·
  // 2026-12-18" above "SF12". Without it they take a line each.
  const logistics = trimmed(data.logisticsNumber);
  const issued = dateText(data.issuedDate);
  const number = orDash(data.issuedInvoiceNumber);
  return logistics
    ? [figure('实际票号', `${number} · ${issued}`), figure('物流单号', logistics)]
    : [figure('实际票号', number), figure('开票日期', issued)];
}

const amountField = (record: BusinessRecord): Field =>
  figure(withCurrencyLabel('金额', tradeCurrencyCode(record)), tradeMoneyText(record.amountText));

function priceText(record: BusinessRecord): string {
  const price = tradeMoneyText(record.amountText);
  // With no amount to show, a currency or a unit beside the dash would mean nothing, so both are
  // dropped. Otherwise 1234.5 in CNY for the unit 台 reads "1,234.50 CNY / 台", and an empty
  // currency or unit leaves no stray separator.
  if (price === '—') return price;
  const priced = [price, tradeCurrencyCode(record)].filter(Boolean).join(' ');
  return [priced, trimmed(record.data.unitName)].filter(Boolean).join(' / ');
}

function invoiceTypeLabel(type: unknown): string {
  // Compared strictly with the option values of the form schema, so a type that is null or not
  // listed falls through to the label for an unknown type.
  const schema = TRADE_FIELD_SCHEMAS.invoices.find(({ key }) => key === 'invoiceType');
  return schema?.options?.find(({ value }) => value === type)?.label ?? '未知票种';
}
