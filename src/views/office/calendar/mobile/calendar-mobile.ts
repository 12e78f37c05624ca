/*
 * Computes what the phone's calendar shows and sends, without holding any state. Days are strings
 * like 2026-12-18 and events are instants; the two meet at the start of a day in Shanghai. A day
 * runs from its midnight up to, but not including, the next one, and grid, agenda and labels all
 * rely on that. Form times travel the other way, from Shanghai clock time back to instants.
 */
import { describeDayAgenda, monthDays } from '@/api/office/calendar-rules';
import type { EventFormModel, EventSpan } from '@/api/office/calendar-rules';
import { eventFaults } from '@/api/office/event-rules';
import type { OfficeEvent, OfficeEventFields } from '@/api/office/events';
import type { MobileMonthCell } from '@/components/mobile/pickers';
import { formatShanghaiDate, formatShanghaiDateTime } from '@/shared/shanghai-time';
import type { CrmEnumEntry } from '@/shared/crm-enum';
import { addMonths, WEEKDAYS } from '@/shared/date-range';
import { toShanghaiDateTimeInput } from '@/shared/date-time-input';
import {
  addDays,
  formatShanghaiTime,
  parseShanghaiDateTime,
  shanghaiDayStartIso,
  shanghaiLocalToIso,
  shanghaiNowLocal,
  shanghaiToday,
} from '@/shared/shanghai-time';

// The phone's calendar runs on the clocks of Shanghai, whatever the device says.

export interface EventSlot {
  /**
   * Clock time in Shanghai without a zone, such as 2026-12-18T09:00, as the form holds it.
   */
  endAt: string;
  startAt: string;
}

export interface AgendaDayGroup {
  day: string;
  events: OfficeEvent[];
  heading: string;
}

const OFFICE_EVENT_STATUS_LABELS = Object.freeze({
  CANCELLED: '已取消',
  SCHEDULED: '已安排',
});

/**
 * A status other than the two known ones gets a label saying that it is to be verified, and known
 * is false, so it is not passed off as scheduled.
 */
export function eventStatusEntry(status: string): CrmEnumEntry {
  const label =
    status === 'CANCELLED' || status === 'SCHEDULED'
      ? OFFICE_EVENT_STATUS_LABELS[status]
      : '状态待核实';
  const semantic = status === 'CANCELLED' ? 'neutral' : 'info';
  return { description: `状态为“${label}”。`, known: label !== '状态待核实', label, semantic };
}

export function currentShanghaiMonth(now?: Date | number): string {
  return shanghaiToday(now).slice(0, 7);
}

export function formatMonthTitle(month: string): string {
  const [year, number] = month.split('-');
  return `${year} 年 ${Number(number)} 月`;
}

export function shanghaiMonthRange(month: string): { from: string; to: string } {
  monthDays(month);
  // The end is the start of the next month, so December 2026 runs to the beginning of 2027-01-01.
  return {
    from: shanghaiDayStartIso(`${month}-01`) ?? '',
    to: shanghaiDayStartIso(`${addMonths(month, 1)}-01`) ?? '',
  };
}

/** Whole weeks from Monday on; days of other months only fill them up. */
export function buildMonthGridCells(
  month: string,
  /** None as long as nobody knows them */
  events: readonly OfficeEvent[] | undefined,
  today: string,
): MobileMonthCell[] {
  const days = monthDays(month);
  const [first = '', last = ''] = [days[0], days.at(-1)];
  // getUTCDay counts from Sunday as 0; adding 6 modulo 7 counts from Monday instead. Tuesday, 2,
  // gives 1 leading day and Sunday, 0, gives 6.
  const leading = (weekdayOf(first) + 6) % 7;
  // 42 is six whole weeks and more than 6 leading and 31 own days, so the difference stays
  // positive. December 2026: 42 - 1 - 31 = 10, and 10 % 7 = 3 days to fill the last week.
  const trailing = (42 - leading - days.length) % 7;
  return [
    ...Array.from({ length: leading }, (_, n) => otherCell(addDays(first, n - leading), '上月')),
    ...days.map((day): MobileMonthCell => {
      // Stays undefined while the events are unknown, so that the label can tell that from a day
      // without events; the dots are 0 in both cases.
      const own = events && eventsOfDay(events, day);
      const count = own?.length ?? 0;
      return {
        day,
        dots: Math.min(count, 3),
        label: `${describeDayAgenda(day, own)}${day === today ? '，今天' : ''}`,
        number: Number(day.slice(8)),
        other: false,
        overflow: Math.max(count - 3, 0),
        today: day === today,
      };
    }),
    ...Array.from({ length: trailing }, (_, n) => otherCell(addDays(last, n + 1), '下月')),
  ];
}

function otherCell(day: string, where: string): MobileMonthCell {
  const [month, number] = monthAndDay(day);
  return {
    day,
    dots: 0,
    label: `${month}月${number}日，${where}`,
    number,
    other: true,
    overflow: 0,
    today: false,
  };
}

export function formatAgendaDayHeading(day: string, today: string): string {
  const [month, number] = monthAndDay(day);
  const heading = `${month} 月 ${number} 日 ${WEEKDAYS[weekdayOf(day)]}`;
  if (day === today) return `今天 · ${heading}`;
  // The next day is found by addDays, so tomorrow is also recognised across the end of a month or
  // year.
  return day === addDays(today, 1) ? `明天 · ${heading}` : heading;
}

