import { addDays, isDateText } from '@/shared/date-range';
import { readLocalDateTime, toLocalDateTimeInput } from '@/shared/date-time-input';

import { takeOver } from '../client/failure-marks';
import {
  definiteFailureStatus,
  describeSentAgain,
  describeWriteFailure,
  localErrorMessage,
} from '../failures/write-outcome';
import { eventFaults } from './event-rules';
import type { OfficeEvent, OfficeEventFields } from './events';

/** The times are input values, `YYYY-MM-DDTHH:mm`. */
export type EventFormModel = OfficeEventFields;
export type EventSpan = Pick<OfficeEvent, 'endAt' | 'startAt'>;

export const EVENTS_READ_ONLY_TEXT = '当前账号没有维护日程的权限。';

/** Someone cancelled the event while it was being changed. */
export const EVENT_CANCELLED_TEXT = '日程已取消，不能再修改；您填写的内容仍在，可以复制。';

export const emptyEventForm = (): EventFormModel => ({
  description: '',
  endAt: '',
  location: '',
  startAt: '',
  title: '',
});

/** The dates of a month `YYYY-MM`. */
export function monthDays(month: string): string[] {
  const first = `${month}-01`;
  if (!isDateText(first) || month.startsWith('0000')) throw new Error('请选择有效月份');
  const days = Array.from({ length: 31 }, (_, index) => addDays(first, index));
  return days.filter((day) => day.startsWith(month));
}

/** A month, or one day of it, from midnight to midnight on the device's clock. */
export function calendarQueryRange(month: string, day = ''): { from: string; to: string } {
  const days = monthDays(month);
  if (day && !days.includes(day)) throw new Error('请选择当前月份的有效日期');
  const last = day || (days.at(-1) ?? '');
  return {
    from: localMidnight(day || `${month}-01`).toISOString(),
    to: localMidnight(addDays(last, 1)).toISOString(),
  };
}

export function eventOverlapsLocalDay({ endAt, startAt }: EventSpan, day: string): boolean {
  return (
    Date.parse(startAt) < localMidnight(addDays(day, 1)).getTime() &&
    Date.parse(endAt) > localMidnight(day).getTime()
  );
}

/** A day with what is on it, in words; without events nobody knows that yet. */
export function describeDayAgenda(
  day: string,
  events: readonly (Partial<OfficeEvent> & Pick<OfficeEvent, 'title'>)[] | undefined,
): string {
  if (!events) return `查询${day}日程`;
  if (events.length === 0) return `查询${day}日程，无日程`;
  return `查询${day}日程，${events.length}条：${events.map(nameInAgenda).join('、')}`;
}

const nameInAgenda = ({ status, title }: Partial<OfficeEvent>) =>
  status === 'CANCELLED' ? `${title}（已取消）` : title;

/** What the desktop sends of its form, or an error with what is wrong with it. */
export function buildOfficeEventPayload(
  form: EventFormModel,
  event?: OfficeEvent,
): OfficeEventFields {
  const faults = eventFaults(form);
  const start = readLocalDateTime(form.startAt);
  const end = readLocalDateTime(form.endAt);
  if (faults.title) throw new Error(faults.title);
  if (faults.description || faults.location) throw new Error('说明最多 4000 字，地点最多 300 字');
  if (Number.isNaN(start) || Number.isNaN(end)) throw new Error('请选择有效开始和结束时间');
  if (faults.endAt) throw new Error('结束须晚于开始，日程最长 31 天');
  const startAt = keptInstant(form.startAt, event?.startAt, start);
  const endAt = keptInstant(form.endAt, event?.endAt, end);
  if (Date.parse(endAt) <= Date.parse(startAt)) throw new Error('结束须晚于开始');
  const { description, location, title } = form;
  return { description, endAt, location, startAt, title: title.trim() };
}

export function describeCalendarFailure(error: unknown): string {
  takeOver(error);
  const status = definiteFailureStatus(error);
  if (status === 409) {
    return '时间与已有日程冲突，或日程版本已变化。请调整时间，或重新读取最新日程后重试。';
  }
  if (status === 404) return '日程不存在或已无权访问，请刷新列表。';
  return localErrorMessage(error) ?? describeWriteFailure(error, '操作未完成，可保留内容重试。');
}

/** The same for a write, whose outcome may be open. */
export function describeCalendarWrite(error: unknown): string {
  const refused = [404, 409].includes(definiteFailureStatus(error) ?? 0);
  return refused || localErrorMessage(error) !== undefined
    ? describeCalendarFailure(error)
    : describeSentAgain(error);
}

/** A time that nobody touched goes back as it came, seconds included. */
function keptInstant(typed: string, stored: string | undefined, moment: number): string {
  return stored && toLocalDateTimeInput(stored) === typed ? stored : new Date(moment).toISOString();
}

function localMidnight(day: string): Date {
  return new Date(`${day}T00:00`);
}
