const pad = (value: number) => String(value).padStart(2, '0');

/** `YYYY-MM-DDTHH:mm` on the clock of the device; empty for what is no moment. */
export function toLocalInputValue(instant: string): string {
  const moment = new Date(instant);
  if (Number.isNaN(moment.getTime())) return '';
  const day = [moment.getFullYear(), pad(moment.getMonth() + 1), pad(moment.getDate())].join('-');
  return `${day}T${pad(moment.getHours())}:${pad(moment.getMinutes())}`;
}

/** The same to the second */
export function toLocalSecondsValue(instant: string): string {
  const minutes = toLocalInputValue(instant);
  return minutes && `${minutes}:${pad(new Date(instant).getSeconds())}`;
}

export function fromLocalInputValue(text: string): null | string {
  const moment = new Date(text);
  return text && !Number.isNaN(moment.getTime()) ? moment.toISOString() : null;
}

const WEEKDAYS = '日一二三四五六';

/** "2027年1月1日星期五" on the clock of the device; the browser's own tables take long to load. */
export function fullDateText(moment: Date): string {
  const day = `${moment.getFullYear()}年${moment.getMonth() + 1}月${moment.getDate()}日`;
  return `${day}星期${WEEKDAYS.charAt(moment.getDay())}`;
}
