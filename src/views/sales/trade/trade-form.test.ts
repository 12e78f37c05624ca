/*
 * Checks how mergedLines joins two edits of contract lines that began from the same base.
 */
import { expect, test } from 'vitest';

import type { ContractLineForm } from '@/api/sales/trade-form-rules';

import { mergedLines } from './trade-form';

/**
 * Takes the product id as the name too, so a case spells out only the values that differ.
 */
const line = (productId: string, changes: Partial<ContractLineForm> = {}): ContractLineForm => ({
  discountRate: '0',
  productId,
  productName: productId,
  quantity: '1',
  unitPrice: '100.00',
  ...changes,
});
const base = [line('A'), line('B')];

// Each case gives the typed lines, the latest ones and the result. Where both changed a value the
// typed one wins: 2 stays against 10.
test.each([
  [
    'each changed another value',
    [line('A', { discountRate: '5' }), line('B')],
    [line('A', { quantity: '10' }), line('B')],
    [line('A', { discountRate: '5', quantity: '10' }), line('B')],
  ],
  [
    'both changed the same one',
    [line('A', { quantity: '2' }), line('B')],
    [line('A', { quantity: '10' }), line('B')],
    [line('A', { quantity: '2' }), line('B')],
  ],
  [
    'each added one and took one out',
    [line('A'), line('C')],
    [line('B'), line('D')],
    [line('D'), line('C')],
  ],
  [
    'one changed what the other took out',
    [line('A', { quantity: '2' }), line('B')],
    [line('B')],
    [line('B'), line('A', { quantity: '2' })],
  ],
])('of the lines of a contract, where %s', (_, typed, latest, merged) => {
  expect(mergedLines(base, typed, latest)).toEqual(merged);
});
