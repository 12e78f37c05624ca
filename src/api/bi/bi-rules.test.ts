/*
 * Covers the query checks and the figure formatting, mostly by tables of inputs and expected
 * results. Each refused query row changes one field of a valid base, so the refusal can be traced
 * to that field alone.
 */
import { describe, expect, it } from 'vitest';

import type { BiQuery } from './bi-analytics';
import { biPercent, formatBiMoney, formatBiNumber, formatBiValueWithUnit } from './bi-format';
import { biMonthQuery, isValidBiQuery } from './bi-query';

/**
 * Already at the limit: 2026 has 365 days, and the exclusive end takes in 1 January 2027 as well,
 * which makes 366. Moving the end on by one day therefore has to fail.
 */
const year: BiQuery = {
  currency: 'CNY',
  dimension: 'NONE',
  end: '2027-01-02',
  scope: 'SELF',
  start: '2026-01-01',
};

it.each<[Partial<BiQuery>, boolean]>([
  [{}, true],
  [{ end: '2027-01-03' }, false],
  [{ end: '2026-01-01' }, false],
  [{ start: '' }, false],
  [{ currency: 'cny' }, false],
  [{ currency: 'CN' }, false],
  [{ scope: 'DEPT' as never }, false],
])('a query with %o', (change, valid) => {
  expect(isValidBiQuery({ ...year, ...change })).toBe(valid);
});

it('a month runs to the first day of the next one', () => {
  const december = biMonthQuery('2026-12', 'TENANT', 'USD');
  expect(december).toMatchObject({ end: '2027-01-01', scope: 'TENANT', start: '2026-12-01' });
  // Month 13 has the right shape and fails the range check; `2026-1` fails on its shape, so the
  // two messages differ.
  expect(() => biMonthQuery('2026-13', 'SELF', 'CNY')).toThrow('月份无效');
  expect(() => biMonthQuery('2026-1', 'SELF', 'CNY')).toThrow('请选择有效月份');
});

describe('figures', () => {
  // Text input keeps digits that a double would lose: 9007199254740993 is 2^53 + 1. Halves round
  // away from zero, and a negative that rounds to nothing loses its sign.
  it.each<[null | number | string, string, string]>([
    ['1234567.891', '1,234,567.89', '1,234,567.89'],
    [100, '100.00', '100'],
    ['0.995', '1.00', '1'],
    ['0.0049', '0.00', '0'],
    ['-0.004', '0.00', '0'],
    ['-12.505', '-12.51', '-12.51'],
    ['12.50', '12.50', '12.5'],
    ['9007199254740993', '9,007,199,254,740,993.00', '9,007,199,254,740,993'],
    ['1e5', '100,000.00', '100,000'],
    [null, '无', '无'],
    [' ', '无', '无'],
  ])('%j reads %s as money and %s as a number', (value, money, number) => {
    expect(formatBiMoney(value)).toBe(money);
    expect(formatBiNumber(value)).toBe(number);
  });

  it('have their unit, but no amount has', () => {
    expect(formatBiValueWithUnit(3, { code: 'LEAD_NEW', unit: '个' })).toBe('3 个');
    expect(formatBiValueWithUnit(null, { code: 'DEAL_CYCLE', unit: '天' })).toBe('无');
    expect(formatBiValueWithUnit('3', { code: 'CONTRACT_AMOUNT', unit: '元' })).toBe('3.00');
  });

  it.each<[null | number, null | number, string]>([
    [3, 8, '37.50%'],
    [3, 0, '无'],
    [null, 8, '无'],
    [3, null, '无'],
  ])('%j of %j is %s', (part, whole, text) => {
    expect(biPercent(part, whole)).toBe(text);
  });
});
