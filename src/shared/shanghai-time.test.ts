/*
 * Pins down the Shanghai clock and calendar helpers with fixed inputs. Where a helper depends on
 * the present moment or on today's date, the test hands it in, so results do not change with the
 * day of the run. Many cases sit right beside a midnight, a month's end or a leap day, where a
 * wrong offset or a carried-over date would show.
 */
import { describe, expect, test } from 'vitest';

import {
  addDays,
  daysBetween,
  describeDateRange,
  formatAsOfTime,
  formatShanghaiTime,
  isDateText,
  parseShanghaiDateTime,
  resolveDateRange,
  selectDateRangePreset,
  shanghaiDayBounds,
  shanghaiDayOf,
  shanghaiDayStartIso,
  shanghaiLocalToIso,
  shanghaiNowLocal,
  shanghaiToday,
  startOfWeek,
  validateDateRange,
} from './shanghai-time';

test('the day changes at midnight in Shanghai', () => {
  // Shanghai is eight hours ahead, so 16:30 UTC is already 00:30 on the next day.
  const late = new Date('2024-05-01T16:30:00Z');
  expect(shanghaiToday(late)).toBe('2024-05-02');
  expect(shanghaiNowLocal(late)).toBe('2024-05-02T00:30');
  // One second before Shanghai's midnight still belongs to 1 May; `to` is the first instant of 2
  // May.
  expect(shanghaiDayBounds(new Date('2024-05-01T15:59:59Z'))).toEqual({
    from: '2024-04-30T16:00:00.000Z',
    to: '2024-05-01T16:00:00.000Z',
  });
  expect(formatShanghaiTime('2024-05-01T16:05:00Z')).toBe('00:05');
  // China kept daylight time in the summer of 1990, so the clock was nine hours ahead. A fixed
  // offset of eight hours would give 00:30 here.
  expect(formatShanghaiTime('1990-07-02T16:30:00Z')).toBe('01:30');
  expect(formatShanghaiTime('soon')).toBe('');
  expect(formatShanghaiTime(undefined)).toBe('');
});

test.each([
  ['2024-02-28', 1, '2024-02-29'],
  ['2023-02-28', 1, '2023-03-01'],
  ['2024-12-31', 1, '2025-01-01'],
  ['2024-03-01', -1, '2024-02-29'],
  ['2024-13-01', 1, '2024-13-01'],
])('%s and %i days is %s', (date, days, expected) => {
  // The last row shows that a month 13 comes back unchanged instead of throwing or rolling over.
  expect(addDays(date, days)).toBe(expected);
});

test('days are counted and weeks begin on Monday', () => {
  // The count is signed, and 29 February lies between the two days: hence minus two, not minus
  // one.
  expect(daysBetween('2024-03-01', '2024-02-28')).toBe(-2);
  expect(daysBetween('2024-02-30', '2024-03-01')).toBeNull();
  // 5 May 2024 is a Sunday and closes the week that began six days earlier; a Monday is its own
  // start.
  expect(startOfWeek('2024-05-05')).toBe('2024-04-29');
  expect(startOfWeek('2024-04-29')).toBe('2024-04-29');
  // 1900 was no leap year, being divisible by 100 but not by 400.
  expect(isDateText('1900-02-29')).toBe(false);
  // JavaScript's numeric date constructors read years 0 to 99 as 1900 to 1999, so a check built on
  // them would refuse this day.
  expect(isDateText('0099-12-31')).toBe(true);
  expect(isDateText(20240501)).toBe(false);
});

