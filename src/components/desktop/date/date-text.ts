import dayjs from 'dayjs';
import type { Dayjs } from 'dayjs';

export type DateFieldMode = 'date' | 'datetime' | 'month';

const typed: Record<DateFieldMode, RegExp> = {
  date: /^\d{4}-\d{2}-\d{2}$/,
  datetime: /^\d{4}-\d{2}-\d{2}[T ]\d{2}:\d{2}(:\d{2})?$/,
  month: /^\d{4}-\d{2}$/,
};

/** How a field writes its value, how it shows it and what it asks for. */
export function dateFieldFormats(mode: DateFieldMode, valueFormat = '') {
  if (mode === 'month') {
    return { placeholder: '年-月', shown: 'YYYY-MM', value: valueFormat || 'YYYY-MM' };
  }
  if (mode === 'date') {
    return { placeholder: '年-月-日', shown: 'YYYY-MM-DD', value: valueFormat || 'YYYY-MM-DD' };
  }
  const seconds = valueFormat.includes(':ss');
  return {
    placeholder: seconds ? '年-月-日 时:分:秒' : '年-月-日 时:分',
    shown: seconds ? 'YYYY-MM-DD HH:mm:ss' : 'YYYY-MM-DD HH:mm',
    time: seconds ? 'HH:mm:ss' : 'HH:mm',
    value: valueFormat || 'YYYY-MM-DDTHH:mm',
  };
}

/** An impossible day or time is no date, instead of one carried over into the next. */
export function readDateText(text: null | string | undefined, mode: DateFieldMode): Dayjs | null {
  const trimmed = text?.trim() ?? '';
  if (!trimmed) return null;
  const full = mode === 'month' && typed.month.test(trimmed) ? `${trimmed}-01` : trimmed;
  const date = dayjs(full);
  if (!date.isValid()) return null;
  if (/(?:Z|[+-]\d{2}:?\d{2})$/.test(full)) return date;
  const written = /^(\d{4}-\d{2}-\d{2})(?:[T ](\d{2}:\d{2}))?/.exec(full);
  if (written && date.format('YYYY-MM-DD') !== written[1]) return null;
  return written?.[2] && date.format('HH:mm') !== written[2] ? null : date;
}

/** The date of a text that the user has finished typing. */
export function readTypedDate(text: string, mode: DateFieldMode): Dayjs | null {
  const trimmed = text.trim();
  return typed[mode].test(trimmed) ? readDateText(trimmed.replace(' ', 'T'), mode) : null;
}

/** The same once the field is left, when 2027/4/15, 20270415 and 2027年4月15日 are whole as well. */
export function readLeftDate(text: string, mode: DateFieldMode): Dayjs | null {
  const [date = '', time = '', ...more] = text
    .normalize('NFKC')
    .trim()
    .split(/[T\s]+/);
  const parts =
    /^(\d{4})(\d\d)(\d\d)?$/.exec(date) ??
    /^(\d{4})[-/.年](\d{1,2})(?:[-/.月](\d{1,2})日?|月)?$/.exec(date);
  const twoDigits = (part: string) => part.padStart(2, '0');
  const whole = parts?.slice(1).filter(Boolean).map(twoDigits).join('-') ?? '';
  return readTypedDate([whole, time && time.padStart(5, '0'), ...more].join(' ').trim(), mode);
}
