/*
 * Checks the texts people see for times, currencies and amounts, including what stands in for
 * missing or unreadable input.
 */
import { expect, it } from 'vitest';

import { amountLabel, currencyName, formatMoney } from './money';
import { formatSalesDateTime, formatShanghaiDate, formatShanghaiDateTime } from './shanghai-time';

// The 17-digit amount exceeds what a number holds exactly, so it must be formatted from its text.
// Yen are rounded to whole units: 1234.5 becomes 1,235.
it.each([
  [formatShanghaiDateTime('2024-03-01'), '2024-03-01'],
  [formatShanghaiDateTime('2024-03-01T16:30:00Z'), '2024-03-02 00:30'],
  [formatShanghaiDateTime('bald'), '—'],
  [formatShanghaiDate('2024-03-01T16:30:00Z'), '2024-03-02'],
  [formatShanghaiDate(null), '—'],
  [formatSalesDateTime('2024-03-01T16:30:00Z'), '2024年3月2日 00:30'],
  [formatSalesDateTime('bald'), 'bald'],
  [currencyName(' usd '), '美元'],
  [currencyName('CHF'), '外币 CHF'],
  [amountLabel(''), '预计金额（元）'],
  [formatMoney('12345678901234567.895'), '¥12,345,678,901,234,567.90'],
  [formatMoney('-0.5', 'USD'), '-US$0.50'],
  [formatMoney(1234.5, 'JPY'), 'JP¥1,235'],
  [formatMoney('9'), '¥9.00'],
  [formatMoney(null), '—'],
  [formatMoney('约 3.1415'), '约 3.1415'],
])('format %#: %s', (text, expected) => {
  expect(text).toBe(expected);
});
