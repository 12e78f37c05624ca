const WEEKDAYS = '日一二三四五六';

/** "2027年1月1日星期五" on the clock of the device; the browser's own tables take long to load. */
export function fullDateText(moment: Date): string {
  const day = `${moment.getFullYear()}年${moment.getMonth() + 1}月${moment.getDate()}日`;
  return `${day}星期${WEEKDAYS.charAt(moment.getDay())}`;
}