describe('a date range', () => {
  const reversed = { preset: 'custom', start: '2024-05-10', end: '2024-05-01' } as const;

  test('starts with this month when first made custom and then keeps its days', () => {
    expect(selectDateRangePreset({ preset: 'all' }, 'custom', '2024-05-17')).toEqual({
      preset: 'custom',
      start: '2024-05-01',
      end: '2024-05-17',
    });
    // Choosing custom again keeps even a reversed range; refusing it is left to
    // `validateDateRange`.
    expect(selectDateRangePreset(reversed, 'custom', '2024-05-17')).toEqual(reversed);
    expect(selectDateRangePreset(reversed, 'today', '2024-05-17')).toEqual({ preset: 'today' });
  });

  test('includes its first and last day', () => {
    // Today counts as one of the seven: four days from 26 to 29 February and three in March.
    expect(resolveDateRange({ preset: 'last7' }, '2024-03-03')).toEqual({
      start: '2024-02-26',
      end: '2024-03-03',
    });
    expect(resolveDateRange({ preset: 'month' }, '2024-03-03')?.start).toBe('2024-03-01');
    expect(resolveDateRange({ preset: 'all' }, '2024-03-03')).toBeNull();
    // A half-filled custom range resolves to null just as `all` does, so null alone does not tell
    // the two apart.
    expect(resolveDateRange({ preset: 'custom', start: '2024-05-01' }, '2024-05-03')).toBeNull();
  });

  test('is refused when incomplete or reversed', () => {
    const text = '结束日期不能早于开始日期';
    expect(validateDateRange({ preset: 'custom', start: '2024-05-01' })).toBe(text);
    expect(validateDateRange(reversed)).toBe(text);
    // A range of a single day is allowed.
    expect(validateDateRange({ ...reversed, end: '2024-05-10' })).toBeNull();
    expect(validateDateRange({ preset: 'month' })).toBeNull();
  });

  test('is told in one line', () => {
    const may = { preset: 'custom', start: '2024-05-01', end: '2024-05-31' } as const;
    expect(describeDateRange(may, '建立')).toBe('建立：2024-05-01 至 2024-05-31');
    expect(describeDateRange(may)).toBe('2024-05-01 至 2024-05-31');
    expect(describeDateRange({ preset: 'last7' }, '建立')).toBe('建立：近 7 天');
    expect(describeDateRange({ preset: 'all' }, '建立')).toBeNull();
  });
});

test.each([
  [' 2024-05-01T08:00 ', '2024-05-01T00:00:00.000Z'],
  ['2024-05-01T08:00:30', '2024-05-01T00:00:30.000Z'],
  ['2024-02-30T10:00', null],
  ['2024-05-01T24:00', null],
  ['2024-05-01T10:60', null],
  ['2024-05-01 08:00', null],
  ['2024-05-01T8:00', null],
  [undefined, null],
])('the wall-clock time %j is %s', (text, expected) => {
  expect(shanghaiLocalToIso(text)).toBe(expected);
  // Both functions must refuse the same texts: not-a-number in one goes with null in the other.
  expect(Number.isNaN(parseShanghaiDateTime(text))).toBe(expected === null);
});

test('a day starts at its midnight, if there is such a day', () => {
  expect(shanghaiDayStartIso('2024-05-01')).toBe('2024-04-30T16:00:00.000Z');
  expect(shanghaiDayStartIso('2024-5-1')).toBeNull();
  // This text has the right shape, so only the comparison with the carried-over date refuses it.
  expect(shanghaiDayStartIso('2024-02-30')).toBeNull();
});

test('figures of another day carry their day', () => {
  // In Shanghai this is 00:10 on 3 March, so an instant fifteen minutes earlier already needs its
  // day.
  const now = new Date('2026-03-02T16:10:00Z');
  expect(formatAsOfTime('2026-03-02T16:05:00Z', now)).toBe('00:05');
  expect(formatAsOfTime(new Date('2026-03-02T15:55:00Z'), now)).toBe('03-02 23:55');
  expect([null, '', 'soon'].map((instant) => formatAsOfTime(instant, now))).toEqual(['', '', '']);
  expect(shanghaiDayOf('2026-03-02T16:05:00Z')).toBe('2026-03-03');
  expect([undefined, 'soon'].map(shanghaiDayOf)).toEqual(['', '']);
});