/** An event that lasts several days is on each of them. */
export function groupAgendaByDay(
  month: string,
  events: readonly OfficeEvent[],
  today: string,
): AgendaDayGroup[] {
  // Days without events yield an empty array, which flatMap drops, so the agenda has no empty
  // headings.
  return monthDays(month).flatMap((day) => {
    const own = eventsOfDay(events, day);
    return own.length > 0 ? { day, events: own, heading: formatAgendaDayHeading(day, today) } : [];
  });
}

/** In their order; words would be compared by tables that take longer to load than the page. */
export function eventsOfDay(events: readonly OfficeEvent[], day: string): OfficeEvent[] {
  // An unreadable day becomes NaN, and as comparisons with NaN are false, the result is an empty
  // list rather than an error.
  const from = Date.parse(shanghaiDayStartIso(day) ?? '');
  const to = Date.parse(shanghaiDayStartIso(addDays(day, 1)) ?? '');
  // Strict on both sides: an event that ends at midnight is not on the day that begins then. The
  // filter makes a new array, so sorting leaves the caller's list as it was.
  return events
    .filter(({ endAt, startAt }) => Date.parse(startAt) < to && Date.parse(endAt) > from)
    .sort((one, other) => Date.parse(one.startAt) - Date.parse(other.startAt));
}

/** From when to when an event takes place on one day. */
export function eventTimeLabels(event: EventSpan, day: string): { end: string; start: string } {
  const midnight = shanghaiDayStartIso(day) ?? '';
  const next = shanghaiDayStartIso(addDays(day, 1)) ?? '';
  // A start at or before midnight is replaced by the midnight string itself, so the comparison
  // below holds however the event wrote that instant.
  const start = Date.parse(event.startAt) > Date.parse(midnight) ? event.startAt : midnight;
  const goesOn = Date.parse(event.endAt) >= Date.parse(next);
  // Covers the day from midnight to midnight. A night train from 21:30 to 06:40 fails this on both
  // days and reads 21:30 to 24:00, then 00:00 to 06:40.
  if (goesOn && start === midnight) return { end: '', start: '全天' };
  return {
    end: goesOn ? '24:00' : formatShanghaiTime(event.endAt),
    start: formatShanghaiTime(start),
  };
}

export function multiDayNote(event: EventSpan): string {
  if (!isMultiDayEvent(event)) return '';
  const [start, end] = [event.startAt, event.endAt].map((at) => formatShanghaiDate(at).slice(5));
  return `${start} 至 ${end} · 跨日`;
}

export function formatEventTimeRange(event: EventSpan): string {
  // An event of a single day can end at 00:00 only by ending with that day, so it is written as
  // 24:00; otherwise the end would seem to lie before the start.
  const end = isMultiDayEvent(event)
    ? formatShanghaiDateTime(event.endAt)
    : formatShanghaiTime(event.endAt).replace('00:00', '24:00');
  return `${formatShanghaiDateTime(event.startAt)} 至 ${end}`;
}

/** Until midnight it is on no other day. */
function isMultiDayEvent({ endAt, startAt }: EventSpan): boolean {
  // One millisecond before the end: an event until 2026-12-20 00:00 last runs on the 19th. An
  // unreadable end makes toISOString throw.
  const last = new Date(Date.parse(endAt) - 1).toISOString();
  return formatShanghaiDate(startAt) !== formatShanghaiDate(last);
}

/** What is wrong, by field. */
export const validateEventForm = (form: EventFormModel) => eventFaults(form, parseShanghaiDateTime);

/**
 * An unreadable time is sent as an empty string, so check the form with validateEventForm first.
 */
export function buildMobileEventPayload(
  form: EventFormModel,
  event?: OfficeEvent,
): OfficeEventFields {
  /** A time that nobody touched goes back as it came, seconds included. */
  const instantOf = (typed: string, stored?: string) =>
    stored && toShanghaiDateTimeInput(stored) === typed
      ? stored
      : (shanghaiLocalToIso(typed) ?? '');
  return {
    description: form.description,
    endAt: instantOf(form.endAt, event?.endAt),
    location: form.location,
    startAt: instantOf(form.startAt, event?.startAt),
    title: form.title.trim(),
  };
}

/** The next full hour of today, or the morning of any other day. */
export function defaultEventSlot(day: string, now: Date | number = Date.now()): EventSlot {
  const [today, time = ''] = shanghaiNowLocal(now).split('T');
  // 08:15 gives 9. The cap at 22 keeps the end, an hour later, at 23:00 at the latest and so on
  // the same day.
  const hour = day === today ? Math.min(Number(time.slice(0, 2)) + 1, 22) : 9;
  const at = (hours: number) => `${day}T${String(hours).padStart(2, '0')}:00`;
  return { endAt: at(hour + 1), startAt: at(hour) };
}

function monthAndDay(day: string): [month: number, day: number] {
  return [Number(day.slice(5, 7)), Number(day.slice(8))];
}

function weekdayOf(day: string): number {
  // Read as UTC and asked in UTC, so the weekday is that of the written date in any zone of the
  // device.
  return new Date(`${day}T00:00:00Z`).getUTCDay();
}
