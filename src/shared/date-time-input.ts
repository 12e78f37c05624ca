import { formatDateTimeCell } from './display-format';
import { isDateText, shanghaiClock } from './date-range';

type Instant = Date | null | string | undefined;

/** `YYYY-MM-DDTHH:mm` on the device's own clock; empty for no moment. */
export function toLocalDateTimeInput(instant: Instant): string {
  const { iso, text } = formatDateTimeCell(instant ? new Date(instant) : null);
  return iso && text.replace(' ', 'T');
}

/** The same to the second */
export function toLocalSecondsInput(instant: Instant): string {
  const minutes = toLocalDateTimeInput(instant);
  const seconds = new Date(instant ?? '').getSeconds();
  return minutes && `${minutes}:${String(seconds).padStart(2, '0')}`;
}

/** The instant that the services take; none for what names no moment */
export function localInputToIso(text: string): null | string {
  const moment = new Date(text);
  return text && !Number.isNaN(moment.getTime()) ? moment.toISOString() : null;
}

/** Date and minute on the clocks of Shanghai; a plain date stays one. */
export function toShanghaiDateTimeInput(instant: null | string | undefined): string {
  const text = instant?.trim() ?? '';
  if (isDateText(text)) return text;
  const moment = Date.parse(text);
  return Number.isNaN(moment) ? '' : shanghaiClock(moment);
}

/** What was typed on the device's clock. Not a number for a day or an hour that does not exist there. */
export function readLocalDateTime(text: string): number {
  const moment = /^\d{4}-\d{2}-\d{2}T\d{2}:\d{2}$/.test(text) ? new Date(text) : null;
  return moment && toLocalDateTimeInput(moment) === text ? moment.getTime() : Number.NaN;
}
