import { shanghaiToday } from '@/shared/date-range';

/** A number as it was typed, also in full-width digits */
export const typedNumber = (text: string): string => text.normalize('NFKC').trim();

export const isAmountAboveZero = (text: string): boolean => isPlain(text) && Number(text) > 0;

/** What is wrong with the quantity of a product that is to be quoted, or the empty text. */
export function quantityFault(text: string): string {
  const quantity = typedNumber(text);
  if (quantity && !isPlain(quantity)) return '数量只填数字，不带单位。';
  return isAmountAboveZero(quantity) ? '' : '报价数量必须大于 0。';
}

/** The same for the part of the price that is still to be paid; left empty, it is all of it. */
export function discountFault(text: string): string {
  const rate = typedNumber(text);
  return !rate || isPlain(rate) ? '' : '折扣率只填数字，100为原价。';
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
