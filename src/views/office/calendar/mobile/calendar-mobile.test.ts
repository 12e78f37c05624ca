/*
 * Pins down the phone calendar's rules for months, days, labels, new slots and what is sent.
 * Events are built from Shanghai times and stored as UTC, so the results do not depend on the zone
 * of the machine. Most cases sit on an edge: midnight, the turn of a year, the longest span
 * allowed.
 */
import { expect, test } from 'vitest';

import type { OfficeEvent } from '@/api/office/events';
import { addMonths } from '@/shared/date-range';

import {
  buildMobileEventPayload,
  buildMonthGridCells,
  defaultEventSlot,
  eventTimeLabels,
  formatEventTimeRange,
  groupAgendaByDay,
  multiDayNote,
  validateEventForm,
} from './calendar-mobile';

const event = (title: string, from: string, to: string) =>
  ({
    endAt: new Date(`${to}+08:00`).toISOString(),
    startAt: new Date(`${from}+08:00`).toISOString(),
    title,
  }) as OfficeEvent;
const today = '2026-12-18';

// The last row crosses more than two years: 27 months back from March 2026 is December 2023.
test.each([
  ['2026-12', 1, '2027-01'],
  ['2026-01', -1, '2025-12'],
  ['2026-03', -27, '2023-12'],
])('%s and %i months is %s', (month, delta, expected) => {
  expect(addMonths(month, delta)).toBe(expected);
});

test('a month is drawn in whole weeks from Monday on', () => {
  const shape = (month: string) => {
    const cells = buildMonthGridCells(month, [], today);
    return [cells.length, cells.findIndex(({ other }) => !other)];
  };
  // February 2021 starts on a Monday and has 28 days, so it needs no filling. November 2026 starts
  // on a Sunday: 6 days before it, 30 of its own and 6 after make 42.
  expect(shape('2021-02')).toEqual([28, 0]);
  expect(shape('2026-11')).toEqual([42, 6]);
  // Undefined events mean that nobody knows them yet, so the label names the day without a count.
  expect(buildMonthGridCells('2021-02', undefined, today)[0]?.label).toBe('查询2021-02-01日程');
  expect(buildMonthGridCells('2026-12', [], today)[0]).toMatchObject({ label: '11月30日，上月' });
});

test('a full day shows three dots and how many more there are', () => {
  const events = [10, 11, 12, 13, 14].map((hour) =>
    event(`第${hour}场`, `${today}T${hour}:00`, `${today}T${hour}:30`),
  );
  const cell = buildMonthGridCells('2026-12', events, today).find(({ day }) => day === today);
  expect(cell).toMatchObject({ dots: 3, overflow: 2, today: true });
  expect(cell?.label).toBe('查询2026-12-18日程，5条：第10场、第11场、第12场、第13场、第14场，今天');
});

test('only what takes the whole of a day is said to', () => {
  // Ends exactly at midnight, so it belongs to the 19th alone and ends there at 24:00, not at
  // 00:00 on the 20th.
  const night = event('盘点', '2026-12-19T23:00', '2026-12-20T00:00');
  const fair = event('展会', '2026-12-07T09:00', '2026-12-09T18:00');
  const train = event('夜车', '2026-12-19T21:30', '2026-12-20T06:40');
  const holiday = event('休假', '2026-12-21T00:00', '2026-12-22T00:00');
  const labels = [
    [night, '2026-12-19'],
    [train, '2026-12-19'],
    [train, '2026-12-20'],
    [fair, '2026-12-08'],
    [holiday, '2026-12-21'],
  ] as const;
  // Object.values follows the order in which the labels are built, so each pair is the end first
  // and then the start.
  expect(labels.map(([span, day]) => Object.values(eventTimeLabels(span, day)))).toEqual([
    ['24:00', '23:00'],
    ['24:00', '21:30'],
    ['06:40', '00:00'],
    ['', '全天'],
    ['', '全天'],
  ]);
  expect(multiDayNote(night)).toBe('');
  expect(formatEventTimeRange(night)).toBe('2026-12-19 23:00 至 24:00');
  expect(groupAgendaByDay('2026-12', [night, fair], today).map(({ heading }) => heading)).toEqual([
    '12 月 7 日 周一',
    '12 月 8 日 周二',
    '12 月 9 日 周三',
    '明天 · 12 月 19 日 周六',
  ]);
  expect(multiDayNote(fair)).toBe('12-07 至 12-09 · 跨日');
  expect(formatEventTimeRange(event('会', `${today}T09:00`, `${today}T10:00`))).toBe(
    '2026-12-18 09:00 至 10:00',
  );
});

// At 23:30 the next full hour would be 24, so the slot is held at 22:00 to 23:00. In the last row
// the day is not today, and the present time plays no part.
test.each([
  ['2026-12-18', '2026-12-18T23:30+08:00', 'T22:00', 'T23:00'],
  ['2026-12-18', '2026-12-18T08:15+08:00', 'T09:00', 'T10:00'],
  ['2026-12-19', '2026-12-18T15:15+08:00', 'T09:00', 'T10:00'],
])('a new event on %s, at %s', (day, now, startAt, endAt) => {
  const slot = { endAt: day + endAt, startAt: day + startAt };
  expect(defaultEventSlot(day, new Date(now))).toEqual(slot);
});

test('the form tells every fault at its field', () => {
  const form = { description: '', endAt: '', location: '', startAt: `${today}T09:00`, title: ' ' };
  expect(validateEventForm(form)).toEqual({
    endAt: '请选择有效结束时间',
    title: '日程标题须为 1–200 个字符',
  });
  // Exactly 31 days, which is still allowed; one minute more puts a fault at the end.
  const long = { ...form, endAt: '2027-01-18T09:00', title: '会' };
  expect(validateEventForm(long)).toEqual({});
  expect(Object.keys(validateEventForm({ ...long, endAt: '2027-01-18T09:01' }))).toEqual(['endAt']);
});

test('times that nobody touched go back as they came', () => {
  // The form shows minutes only. The start still matches the stored one to the minute, so its 20
  // seconds survive; the end was changed and is sent as typed, 11:00 in Shanghai being 03:00 UTC.
  const stored = event('会', `${today}T09:00:20`, `${today}T10:00:40`);
  const form = {
    description: '',
    endAt: `${today}T11:00`,
    location: '',
    startAt: `${today}T09:00`,
    title: ' 会 ',
  };
  expect(buildMobileEventPayload(form, stored)).toMatchObject({
    endAt: '2026-12-18T03:00:00.000Z',
    startAt: stored.startAt,
    title: '会',
  });
});
