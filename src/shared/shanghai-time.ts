import { addDays, shanghaiClock, shanghaiToday } from './date-range';

export * from './date-range';

// Local date-time texts (`YYYY-MM-DDTHH:mm`) are wall-clock readings in Shanghai, whatever the device's zone.
const SHANGHAI_OFFSET_MS = 8 * 3_600_000;

/** Epoch milliseconds, or not-a-number when the text names no moment. */
export function parseShanghaiDateTime(text: null | string | undefined): number {
  const parts = /^(\d{4}-\d{2}-\d{2})T(\d{2}):(\d{2})(?::(\d{2}))?$/.exec((text ?? '').trim());
  if (!parts) return Number.NaN;
  const [, date, hours, minutes, seconds = '00'] = parts;
  const instant = Date.parse(`${date}T${hours}:${minutes}:${seconds}+08:00`);
  // An impossible day or an hour of 24 is carried over by the platform and so lands on another date.
  return !Number.isNaN(instant) && wallClockDate(instant) === date ? instant : Number.NaN;
}

export function shanghaiLocalToIso(text: null | string | undefined): null | string {
  const instant = parseShanghaiDateTime(text);
  return Number.isNaN(instant) ? null : new Date(instant).toISOString();
}

export function shanghaiDayStartIso(date: string): null | string {
  return /^\d{4}-\d{2}-\d{2}$/.test(date) ? shanghaiLocalToIso(`${date}T00:00`) : null;
}

/** Today in Shanghai as instants; `to` is the next midnight and itself excluded. */
export function shanghaiDayBounds(now: Date | number = Date.now()): { from: string; to: string } {
  const today = shanghaiToday(now);
  return { from: midnight(today), to: midnight(addDays(today, 1)) };
}

/** The present moment as a value for a date-time input. */
export function shanghaiNowLocal(now: Date | number = Date.now()): string {
  return shanghaiClock(now);
}

export function formatShanghaiTime(instant: null | string | undefined): string {
  const moment = Date.parse(instant ?? '');
  return Number.isNaN(moment) ? '' : shanghaiClock(moment).slice(11);
}

/** Minutes on the Shanghai clock; a calendar date stays as it is. */
export function formatShanghaiDateTime(value: null | string | undefined): string {
  const text = value?.trim() ?? '';
  if (/^\d{4}-\d{2}-\d{2}$/.test(text)) return text;
  const instant = Date.parse(text);
  return Number.isNaN(instant) ? '—' : shanghaiNowLocal(instant).replace('T', ' ');
}

export function formatShanghaiDate(value: null | string | undefined): string {
  return formatShanghaiDateTime(value).slice(0, 10);
}

/** The long form of the desktop pages, such as 2026年3月2日 09:30. */
export function formatSalesDateTime(value: null | string | undefined): string {
  if (!value) return '—';
  const instant = Date.parse(value);
  if (Number.isNaN(instant)) return value;
  const [date = '', time = ''] = shanghaiNowLocal(instant).split('T');
  const [year, month, day] = date.split('-').map(Number);
  return `${year}年${month}月${day}日 ${time}`;
}

/** The calendar day of an instant in Shanghai; empty when it is missing or no moment. */
export function shanghaiDayOf(instant: Date | null | string | undefined): string {
  const moment = momentOf(instant);
  return Number.isNaN(moment) ? '' : shanghaiToday(moment);
}

/** When figures were taken: the time alone on the day of the reference, else with its day. */
export function formatAsOfTime(instant: Date | null | string | undefined, reference: Date): string {
  const moment = momentOf(instant);
  if (Number.isNaN(moment)) return '';
  const [day = '', time = ''] = shanghaiClock(moment).split('T');
  return day === shanghaiToday(reference) ? time : `${day.slice(5)} ${time}`;
}

function momentOf(instant: Date | null | string | undefined): number {
  return instant instanceof Date ? instant.getTime() : Date.parse(instant ?? '');
}

function midnight(date: string): string {
  return new Date(`${date}T00:00:00+08:00`).toISOString();
}

function wallClockDate(instant: number): string {
  return new Date(instant + SHANGHAI_OFFSET_MS).toISOString().slice(0, 10);
}
