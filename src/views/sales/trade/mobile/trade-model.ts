/*
 * Holds the phone form's values for contracts, payments and products in one flat model of texts
 * plus contract lines. tradeModel fills it from defaults or a stored record, findTradeFault checks
 * one key at a time, and tradeModelFields turns it back into what is sent. The rules and the field
 * list both walk the same ordered table of checked keys. Field labels, limits and which fields are
 * dates come from the shared schemas.
 */
import {
  checkContractLines,
  checkMoneyText,
  type ContractLineForm,
} from '@/api/sales/trade-form-rules';
import type { BusinessRecord } from '@/api/sales/trade-records';
import { TRADE_FIELD_SCHEMAS, toFieldText } from '@/api/sales/trade-rules';
import { fieldRule } from '@/components/mobile/form';

import { filledForm, contractLinesOf, writtenFields } from '../trade-form';
import type { TradeFormKind } from './use-trade-panels';

/**
 * The key type is derived from this list and tradeModel fills each key in it, so adding a key here
 * extends both.
 */
const KEYS = [
  ...(['amount', 'code', 'contractId', 'currency', 'customerId', 'description'] as const),
  ...(['endDate', 'name', 'number', 'opportunityId', 'orderDate', 'paymentDate'] as const),
  ...(['paymentMethod', 'paymentPlanId', 'primaryContactId', 'quantityPrecision'] as const),
  ...(['remark', 'specification', 'standardPrice', 'startDate', 'unitName'] as const),
  ...(['validFrom', 'validTo'] as const),
];
export type TradeModelKey = (typeof KEYS)[number];

/** What the inputs of the phone form hold, whichever kind it is for. */
export type TradeModel = Record<TradeModelKey, string> & { lines: ContractLineForm[] };

/** Never empty, even where the record has nothing. */
const ALWAYS: readonly TradeModelKey[] = [
  ...(['currency', 'orderDate', 'paymentDate', 'standardPrice', 'unitName', 'validFrom'] as const),
];

export function tradeModel(
  kind: TradeFormKind,
  record?: BusinessRecord,
  given: Partial<TradeModel> = {},
): TradeModel {
  // Bank transfer is put in for a new record only; a stored payment without a method stays empty,
  // as paymentMethod is not in ALWAYS.
  const fresh: Record<string, string> = { ...filledForm(kind), paymentMethod: '对公转账' };
  const stored = record && filledForm(kind, record);
  // Dates may be stored with a time, but the form works with the day: the first ten characters of
  // 2026-12-18T00:00:00Z are 2026-12-18.
  const dates = new Set(
    TRADE_FIELD_SCHEMAS[kind].filter(({ type }) => type === 'date').map(({ key }) => key),
  );
  const textOf = (key: TradeModelKey): string => {
    if (!stored) return fresh[key] ?? '';
    const money = key === 'amount' || key === 'standardPrice' ? record.amountText : '';
    // The stored text comes first, then the record's own amount for the two money keys, then the
    // default, but only for keys in ALWAYS. Any other empty key stays empty, so editing does not
    // slip in a value that the record lacks.
    const text = stored[key] || toFieldText(money) || (ALWAYS.includes(key) && fresh[key]) || '';
    return dates.has(key) ? text.slice(0, 10) : text;
  };
  const texts = Object.fromEntries(KEYS.map((key) => [key, textOf(key)])) as Record<
    TradeModelKey,
    string
  >;
  // Given values come last and win over both the defaults and the record.
  return { ...texts, lines: contractLinesOf(record), ...given };
}

/**
 * The lines go through the same trimming as in the check, so what was checked is what is written.
 * The record, when passed, tells writtenFields that this is an edit.
 */
export function tradeModelFields(kind: TradeFormKind, model: TradeModel, record?: BusinessRecord) {
  const { lines, ...texts } = model;
  return writtenFields(kind, texts, lines.map(trimmedLine), record);
}

