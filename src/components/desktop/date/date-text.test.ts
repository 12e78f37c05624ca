import { expect, test } from 'vitest';

import { dateFieldFormats, readDateText, readTypedDate } from './date-text';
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

test('an instant is read in the zone of the device', () => {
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
