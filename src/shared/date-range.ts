/** Calendar days as `YYYY-MM-DD` texts, which sort by time, and the ranges that filters offer. */

export type DateRangePreset = 'all' | 'custom' | 'last7' | 'month' | 'today';

/** `start` and `end` matter only with `custom`; both days belong to the range. */
export interface DateRangeValue {
  end?: string;
  preset: DateRangePreset;
  start?: string;
}

export interface DateRangeBounds {
  end: string;
  start: string;
}

export const DATE_RANGE_PRESETS: readonly { label: string; value: DateRangePreset }[] =
  Object.freeze([
    { label: '不限', value: 'all' },
    { label: '今天', value: 'today' },
    { label: '近 7 天', value: 'last7' },
    { label: '本月', value: 'month' },
    { label: '自定义', value: 'custom' },
  ]);

/** Sunday first, as `getUTCDay` counts */
export const WEEKDAYS = ['周日', '周一', '周二', '周三', '周四', '周五', '周六'];

export const DATE_RANGE_HINT = '上海时间自然日，含首尾两天';

const DAY_MS = 86_400_000;

const SHANGHAI_OFFSET_MS = 8 * 3_600_000;
const LAST_SUMMER_TIME = Date.UTC(1992, 0);

/** Date and minute (`YYYY-MM-DDTHH:mm`) on the clocks of Shanghai. */
export function shanghaiClock(instant: Date | number): string {
  const moment = Number(instant);
  // The platform's zone tables take longer to load than the whole start may last.
  if (!(moment < LAST_SUMMER_TIME)) {
    return new Date(moment + SHANGHAI_OFFSET_MS).toISOString().slice(0, 16);
  }
  // The Swedish format is the ISO one.
  const format = { dateStyle: 'short', timeStyle: 'short', timeZone: 'Asia/Shanghai' } as const;
  return new Intl.DateTimeFormat('sv-SE', format).format(moment).replace(' ', 'T');
}

export function shanghaiToday(now: Date | number = Date.now()): string {
  return shanghaiClock(now).slice(0, 10);
}

export function isDateText(value: unknown): value is string {
  return readDay(value) !== null;
}

/** An invalid date comes back unchanged. */
export function addDays(date: string, days: number): string {
  const day = readDay(date);
  return day === null ? date : writeDay(day + days * DAY_MS);
}

export function daysBetween(from: string, to: string): null | number {
  const first = readDay(from);
  const last = readDay(to);
  return first === null || last === null ? null : Math.round((last - first) / DAY_MS);
}

/** From one month (`YYYY-MM`) to another */
export function addMonths(month: string, delta: number): string {
  const [year = 0, number = 1] = month.split('-').map(Number);
  const index = year * 12 + number - 1 + delta;
  const text = (value: number, length: number) => String(value).padStart(length, '0');
  return `${text(Math.floor(index / 12), 4)}-${text((index % 12) + 1, 2)}`;
}

/** The Monday of that date's week. */
export function startOfWeek(date: string): string {
  const day = readDay(date);
  return day === null ? date : addDays(date, -((new Date(day).getUTCDay() + 6) % 7));
}

/** The value after the user chose a preset; a valid custom pair is kept, even a reversed one. */
export function selectDateRangePreset(
  current: DateRangeValue,
  preset: DateRangePreset,
  today: string,
): DateRangeValue {
  if (preset !== 'custom') return { preset };
  return { preset, ...(customBounds(current) ?? { start: startOfMonth(today), end: today }) };
}

export function resolveDateRange(value: DateRangeValue, today: string): DateRangeBounds | null {
  switch (value.preset) {
    case 'custom':
      return customBounds(value);
    case 'last7':
      return { start: addDays(today, -6), end: today };
    case 'month':
      return { start: startOfMonth(today), end: today };
    case 'today':
      return { start: today, end: today };
    default:
      return null;
  }
}

export function validateDateRange(value: DateRangeValue): null | string {
  if (value.preset !== 'custom') return null;
  const bounds = customBounds(value);
  return bounds && bounds.start <= bounds.end ? null : '结束日期不能早于开始日期';
}

export function describeDateRange(value: DateRangeValue, label?: string): null | string {
  const text = rangeText(value);
  return text === null || !label ? text : `${label}：${text}`;
}

function rangeText(value: DateRangeValue): null | string {
  if (value.preset === 'custom') {
    const bounds = customBounds(value);
    return bounds && `${bounds.start} 至 ${bounds.end}`;
  }
  if (value.preset === 'all') return null;
  return DATE_RANGE_PRESETS.find((preset) => preset.value === value.preset)?.label ?? null;
}

function customBounds({ end, start }: DateRangeValue): DateRangeBounds | null {
  return isDateText(start) && isDateText(end) ? { start, end } : null;
}

function startOfMonth(date: string): string {
  return /^\d{4}-\d{2}-\d{2}$/.test(date) ? `${date.slice(0, 8)}01` : date;
}

/** The day as milliseconds at midnight UTC, where every day is equally long. */
function readDay(value: unknown): null | number {
  const parts = typeof value === 'string' ? /^(\d{4})-(\d{2})-(\d{2})$/.exec(value) : null;
  if (!parts) return null;
  const day = new Date(0);
  day.setUTCFullYear(Number(parts[1]), Number(parts[2]) - 1, Number(parts[3]));
  return writeDay(day.getTime()) === value ? day.getTime() : null;
}

function writeDay(day: number): string {
  const date = new Date(day);
  const pad = (value: number, length: number) => String(value).padStart(length, '0');
  return `${pad(date.getUTCFullYear(), 4)}-${pad(date.getUTCMonth() + 1, 2)}-${pad(date.getUTCDate(), 2)}`;
}
