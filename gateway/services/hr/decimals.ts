import { scaled } from '../../core/money';
import { textOf } from '../../core/text-of';
import { refused } from './stored-record';

/** A decimal text that is not negative, in units of its last allowed place. */
export function unitsOf(value: unknown, places: number, label: string): bigint {
  const text = textOf(value);
  const fits = new RegExp(`^\\d{1,15}(?:\\.\\d{1,${places}})?$`).test(text);
  if (!fits) throw refused(`${label}须为非负数，最多${places}位小数。`);
  return scaled(text, places);
}

export type Rounding = 'DOWN' | 'HALF_UP' | 'UP';

/** The quotient as a whole number; everything is positive here. */
export function divided(value: bigint, by: bigint, rounding: Rounding = 'HALF_UP'): bigint {
  if (rounding === 'HALF_UP') return (value * 2n + by) / (by * 2n);
  return rounding === 'UP' ? (value + by - 1n) / by : value / by;
}
