/*
 * Checks how cell values turn into display text: dashes for empty values, names in place of ids,
 * dates and instants, and decimals grouped as text. The tables feed one formatter many spellings,
 * so a changed rule shows up as the exact input that broke.
 */
import { expect, test } from 'vitest';

import {
  formatDateTimeCell,
  formatDecimal,
  formatUserName,
  sameDecimal,
  textOrDash,
} from './display-format';

test('an empty value is a dash', () => {
  expect(textOrDash('   ')).toBe('—');
  expect(textOrDash(null, '无')).toBe('无');
  expect(textOrDash(0)).toBe('0');
  expect(textOrDash(' 云杉 ')).toBe(' 云杉 ');
});

test('a person is shown by name, never by an id', () => {
  const names = {
    u1: ' 林若溪 ',
    u2: 'u2',
    u3: '123456789012',
    u4: '0f8fad5b-d9cb-469f-a165-70867728950e',
  };
  expect(formatUserName(' u1 ', names)).toBe('林若溪');
  expect(formatUserName('u1', new Map([['u1', '陈思远']]))).toBe('陈思远');
  expect(formatUserName('u1', (id) => `${id} 号`)).toBe('u1 号');
  // Each id fails differently: u2 is named by its own id, u3 by twelve digits, u4 by a UUID, u9
  // has no entry, and `toString` exists only as an inherited property, which the own-key look-up
  // must ignore.
  for (const id of ['u2', 'u3', 'u4', 'u9', 'toString']) {
    expect(formatUserName(id, names)).toBe('暂不可用');
  }
  expect(formatUserName('u9', names, { loading: true })).toBe('姓名加载中…');
  expect(formatUserName(' ', names)).toBe('—');
  expect(formatUserName('u1', names, { self: { userId: 'u1', name: '我' } })).toBe('我');
  expect(formatUserName('u1', names, { self: { userId: 'u1', name: ' ' } })).toBe('林若溪');
});

test('a date keeps its day, an instant shows local and Shanghai time', () => {
  expect(formatDateTimeCell(' 2024-02-29 ')).toEqual({
    iso: '2024-02-29',
    text: '2024-02-29',
    title: '2024-02-29',
  });
  // `text` follows the device's zone, so this expectation needs a test run at UTC+8; `iso` and
  // `title` do not depend on it.
  expect(formatDateTimeCell('2024-05-01T16:05:09Z')).toEqual({
    iso: '2024-05-01T16:05:09.000Z',
    text: '2024-05-02 00:05',
    title: '2024-05-02 00:05:09 上海时间（UTC+8）',
  });
  expect(formatDateTimeCell(Date.UTC(-1, 5, 1)).title).toBe(
    '-000001-06-01 08:00:00 上海时间（UTC+8）',
  );
  for (const bad of ['2023-02-29', '2024-13-01', '', 'soon', undefined, Number.NaN]) {
    expect(formatDateTimeCell(bad)).toEqual({ iso: '', text: '—', title: '' });
  }
});

// For `1.5e-3` the digits 15 have their point moved from 1 to -2, which puts two zeros in front:
// 0.0015. An exponent beyond 1000 is returned as typed instead of being unfolded.
test.each([
  ['1234.5', '1,234.50'],
  [1234.5, '1,234.50'],
  ['-0.00', '0.00'],
  ['1.5e-3', '0.0015'],
  ['1e3', '1,000.00'],
  [1e21, '1,000,000,000,000,000,000,000.00'],
  ['.5', '0.50'],
  ['5.', '5.00'],
  ['00012.30', '12.30'],
  ['1,234,567.891', '1,234,567.891'],
  ['+7', '7.00'],
  ['99999999999999999.99', '99,999,999,999,999,999.99'],
  ['abc', 'abc'],
  ['1.2.3', '1.2.3'],
  ['.', '.'],
  ['1e999999999', '1e999999999'],
  ['', '—'],
  [Number.NaN, '—'],
])('%j as a decimal is %s', (value, expected) => {
  expect(formatDecimal(value)).toBe(expected);
});

test('an amount carries its currency behind the sign', () => {
  expect(formatDecimal('-1234', { currency: '¥' })).toBe('-¥1,234.00');
  expect(formatDecimal('12', { minFractionDigits: 0 })).toBe('12');
});

// Trailing zeros are dropped only behind a decimal point, so 100 and 10 stay different.
test.each([
  ['2.5000', '2.5', true],
  [' 1,200 ', '1200.00', true],
  ['100', '10', false],
  ['0.01', '0.1', false],
])('%j and %j are the same number: %j', (one, other, same) => {
  expect(sameDecimal(one, other)).toBe(same);
});
