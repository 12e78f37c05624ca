/*
 * Checks the exported trade tables against the records that the trade service starts with. One
 * test adds up the contract lines and compares them with the contract's amount; the other looks
 * for a currency in each row that bears an amount.
 */
import { expect, test } from 'vitest';

import { moneyText, sumOf } from '../../core/money';
import { openServices } from '../../testing';
import { registerTrade } from '../trade';
import { tradeBook } from '../trade/trade-book';
import { lineTable } from './contract-tables';
import { tradeTable } from './trade-table';

test('the lines that are exported come to the amount of their contract', () => {
  const contracts = openServices([registerTrade]).gateway.part(tradeBook).of('contracts');
  const [titles = [], ...rows] = lineTable(contracts);
  for (const { amountText, fields } of contracts) {
    const own = rows.filter(([number]) => number === fields.number);
    // The column is found by its title, so the test does not depend on the order of columns.
    const amounts = own.map((row) => row[titles.indexOf('小计')]);
    expect(moneyText(sumOf(amounts)), fields.number).toBe(amountText);
  }
});

test('every amount that is exported has its currency beside it', () => {
  const trade = openServices([registerTrade]).gateway.part(tradeBook);
  // String hands back the id itself, so no names need to be looked up.
  const names = { contract: String, customer: String, person: String };
  for (const kind of ['contracts', 'invoices', 'payments', 'products'] as const) {
    const [titles = [], ...rows] = tradeTable(kind, trade.of(kind), names);
    const currencies = new Set(rows.map((row) => row[titles.indexOf('币种')]));
    expect(currencies, kind).toContain('CNY');
    // Without a column of that title indexOf gives -1 and each cell reads as undefined, which this
    // line catches.
    expect(currencies, kind).not.toContain(undefined);
  }
});