/**
 * A discount left blank counts as none and becomes 0; quantity and price stay empty so that the
 * check can report them.
 */
const trimmedLine = (line: ContractLineForm): ContractLineForm => ({
  ...line,
  discountRate: line.discountRate.trim() || '0',
  quantity: line.quantity.trim(),
  unitPrice: line.unitPrice.trim(),
});

/** In the order in which errors are listed. */
const CHECKED: Readonly<Record<TradeFormKind, readonly (TradeModelKey | 'lines')[]>> = {
  contracts: [
    'number',
    'name',
    'customerId',
    'orderDate',
    'currency',
    'endDate',
    'lines',
    'opportunityId',
    'primaryContactId',
    'remark',
  ],
  payments: [
    ...(['number', 'contractId', 'paymentPlanId', 'paymentDate'] as const),
    ...(['paymentMethod', 'amount', 'remark'] as const),
  ],
  products: [
    ...(['code', 'name', 'unitName', 'standardPrice', 'currency', 'validFrom'] as const),
    ...(['validTo', 'specification', 'description'] as const),
  ],
};

/**
 * Undefined for a key without a schema. The callers cope with that: the label falls back to the
 * one for product lines, and the key is not marked required.
 */
const schemaOf = (kind: TradeFormKind, key: string) =>
  TRADE_FIELD_SCHEMAS[kind].find((field) => field.key === key);

export const tradeFormFields = (kind: TradeFormKind) =>
  Object.fromEntries(
    CHECKED[kind].map((key) => [key, { label: schemaOf(kind, key)?.label ?? '产品明细' }]),
  );

/**
 * Each rule holds on to this model object and reads it when the check runs, so the form has to
 * change the object in place; a replacement would leave the rules checking old values.
 */
export const tradeFormRules = (kind: TradeFormKind, model: TradeModel) =>
  Object.fromEntries(
    CHECKED[kind].map((key) => [
      key,
      fieldRule(() => findTradeFault(kind, model, key), schemaOf(kind, key)?.required),
    ]),
  );

/**
 * Returns the message for one key, or the empty text when there is no fault.
 */
export function findTradeFault(
  kind: TradeFormKind,
  model: TradeModel,
  key: TradeModelKey | 'lines',
): string {
  // Lines are an array and have to be dealt with before the value is treated as text. The model
  // goes along because the lines are checked with it.
  if (key === 'lines') return checkContractLines(model.lines.map(trimmedLine), model);
  const value = model[key];
  // Text comparison follows the calendar because the days are written year first at fixed width.
  // An open end or start is no fault, and neither is the same day for both.
  const endsBefore = (start: string) => value !== '' && start !== '' && value < start;
  switch (key) {
    case 'amount':
      return checkMoneyText(value);
    case 'contractId':
      return value ? '' : '请选择已审批通过的合同。';
    case 'currency':
      // Small letters and outer spaces pass, as in " usd ".
      return /^[a-z]{3}$/i.test(value.trim()) ? '' : '币种应为三字母代码（如 CNY）。';
    case 'endDate':
      return endsBefore(model.startDate) ? '结束日期不能早于开始日期。' : '';
    case 'standardPrice':
      return checkMoneyText(value, true);
    case 'validTo':
      return endsBefore(model.validFrom) ? '结束日期不能早于生效日期。' : '';
    default:
      break;
  }
  // The keys without a case of their own are judged by their schema; without one, the defaults
  // make them optional and so free of faults.
  const { label = '', max = 0, required = false, type } = schemaOf(kind, key) ?? {};
  if (!required) return '';
  // A typed field is chosen and not written, so the message says to choose and no length is
  // checked.
  if (type) return value ? '' : `请选择${label}。`;
  // Spaces alone count as empty, yet they do count towards the length: with a limit of 100, 98
  // letters and three spaces fail.
  return value.trim() && value.length <= max ? '' : `请填写${label}（最多 ${max} 字）。`;
}
