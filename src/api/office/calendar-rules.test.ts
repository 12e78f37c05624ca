/*
 * Checks the calendar rules as plain functions, with no requests or mocks. Expected instants are
 * built from local times by `new Date(...)`, as the rules do, so they aren't tied to one time
 * zone. The form cases share one valid form and change a field or two of it.
 */
import { expect, test } from 'vitest';

import {
  buildOfficeEventPayload,
  calendarQueryRange,
  describeCalendarFailure,
  describeDayAgenda,
  eventOverlapsLocalDay,
  monthDays,
} from './calendar-rules';
import type { OfficeEvent } from './events';

/**
 * Valid as it stands and one hour long; the spaces around the title show that the payload trims
 * it.
 */
const form = {
  description: '',
  endAt: '2026-12-18T10:00',
  location: '',
  startAt: '2026-12-18T09:00',
  title: ' 例会 ',
};

test('a month has its days, and nothing else is one', () => {
  expect(monthDays('2024-02')).toHaveLength(29);
  // `0000-01` has the right shape and is turned down by a check of its own on the year.
  for (const text of ['', '2024-13', '2024-2', '0000-01']) {
    expect(() => monthDays(text)).toThrow('请选择有效月份');
  }
  expect(() => calendarQueryRange('2026-12', '2026-11-30')).toThrow('请选择当前月份的有效日期');
  // The end is exclusive: the last day, 2026-12-31, plus one gives midnight of 2027-01-01.
  expect(calendarQueryRange('2026-12')).toEqual({
    from: new Date('2026-12-01T00:00').toISOString(),
    to: new Date('2027-01-01T00:00').toISOString(),
  });
});

test('a day says what is on it and what was called off; nothing while nobody knows', () => {
  const events = [{ status: 'CANCELLED', title: '周会' } as const, { title: '盘点' }];
  expect(describeDayAgenda('2026-12-18', events)).toBe(
    '查询2026-12-18日程，2条：周会（已取消）、盘点',
  );
  expect(describeDayAgenda('2026-12-18', [])).toBe('查询2026-12-18日程，无日程');
  expect(describeDayAgenda('2026-12-18', undefined)).toBe('查询2026-12-18日程');
});

test('an event that ends at midnight is not on the next day', () => {
  const late = {
    endAt: new Date('2026-12-19T00:00').toISOString(),
    startAt: new Date('2026-12-18T23:00').toISOString(),
  };
  const days = ['2026-12-17', '2026-12-18', '2026-12-19'];
  // Both comparisons are strict, so an end equal to midnight of the 19th does not reach into the
  // 19th.
  expect(days.filter((day) => eventOverlapsLocalDay(late, day))).toEqual(['2026-12-18']);
});

test.each([
  ['日程标题须为 1–200 个字符', { title: ' '.repeat(5) }],
  ['日程标题须为 1–200 个字符', { title: '会'.repeat(201) }],
  ['说明最多 4000 字，地点最多 300 字', { location: '楼'.repeat(301) }],
  ['请选择有效开始和结束时间', { startAt: '2026-02-30T09:00' }],
  ['请选择有效开始和结束时间', { startAt: '2026-12-18T09:00:00' }],
  ['结束须晚于开始，日程最长 31 天', { endAt: '2026-12-18T09:00' }],
  ['结束须晚于开始，日程最长 31 天', { endAt: '2027-01-18T09:01' }],
])('a form is refused: %s', (text, changes) => {
  expect(() => buildOfficeEventPayload({ ...form, ...changes })).toThrow(text);
});

test('times that nobody touched go back as they came', () => {
  const event = {
    endAt: new Date('2026-12-18T10:00:40').toISOString(),
    startAt: new Date('2026-12-18T09:00:20').toISOString(),
  } as OfficeEvent;
  // The form holds minutes only: 09:00 equals the stored 09:00:20 once that is cut to an input
  // value, so the stored text is sent back with its seconds.
  expect(buildOfficeEventPayload(form, event)).toMatchObject({ ...event, title: '例会' });
  const moved = { ...form, startAt: '2026-12-18T09:30' };
  expect(buildOfficeEventPayload(moved, event).startAt).toBe(
    new Date('2026-12-18T09:30').toISOString(),
  );
  // Exactly 31 days still passes; the refused case above is one minute longer.
  expect(buildOfficeEventPayload({ ...form, endAt: '2027-01-18T09:00' }).title).toBe('例会');
});

test('only a refusal with a code tells why', () => {
  const failure = (status: number, data: unknown) => ({ response: { data, status } });
  expect(describeCalendarFailure(failure(409, { code: 'CONFLICT' }))).toMatch(
    /^时间与已有日程冲突/,
  );
  // The status alone is not enough: a 409 without a code in its body gets the general text, not
  // the one about a conflict.
  expect(describeCalendarFailure(failure(409, ''))).toBe('操作未完成，可保留内容重试。');
  expect(describeCalendarFailure(failure(404, { code: 'GONE' }))).toMatch(/^日程不存在/);
  expect(
    describeCalendarFailure(failure(403, { code: 'FORBIDDEN', message: '您没有维护日程的权限。' })),
  ).toBe('操作未完成，可保留内容重试。原因：您没有维护日程的权限。');
});
