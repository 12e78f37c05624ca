/*
 * Checks how typed text becomes a date: strictly while somebody types, more leniently once the
 * field is left. Both tables compare down to the minute, and `undefined` stands for text that is
 * refused.
 */
import { expect, test } from 'vitest';

import { dateFieldFormats, readDateText, readLeftDate, readTypedDate } from './date-text';
import type { DateFieldMode } from './date-text';

test.each<[string, DateFieldMode, string | undefined]>([
  ['2024-05', 'date', undefined],
  ['2024-05-01', 'date', '2024-05-01T00:00'],
  ['2024-02-30', 'date', undefined],
  ['2024-05-01T10:30', 'datetime', '2024-05-01T10:30'],
  [' 2024-05-01 10:30:15 ', 'datetime', '2024-05-01T10:30'],
  ['2024-05-01', 'datetime', undefined],
  ['2024-05-01 25:00', 'datetime', undefined],
  ['2024-05-01 10:61', 'datetime', undefined],
  ['2024-05', 'month', '2024-05-01T00:00'],
  ['2024-13', 'month', undefined],
])('"%s" typed as %s', (text, mode, expected) => {
  expect(readTypedDate(text, mode)?.format('YYYY-MM-DDTHH:mm')).toBe(expected);
});

test.each<[string, DateFieldMode, string | undefined]>([
  ['2027-4-15', 'date', '2027-04-15T00:00'],
  ['2027/04/15', 'date', '2027-04-15T00:00'],
  ['20270415', 'date', '2027-04-15T00:00'],
  ['２０２７年４月１５日', 'date', '2027-04-15T00:00'],
  ['2027-115', 'date', undefined],
  ['2027-2-30', 'date', undefined],
  ['2027-4', 'date', undefined],
  ['4-15', 'date', undefined],
  ['2027/4/15 9:30', 'datetime', '2027-04-15T09:30'],
  ['2027/4/15', 'datetime', undefined],
  ['2027年4月', 'month', '2027-04-01T00:00'],
])('"%s" left in a field as %s', (text, mode, expected) => {
  expect(readLeftDate(text, mode)?.format('YYYY-MM-DDTHH:mm')).toBe(expected);
});

test('an instant is read in the zone of the device', () => {
  // Holds on a device eight hours ahead of UTC: 16:30 on the 1st is 00:30 on the 2nd there.
  expect(readDateText('2024-05-01T16:30:00Z', 'datetime')?.format('DD HH:mm')).toBe('02 00:30');
  expect(readDateText('soon', 'date')).toBeNull();
});

test('seconds follow the format of the value', () => {
  expect(dateFieldFormats('datetime', 'YYYY-MM-DDTHH:mm:ss')).toMatchObject({
    placeholder: '年-月-日 时:分:秒',
    shown: 'YYYY-MM-DD HH:mm:ss',
  });
  expect(dateFieldFormats('datetime').value).toBe('YYYY-MM-DDTHH:mm');
});
