import { currencyName } from '../../src/shared/money';
import { centsOf } from './money';

const digits = '零壹贰叁肆伍陆柒捌玖';
const places = ['', '拾', '佰', '仟'];
const groups = ['', '万', '亿', '万亿'];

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

function wholeText(whole: string): string {
  let text = '';
  for (let end = whole.length, group = 0; end > 0; end -= 4, group += 1) {
    const part = whole.slice(Math.max(0, end - 4), end);
    const read = [...part]
      .map((digit, index) =>
        digit === '0' ? '零' : `${digitOf(digit)}${places[part.length - 1 - index]}`,
      )
      .join('')
      .replace(/零+/g, '零')
      .replace(/零$/, '');
    if (read) text = `${read}${groups[group]}${text}`;
    else if (text && !text.startsWith('零')) text = `零${text}`;
  }
  return text.replace(/^零/, '');
}
