const pad = (value: number) => String(value).padStart(2, '0');

/** `YYYY-MM-DDTHH:mm` on the clock of the device; empty for what is no moment. */
export function toLocalInputValue(instant: string): string {
  const moment = new Date(instant);
  if (Number.isNaN(moment.getTime())) return '';
  const day = [moment.getFullYear(), pad(moment.getMonth() + 1), pad(moment.getDate())].join('-');
  return `${day}T${pad(moment.getHours())}:${pad(moment.getMinutes())}`;
}

export function fromLocalInputValue(text: string): null | string {
  const moment = new Date(text);
  return text && !Number.isNaN(moment.getTime()) ? moment.toISOString() : null;
}
