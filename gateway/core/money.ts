/** Decimal texts are counted in whole units, cents for money, so that no sum is ever off. */

type Text = null | string | undefined;

export function scaled(text: Text, digits: number): bigint {
  const [, whole, decimals = ''] = /^(\d+)(?:\.(\d*))?$/.exec(text?.trim() ?? '') ?? [];
  return BigInt((whole ?? '0') + decimals.padEnd(digits, '0').slice(0, digits));
}

export const centsOf = (text: Text): bigint => scaled(text, 2);

export function moneyText(cents: bigint): string {
  const digits = String(cents < 0n ? -cents : cents).padStart(3, '0');
  return `${cents < 0n ? '-' : ''}${digits.slice(0, -2)}.${digits.slice(-2)}`;
}

/** As documents write it: 1,286,000.00 */
export const groupedAmount = (text: Text): string =>
  moneyText(centsOf(text)).replace(/\B(?=(\d{3})+\.)/g, ',');

export const sumOf = (texts: readonly Text[]): bigint =>
  texts.reduce((sum, text) => sum + centsOf(text), 0n);

/** Quantity times price, less the percentage taken off; half a cent counts up. */
export function lineAmount(line: {
  discountRate: string;
  quantity: string;
  unitPrice: string;
}): string {
  const paid = 10_000n - scaled(line.discountRate, 2);
  const exact = scaled(line.quantity, 4) * centsOf(line.unitPrice) * paid;
  return moneyText((exact + 50_000_000n) / 100_000_000n);
}
