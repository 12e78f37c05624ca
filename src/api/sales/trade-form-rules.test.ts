/*
 * Pins the exact message that each check returns, with the empty text meaning no fault. One table
 * feeds money texts, one whole record forms, one contract lines. The last two spread changes over
 * valid-looking bases, so a row shows which rule answers first when several could.
 */
import { expect, it } from 'vitest';

import { checkMoneyText, validateTradeForm } from './trade-form-rules';
import type { ContractLineForm } from './trade-form-rules';
import type { BusinessRecordKind } from './trade-records';

/**
 * Wrong format and zero have separate messages; this one covers format, range and sign alike.
 */
const amountFault = '金额须为非负数，最多17位整数、2位小数。';

// Seventeen nines are the longest integer part allowed, and blanks around a number are trimmed
// before the match.
it.each([
  ['0.00', true, ''],
  ['0.00', false, '金额须大于0。'],
  [' 0.01 ', false, ''],
  ['9'.repeat(17), false, ''],
  ['9'.repeat(18), false, amountFault],
  ['-1', false, amountFault],
  ['01', false, amountFault],
  ['1.234', true, amountFault],
])('money %s with zero allowed: %s', (text, zeroAllowed, fault) => {
  expect(checkMoneyText(text, zeroAllowed)).toBe(fault);
});

/**
 * The lower-case currency is deliberate input: the pattern takes either case, and the offer check
 * turns it into CNY before comparing.
 */
const contract = {
  currency: 'cny',
  customerId: 'c1',
  name: '年度供货合同',
  number: 'HT-1',
  orderDate: '2026-12-18',
};
const product = {
  code: 'P-1',
  currency: 'CNY',
  name: '测头',
  standardPrice: '0.00',
  unitName: '件',
  validFrom: '2026-12-18',
};
/**
 * This base already fails on its zero amount. The row with a blank contract still gets the message
 * about the contract, since required fields are checked before amounts.
 */
const payment = {
  amount: '0.00',
  contractId: 'c1',
  number: 'HK-1',
  paymentDate: '2026-12-18',
  paymentMethod: '电汇',
};
/**
 * Without a currency or validity dates of its own, this line can't trip the offer check; rows add
 * them where needed.
 */
const line = {
  discountRate: '0',
  productId: 'p1',
  productName: '测头',
  quantity: '1',
  quantityPrecision: 0,
  unitPrice: '10.00',
};

// Length is measured untrimmed: 'CNY ' has 4 characters against a maximum of 3 and is called too
// long, while 'CN' gets as far as the three-letter pattern.
it.each<[string, BusinessRecordKind, Record<string, string>, string]>([
  ['a free product', 'products', product, ''],
  [
    'a product that ends before it starts',
    'products',
    { ...product, validTo: '2026-12-17' },
    '结束日期不能早于生效日期。',
  ],
  ['a payment of nothing', 'payments', payment, '金额须大于0。'],
  [
    'a payment without contract',
    'payments',
    { ...payment, contractId: ' ' },
    '请填写已通过的合同。',
  ],
  ['a name of 160 characters', 'contracts', { ...contract, name: '名'.repeat(160) }, ''],
  ['a longer name', 'contracts', { ...contract, name: '名'.repeat(161) }, '合同名称过长。'],
  ['two letters', 'contracts', { ...contract, currency: 'CN' }, '币种应为三字母代码。'],
  ['a blank after the currency', 'contracts', { ...contract, currency: 'CNY ' }, '币种过长。'],
  [
    'a contract that ends before it starts',
    'contracts',
    { ...contract, endDate: '2026-01-01', startDate: '2026-01-02' },
    '结束日期不能早于开始日期。',
  ],
])('judges %s', (_, kind, form, fault) => {
  // The same line goes to every kind, but only contracts look at it.
  expect(validateTradeForm(kind, form, [line])).toBe(fault);
});

const quantityFault = (decimals: number) => `数量须大于0，最多${decimals}位小数。`;
/**
 * Ids differ by index, so 101 lines fail on their count and 100 aren't stopped as duplicates.
 */
const many = (count: number) =>
  Array.from({ length: count }, (_, index) => ({ ...line, productId: `p${index}` }));

// Count comes first, then duplicates, then line values, then the offer: the repeated product with
// quantity 0 is reported as a duplicate. Trailing zeros don't count as decimals, so '2.50' has one
// and fails at precision 0, while '3.000' has none. A missing product shows up as a quantity
// fault.
it.each<[string, ContractLineForm[], string]>([
  ['none', [], '合同应包含1至100项产品明细。'],
  ['100', many(100), ''],
  ['101', many(101), '合同应包含1至100项产品明细。'],
  ['a product twice', [line, { ...line, quantity: '0' }], '同一产品不能重复添加。'],
  ['half a piece', [{ ...line, quantity: '2.50' }], quantityFault(0)],
  ['half a metre', [{ ...line, quantity: '2.50', quantityPrecision: 2 }], ''],
  ['zeros after the point', [{ ...line, quantity: '3.000' }], ''],
  ['no quantity', [{ ...line, quantity: '0.0000' }], quantityFault(0)],
  ['16 digits', [{ ...line, quantity: '1'.repeat(16) }], quantityFault(0)],
  ['no product', [{ ...line, productId: '' }], quantityFault(0)],
  ['a price of tenths of a cent', [{ ...line, unitPrice: '1.001' }], '明细单价不符合金额精度。'],
  ['a discount of 99.99', [{ ...line, discountRate: '99.99' }], ''],
  [
    'a discount above 100',
    [{ ...line, discountRate: '100.01' }],
    '让利率应为0至100，最多2位小数。',
  ],
  ['no discount text', [{ ...line, discountRate: '' }], '让利率应为0至100，最多2位小数。'],
  ['a price list that ends on the day', [{ ...line, currency: 'CNY', validTo: '2026-12-18' }], ''],
  [
    'a price list that has ended',
    [{ ...line, currency: 'CNY', validTo: '2026-12-17' }],
    '产品明细“测头”在签订日期不可选用，请移除或更改签订日期。',
  ],
  [
    'prices in another currency',
    [line, ...['p2', 'p3'].map((productId) => ({ ...line, currency: 'USD', productId }))],
    '产品明细“测头”、“测头”不按 CNY 定价，请移除后再更改币种。',
  ],
])('judges contract lines: %s', (_, lines, fault) => {
  expect(validateTradeForm('contracts', contract, lines)).toBe(fault);
});
