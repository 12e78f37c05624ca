import { expect, test } from 'vitest';

import { openServices } from '../../testing';
import { registerTrade } from '../trade';
import { tradeBook } from '../trade/trade-book';
import { tradeTable } from './trade-table';

test('every amount that is exported has its currency beside it', () => {
  const trade = openServices([registerTrade]).gateway.part(tradeBook);
  const names = { contract: String, customer: String, person: String };
  for (const kind of ['contracts', 'invoices', 'payments', 'products'] as const) {
    const [titles = [], ...rows] = tradeTable(kind, trade.of(kind), names);
    const currencies = new Set(rows.map((row) => row[titles.indexOf('币种')]));
    expect(currencies, kind).toContain('CNY');
    expect(currencies, kind).not.toContain(undefined);
  }
});
