import { currencyName } from '../../src/shared/money';
import { centsOf } from './money';

const digits = '零壹贰叁肆伍陆柒捌玖';
const places = ['', '拾', '佰', '仟'];
/** With how many digits stand below each */
const groups = [
  [8, '亿'],
  [4, '万'],
] as const;

/** An amount of money in the numerals of contracts: 壹佰贰拾捌万陆仟元整, 美元壹万元整. */
export function capitalAmount(amount: string, currency = 'CNY'): string {
  return `${currency === 'CNY' ? '' : currencyName(currency)}${numeralsOf(amount)}`;
}

function numeralsOf(amount: string): string {
  const cents = String(centsOf(amount)).padStart(3, '0');
  const [tenth = '0', hundredth = '0'] = cents.slice(-2);
  const whole = wholeText(cents.slice(0, -2));
  if (tenth === '0' && hundredth === '0') return `${whole || '零'}元整`;
  const ending = [
    tenth === '0' ? (whole ? '零' : '') : `${digitOf(tenth)}角`,
    hundredth === '0' ? '整' : `${digitOf(hundredth)}分`,
  ];
  return `${whole && `${whole}元`}${ending.join('')}`;
}

const digitOf = (digit: string) => digits[Number(digit)] ?? '';

/** Whatever is above 亿 is read like a number of its own: 玖万亿, 玖亿亿. */
function wholeText(whole: string): string {
  const number = whole.replace(/^0+/, '');
  const [size, unit] = groups.find(([digitsBelow]) => number.length > digitsBelow) ?? [];
  if (size) {
    const below = number.slice(-size);
    const rest = wholeText(below);
    const gap = rest && below.startsWith('0') ? '零' : '';
    return `${wholeText(number.slice(0, -size))}${unit}${gap}${rest}`;
  }
  return [...number]
    .map((digit, index) =>
      digit === '0' ? '零' : `${digitOf(digit)}${places[number.length - 1 - index]}`,
    )
    .join('')
    .replace(/零+/g, '零')
    .replace(/零$/, '');
}
