import type { BusinessRecordKind } from './trade-records';
import { TRADE_FIELD_SCHEMAS } from './trade-rules';

/** Quotations and papers name what remains to be paid: there it is a 折扣 of 95. */
export const CONTRACT_DISCOUNT_NOTE = '让利是从单价中减去的部分：0 为原价，5 即打九五折。';

/** A contract needs a product. */
export const NO_PRODUCT_TEXT =
  '没有符合合同签订日期和币种的有效产品，请联系租户管理员维护产品目录。';

export const CONTRACT_OPPORTUNITY_NOTE =
  '商机赢单需要关联合同；合同审批通过后，未关联的只能补选一次。';

/** How the catalogue offers a product; a line that was agreed on holds whatever it says by now. */
interface ProductOffer {
  currency?: string;
  productName?: string;
  validFrom?: string;
  validTo?: null | string;
}

/** Sealed as it was agreed, or approved when no scan was asked for */
export const isScanSound = (status: string): boolean =>
  ['NOT_APPLICABLE', 'VERIFIED_EFFECTIVE'].includes(status);

/** Why an approved contract is no ground for invoices yet, nor for payments where these wait, too */
export function findScanFault(
  kind: BusinessRecordKind,
  complianceStatus: string,
  paymentsWait = false,
): string {
  const waits = kind === 'invoices' || (kind === 'payments' && paymentsWait);
  if (!waits || isScanSound(complianceStatus)) return '';
  const step = kind === 'payments' ? '登记回款' : '申请开票';
  return `合同的盖章扫描件尚未核验生效，暂不能${step}。`;
}

/** An approved contract names one that it lets be won, and keeps it. */
export const OPEN_OPPORTUNITY_NEEDED = '请选择进行中的商机。';

/** A product line of the contract form. */
export interface ContractLineForm extends ProductOffer {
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
        : checkContractLines(lines, form);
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

/** What a contract says of when and in which currency its products are priced */
interface ContractTerms {
  currency?: string;
  orderDate?: string;
}

/** The first thing that is wrong with the products of a contract, or the empty text. */
export function checkContractLines(
  lines: readonly ContractLineForm[],
  terms: ContractTerms,
): string {
  if (lines.length === 0 || lines.length > 100) return '合同应包含1至100项产品明细。';
  const products = new Set(lines.map(({ productId }) => productId));
  if (products.size < lines.length) return '同一产品不能重复添加。';
  const [fault] = lines.flatMap((line) => Object.values(findLineFaults(line)));
  return fault ?? findOfferFault(lines, terms);
}

/** What is wrong with the values of a line */
export function findLineFaults(
  line: ContractLineForm,
): Partial<Record<'discountRate' | 'quantity' | 'unitPrice', string>> {
  const { discountRate, productId, quantity, quantityPrecision = 4, unitPrice } = line;
  const number = /^(?:0|[1-9]\d{0,14})(?:\.(\d{1,4}))?$/.exec(quantity.trim());
  const decimals = (number?.[1] ?? '').replace(/0+$/, '').length;
  const counted = productId && number && Number(number[0]) > 0 && decimals <= quantityPrecision;
  const isPercentage = /^\d{1,3}(?:\.\d{1,2})?$/.test(discountRate) && Number(discountRate) <= 100;
  return {
    ...(!counted && { quantity: `数量须大于0，最多${quantityPrecision}位小数。` }),
    ...(checkMoneyText(unitPrice, true) && { unitPrice: '明细单价不符合金额精度。' }),
    ...(!isPercentage && { discountRate: '让利率应为0至100，最多2位小数。' }),
  };
}

/** Products are chosen for a currency and a day, either of which may be changed afterwards. */
export function findOfferFault(
  products: readonly ProductOffer[],
  { currency = '', orderDate = '' }: ContractTerms,
): string {
  const namesOf = (strange: readonly ProductOffer[]) =>
    strange.map(({ productName }) => `“${productName}”`).join('、');
  const code = currency.trim().toUpperCase();
  const foreign = products.filter((product) => product.currency && product.currency !== code);
  if (foreign.length > 0) {
    return `产品明细${namesOf(foreign)}不按 ${code} 定价，请移除后再更改币种。`;
  }
  const outdated = products.filter(
    ({ validFrom, validTo }) =>
      (validFrom && orderDate < validFrom) || (validTo && orderDate > validTo),
  );
  if (outdated.length === 0) return '';
  return `产品明细${namesOf(outdated)}在签订日期不可选用，请移除或更改签订日期。`;
}
