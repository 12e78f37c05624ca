import { formatDecimal } from './display-format';

type Amount = null | number | string | undefined;
type Text = null | string | undefined;

const CURRENCY_NAMES: Readonly<Record<string, string>> = {
  CNY: '元',
  EUR: '欧元',
  GBP: '英镑',
  HKD: '港元',
  JPY: '日元',
  USD: '美元',
};

/** Sign and usual decimals of the currency; the digits are never turned into a float. */
export function formatMoney(amount: Amount, code = 'CNY'): string {
  const { decimals, sign } = currencyStyle(currencyCode(code));
  return formatDecimal(roundDecimal(amount, decimals), {
    currency: sign,
    minFractionDigits: decimals,
  });
}

/** Half rounds away from zero; what has no more decimals, or is no number, comes back unchanged. */
export function roundDecimal(amount: Amount, decimals: number): string {
  const [whole = '', fraction = ''] = formatDecimal(amount, { minFractionDigits: 0 })
    .replaceAll(',', '')
    .split('.');
  const long = fraction.length > decimals && /^-?\d+$/.test(whole) && /^\d+$/.test(fraction);
  if (!long) return String(amount ?? '');
  const minus = whole.startsWith('-') ? '-' : '';
  const kept = BigInt(whole.replace('-', '') + fraction.slice(0, decimals));
  const digits = String((fraction[decimals] ?? '0') >= '5' ? kept + 1n : kept);
  const padded = digits.padStart(decimals + 1, '0');
  const point = padded.length - decimals;
  return `${minus}${padded.slice(0, point)}.${padded.slice(point)}`;
}

/** Before an amount that comes with its grouping, as documents tell it */
export function currencySign(code: Text): string {
  return currencyStyle(currencyCode(code)).sign;
}

export function formatAmount(amount: Text): string {
  return formatDecimal(amount);
}

export function currencyName(code: Text): string {
  const known = currencyCode(code);
  return Object.hasOwn(CURRENCY_NAMES, known) ? (CURRENCY_NAMES[known] ?? '') : `外币 ${known}`;
}

export function amountLabel(code: Text, label = '预计金额'): string {
  return `${label}（${currencyName(code)}）`;
}

function currencyCode(code: Text): string {
  return code?.trim().toUpperCase() || 'CNY';
}

interface CurrencyStyle {
  decimals: number;
  sign: string;
}

/** The first question to the browser's tables takes longer than a list of amounts: not for the usual one. */
const currencyStyles = new Map<string, CurrencyStyle>([['CNY', { decimals: 2, sign: '¥' }]]);

function currencyStyle(code: string): CurrencyStyle {
  const known = currencyStyles.get(code) ?? readCurrencyStyle(code);
  currencyStyles.set(code, known);
  return known;
}

function readCurrencyStyle(code: string): CurrencyStyle {
  if (!/^[A-Z]{3}$/.test(code)) return { decimals: 2, sign: '' };
  const format = new Intl.NumberFormat('zh-CN', { currency: code, style: 'currency' });
  const parts = format.formatToParts(0);
  const digits = parts.findIndex(({ type }) => type === 'integer');
  return {
    decimals: format.resolvedOptions().maximumFractionDigits ?? 2,
    sign: parts
      .slice(0, digits)
      .map(({ value }) => value)
      .join(''),
  };
}
