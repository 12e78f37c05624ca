import { shanghaiToday } from '@/shared/date-range';

/** A number as it was typed, also in full-width digits */
export const typedNumber = (text: string): string => text.normalize('NFKC').trim();

export const isAmountAboveZero = (text: string): boolean => isPlain(text) && Number(text) > 0;

/** What is wrong with the quantity of a product that is to be quoted, or the empty text. */
export function quantityFault(text: string, decimals = 4): string {
  const quantity = typedNumber(text);
  if (quantity && !isPlain(quantity)) return '数量只填数字，不带单位。';
  if (!isAmountAboveZero(quantity)) return '报价数量必须大于 0。';
  const [, fraction = ''] = quantity.split('.');
  if (fraction.replace(/0+$/, '').length <= decimals) return '';
  return decimals === 0 ? '该产品的数量须为整数。' : `该产品的数量最多${decimals}位小数。`;
}

/** The same for the part of the price that is still to be paid; left empty, it is all of it. */
export function discountFault(text: string): string {
  const rate = typedNumber(text);
  if (!rate) return '';
  if (!isPlain(rate)) return '折扣率只填数字，100为原价。';
  const valid = /^\d+(?:\.\d{1,2})?$/.test(rate) && Number(rate) > 0 && Number(rate) <= 100;
  return valid ? '' : '折扣率需大于 0 且不超过 100，最多2位小数。';
}

/** A quotation may end today, but not have ended; left empty, it stands without an end. */
export const validUntilFault = (day: string, today = shanghaiToday()): string =>
  day && day < today ? '报价有效期不能早于今天。' : '';

export function quotedLine(line: { discountRate: string; productId: string; quantity: string }) {
  return {
    discountRate: typedNumber(line.discountRate) || '100',
    productId: line.productId,
    quantity: typedNumber(line.quantity),
  };
}

function isPlain(text: string): boolean {
  return /^\d{1,15}(?:\.\d{1,4})?$/.test(text);
}
