/*
 * Turns trade records of one kind into rows of text, titles first. The columns come from the
 * form's own fields, followed by the status and by what the form does not hold as readable text,
 * such as currency, customer, owner and contract. Names are looked up through functions that the
 * caller passes in, so this code needs no access to the books.
 */
import { TRADE_FIELD_SCHEMAS, tradeStatusOptions } from '../../../src/api/sales/trade-rules';
import type { TradeFieldSchema } from '../../../src/api/sales/trade-rules';
import { formatShanghaiDateTime } from '../../../src/shared/shanghai-time';
import type { AnyTrade } from '../trade/stored-trade';
import { customerIdOf } from '../trade/stored-trade';

/** To whom an invoice is sent is protected as other contact data are. */
const protectedKeys = ['recipientAddress', 'recipientName', 'recipientPhone'];

/** All records of one kind with what their form asks for; what they refer to bears its name. */
export function tradeTable(
  kind: AnyTrade['kind'],
  records: readonly AnyTrade[],
  names: Readonly<Record<'contract' | 'customer' | 'person', (id: string) => string>>,
): string[][] {
  // A select without options has no label here to put in place of its value, so the column would
  // show the bare value.
  const own = TRADE_FIELD_SCHEMAS[kind].filter(
    ({ key, options, type }) => (type !== 'select' || options) && !protectedKeys.includes(key),
  );
  const statuses = tradeStatusOptions(kind);
  // Each column pairs its title with the function that reads its cell. Titles and rows are both
  // made from this list, so they cannot drift apart, and the order of the pushes is the order of
  // the columns.
  const columns: [string, (record: AnyTrade) => string][] = [
    ...own.map((field): (typeof columns)[number] => [field.label, (one) => textOf(field, one)]),
    ['状态', ({ status }) => statuses.find(({ value }) => value === status)?.label ?? status],
  ];
  if (kind === 'contracts') columns.push(['合同金额', ({ amountText }) => amountText ?? '']);
  // Their forms take it from the contract.
  if (kind === 'invoices' || kind === 'payments') columns.push(['币种', currencyOf]);
  if (kind === 'invoices') {
    columns.push(['发票号码', ({ fields }) => issuedNumberOf(fields)]);
  }
  if (kind !== 'products') {
    columns.push(
      ['客户', (record) => names.customer(customerIdOf(record))],
      ['负责人', ({ ownerUserId }) => names.person(ownerUserId)],
    );
    if (kind !== 'contracts')
      columns.push(['合同', (record) => names.contract(contractOf(record))]);
  }
  return [
    columns.map(([title]) => title),
    ...records.map((record) => columns.map(([, text]) => text(record))),
  ];
}

/**
 * Kinds without the field and records with no contract both give an empty id.
 */
const contractOf = ({ fields }: AnyTrade): string =>
  'contractId' in fields ? (fields.contractId ?? '') : '';

const currencyOf = ({ fields }: AnyTrade): string => ('currency' in fields ? fields.currency : '');

const issuedNumberOf = (fields: AnyTrade['fields']): string =>
  'issuedInvoiceNumber' in fields ? (fields.issuedInvoiceNumber ?? '') : '';

function textOf({ key, options = [], type }: TradeFieldSchema, { fields }: AnyTrade): string {
  const value = (fields as Readonly<Record<string, unknown>>)[key];
  // Only null and undefined become empty; 0 and false are kept as "0" and "false".
  const text = value === null || value === undefined ? '' : String(value);
  // An empty date is returned as it is and never reaches the formatter.
  if (type === 'datetime-local') return text && formatShanghaiDateTime(text);
  // A value that is no longer among the options is shown as it was stored.
  return options.find((option) => option.value === text)?.label ?? text;
}
