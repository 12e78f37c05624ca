import type { BusinessRecordKind } from './trade-records';
import { TRADE_FIELD_SCHEMAS } from './trade-rules';

/** Quotations and papers name what remains to be paid: there it is a 折扣 of 95. */
export const CONTRACT_DISCOUNT_NOTE = '让利是从单价中减去的部分：0 为原价，5 即打九五折。';

export const CONTRACT_OPPORTUNITY_NOTE =
  '商机赢单需要关联合同；合同审批通过后，未关联的只能补选一次。';

/** A product line of the contract form. */
export interface ContractLineForm {
  discountRate: string;
  productId: string;
  productName: string;
  quantity: string;
  /** Decimal places of the product's unit; 4 when absent */
  quantityPrecision?: number;
  unitPrice: string;
}

/** What is wrong with a money text, or the empty text. */
export function checkMoneyText(text: string, zeroAllowed = false): string {
  const money = text.trim();
  if (!/^(?:0|[1-9]\d{0,16})(?:\.\d{1,2})?$/.test(money)) {
    return '金额须为非负数，最多17位整数、2位小数。';
  }
  return !zeroAllowed && /^0(?:\.0+)?$/.test(money) ? '金额须大于0。' : '';
}

/** The first thing that is wrong with a record form, or the empty text. */
export function validateTradeForm(
  kind: BusinessRecordKind,
  form: Readonly<Record<string, string | undefined>>,
  lines: readonly ContractLineForm[],
): string {
  const valueOf = (key: string) => form[key] ?? '';
  for (const { key, label, max, required } of TRADE_FIELD_SCHEMAS[kind]) {
    if (required && valueOf(key).trim() === '') return `请填写${label}。`;
    if (max && valueOf(key).length > max) return `${label}过长。`;
  }
  if (valueOf('currency') && !/^[A-Za-z]{3}$/.test(valueOf('currency'))) {
    return '币种应为三字母代码。';
  }
  const endsBefore = (end: string, start: string) =>
    valueOf(end) !== '' && valueOf(start) !== '' && valueOf(end) < valueOf(start);
  switch (kind) {
    case 'contracts':
      return endsBefore('endDate', 'startDate')
        ? '结束日期不能早于开始日期。'
        : checkContractLines(lines);
    case 'invoices':
    case 'payments':
      return checkMoneyText(valueOf('amount'));
    case 'products':
      return (
        checkMoneyText(valueOf('standardPrice'), true) ||
        (endsBefore('validTo', 'validFrom') ? '结束日期不能早于生效日期。' : '')
      );
    default:
      return '';
  }
}

/** The first thing that is wrong with the products of a contract, or the empty text. */
export function checkContractLines(lines: readonly ContractLineForm[]): string {
  if (lines.length === 0 || lines.length > 100) return '合同应包含1至100项产品明细。';
  const products = new Set(lines.map(({ productId }) => productId));
  if (products.size < lines.length) return '同一产品不能重复添加。';
  return lines.map(checkContractLine).find(Boolean) ?? '';
}

function checkContractLine(line: ContractLineForm): string {
  const { discountRate, productId, quantity, quantityPrecision = 4, unitPrice } = line;
  const number = /^(?:0|[1-9]\d{0,14})(?:\.(\d{1,4}))?$/.exec(quantity.trim());
  const decimals = (number?.[1] ?? '').replace(/0+$/, '').length;
  if (!productId || !number || Number(number[0]) <= 0 || decimals > quantityPrecision) {
    return `数量须大于0，最多${quantityPrecision}位小数。`;
  }
  if (checkMoneyText(unitPrice, true)) return '明细单价不符合金额精度。';
  const isPercentage = /^\d{1,3}(?:\.\d{1,2})?$/.test(discountRate) && Number(discountRate) <= 100;
  return isPercentage ? '' : '让利率应为0至100，最多2位小数。';
}
