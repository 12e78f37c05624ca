/*
 * Turns figures into display text and puts 无 wherever there is nothing to show. The metric code
 * picks the money or the plain form, and both go through one guard and one rounding step, so they
 * differ only in whether trailing zeros stay. Percentages share the guard but are computed as
 * floating-point numbers.
 */
import { formatDecimal } from '@/shared/display-format';
import { roundDecimal } from '@/shared/money';

import type { BiMetricDefinition } from './bi-analytics';

type Value = null | number | string | undefined;

/** Of a figure without a sample, or of a ratio without a denominator */
const NONE = '无';

const BI_MONEY_METRICS: readonly string[] = Object.freeze(['CONTRACT_AMOUNT', 'PAYMENT_AMOUNT']);

export const isBiMoneyMetric = (code: string): boolean => BI_MONEY_METRICS.includes(code);

/** Two decimals at most, exact to the digit; half counts up. */
function formatBiDecimal(value: number | string, keepsZeros: boolean): string {
  const text = formatDecimal(roundDecimal(value, 2), { minFractionDigits: keepsZeros ? 2 : 0 });
  // The point is checked first because stripping zeros from a whole number such as 100 would leave
  // 1.
  return keepsZeros || !text.includes('.') ? text : text.replace(/\.?0+$/, '');
}

export const formatBiNumber = (value: Value): string =>
  isNumber(value) ? formatBiDecimal(value, false) : NONE;

export const formatBiMoney = (value: Value): string =>
  isNumber(value) ? formatBiDecimal(value, true) : NONE;

export function formatBiValue(value: Value, metric: string): string {
  return isBiMoneyMetric(metric) ? formatBiMoney(value) : formatBiNumber(value);
}

/** An amount has its currency in the query. */
export function formatBiValueWithUnit(
  value: Value,
  { code, unit }: Pick<BiMetricDefinition, 'code' | 'unit'>,
): string {
  const text = formatBiValue(value, code);
  const bare = isBiMoneyMetric(code) || text === NONE || !unit.trim();
  return bare ? text : `${text} ${unit.trim()}`;
}

export function biPercent(numerator: Value, denominator: Value): string {
  if (!isNumber(numerator) || !isNumber(denominator) || Number(denominator) === 0) return NONE;
  return `${((Number(numerator) * 100) / Number(denominator)).toFixed(2)}%`;
}

function isNumber(value: Value): value is number | string {
  // Blank text must be turned away before the numeric check, since `Number('')` is 0 and would
  // pass as a figure.
  return value !== null && String(value ?? '').trim() !== '' && Number.isFinite(Number(value));
}
