/*
 * Pins down the rules of the phone's trade views without rendering anything: titles and labels,
 * row texts, menu actions, filters from links, form values and their faults, and the comparison of
 * a stored record with what was sent. Records are built by a small helper that holds just the data
 * a case needs. Where a rule depends on the clock, the date is passed in, so results do not change
 * with the day.
 */
import { expect, test } from 'vitest';

import type { BusinessRecord, BusinessRecordAction } from '@/api/sales/trade-records';

import { tradeRecordCard } from './trade-cards';
import { emptyTradeFilters, linkedTradeFilters, tradeListQuery } from './trade-filters';
import { tradeModel, tradeModelFields, findTradeFault } from './trade-model';
import { tradeDetailActions } from './trade-menu';
import { contractLineRows, pendingPaymentsNote } from './trade-rows';
import {
  productAvailabilityEntry,
  tradeCurrencyCode,
  tradeRecordTitle,
  tradeStatusEntry,
} from './trade-texts';
import { holds } from '../trade-creation';
import { emptyVisitEnd, findVisitEndFault } from './visit-end';
import { ownVisitNumber } from './visit-plan';

/**
 * Cast through unknown because the cases leave out required properties; a function that reads more
 * than the case supplies will find undefined.
 */
const record = (data: Record<string, unknown>, rest: Partial<BusinessRecord> = {}) =>
  ({ actions: [], data, id: '1', ...rest }) as unknown as BusinessRecord;

// The second case shows that a payment is named by its number alone: its name is there but unused,
// so the general fallback appears.
test.each([
  ['contracts', { name: '年度框架', number: 'HT-001' }, 'HT-001 · 年度框架'],
  ['payments', { name: '无关' }, '名称暂不可用'],
  ['visits', {}, '回访记录'],
] as const)('a record of %s is called by what it has', (kind, data, title) => {
  expect(tradeRecordTitle(kind, record(data))).toBe(title);
});

test('codes that nobody knows are said to be so', () => {
  // The code toString exists on every plain object's prototype, so it would pass a careless
  // lookup; only labels the table owns may count.
  expect(tradeStatusEntry('contracts', 'toString')).toMatchObject({
    description: '状态需要刷新后核对。',
    known: false,
    label: '状态待核实',
  });
  expect(productAvailabilityEntry(record({})).label).toBe('暂不可用');
  // The first is trimmed and raised to capitals, the second has four letters, the third is null.
  // The last two give the empty text, not a guess.
  const codes = ['cny ', 'CNYX', null].map((currency) => tradeCurrencyCode(record({ currency })));
  expect(codes).toEqual(['CNY', '', '']);
});

// Zeros that carry no value go at both ends, so "07.50" reads 7.5, while "100" keeps its zeros. A
// rate of zero or none means full price, and a text that is no number is shown as it came.
test.each([
  ['07.50', '让利 7.5%'],
  ['100', '让利 100%'],
  ['0.00', '原价'],
  [null, '原价'],
  ['abc', '让利 abc%'],
])('a discount of %j reads %s', (discountRate, text) => {
  const [row] = contractLineRows(record({ lines: [{ discountRate, quantity: '2' }] }));
  // The dash stands for the unit price, which the line does not have.
  expect(row?.calc).toBe(`2 × — · ${text}`);
});

// The sum is named only for a single payment whose amount is known; for three, the 5 passed in
// must not appear.
test.each([
  [1, '1234.5', 'CNY', '审批中 1 笔 1,234.50 CNY 未计入。'],
  [1, null, 'CNY', '审批中 1 笔未计入。'],
  [3, '5', 'CNY', '审批中 3 笔未计入。'],
  [0, '5', 'CNY', ''],
])('%j payments of %j %s in approval', (count, amount, currency, note) => {
  expect(pendingPaymentsNote(count, amount, currency)).toBe(note);
});

// The same actions are given both times, so the difference comes from the right to maintain alone.
test('only who may write is offered more than to look', () => {
  const actions: BusinessRecordAction[] = ['EDIT', 'SUBMIT', 'VOID'];
  const keys = (maintain: boolean) =>
    tradeDetailActions('contracts', { actions }, maintain).map(({ key }) => key);
  expect(keys(false)).toEqual(['plans', 'history']);
  expect(keys(true)).toEqual(['edit', 'submit', 'plans', 'history', 'void']);
});

test('a link narrows the list of its own kind', () => {
  const customerId = 'abcdef01';
  const asked = { customerId, tab: 'payments' };
  expect(linkedTradeFilters('payments', asked)).toMatchObject({ customerId });
  expect(linkedTradeFilters('contracts', asked)).toBeUndefined();
  expect(linkedTradeFilters('products', { customerId, tab: 'products' })).toBeUndefined();
  // There is no phone list for invoices, so that tab falls back to contracts.
  expect(linkedTradeFilters('contracts', { customerId, tab: 'invoices' })).toMatchObject({
    customerId,
  });
  const filters = { ...emptyTradeFilters(), customerId, customerName: '云杉' };
  // The leading space must go before the cut, or only 159 characters would be left. The name is
  // not part of the request.
  expect(tradeListQuery(filters, ` ${'长'.repeat(200)}`)).toEqual({
    customerId,
    keyword: '长'.repeat(160),
  });
});

// 2026-12-18 is a Friday: overdue ends on the day before, and the week has three days left, up to
// Sunday the 20th. Unknown values for due and scope are dropped without losing the status.
test.each([
  [
    { due: 'OVERDUE', owner: 'SELF' },
    { dataScope: 'SELF', to: '2026-12-17' },
  ],
  [
    { due: 'WEEK', scope: 'DEPARTMENT' },
    { dataScope: 'DEPT', from: '2026-12-18', to: '2026-12-20' },
  ],
  [{ due: 'toString', scope: 'TENANT' }, {}],
])('a figure of %j asks for visits of %j', (linked, asked) => {
  const filters = linkedTradeFilters('visits', { ...linked, status: 'PLANNED', tab: 'visits' });
  const query = tradeListQuery({ ...emptyTradeFilters(), ...filters }, '', '2026-12-18');
  expect(query).toEqual({ ...asked, status: 'PLANNED' });
});

test('a form writes what its record can take', () => {
  // Starts from the defaults of a new product, which is why emptied optional fields are expected
  // as null and not as an empty text.
  const model = { ...tradeModel('products'), code: ' CP-1 ', currency: 'usd', name: '探头' };
  expect(tradeModelFields('products', model)).toMatchObject({
    code: 'CP-1',
    currency: 'USD',
    quantityPrecision: null,
    specification: null,
  });
  const stored = record({ name: '探头', standardPrice: '5.00' });
  // With a stored record the code is left out of what is written, though the model holds one.
  expect(tradeModelFields('products', model, stored)).not.toHaveProperty('code');
  // The start date comes from the defaults of the form; 2020 is meant to lie before it.
  const early = { ...model, validTo: '2020-01-01' };
  expect(findTradeFault('products', early, 'validTo')).toBe('结束日期不能早于生效日期。');
  expect(findTradeFault('products', { ...model, currency: 'RMB币' }, 'currency')).not.toBe('');
});

// Equal values may be written differently: 5 and 5.00, 2 and 2.0000, or 01:30 UTC and 09:30 at
// +08:00. Extra keys such as id and status do not matter, and a remark sent as null matches one
// that is absent. A different amount or a lost line does count.
test('a record holds what was sent when the values are the same', () => {
  const line = { productId: 'p', quantity: '2' };
  const sent = { amount: '5', lines: [line], plannedAt: '2026-12-18T01:30:00Z', remark: null };
  const stored = {
    amount: '5.00',
    lines: [{ ...line, id: '1', quantity: '2.0000' }],
    plannedAt: '2026-12-18T09:30:00+08:00',
    status: 'DRAFT',
  };
  expect(holds(stored, sent)).toBe(true);
  expect(holds({ ...stored, amount: '6' }, sent)).toBe(false);
  expect(holds({ ...stored, lines: [] }, sent)).toBe(false);
});

// Each case changes one value of a valid ending. The limits are close: completion one minute after
// now fails, and a follow-up at the very time of completion fails too, since it has to be later. A
// reason of 1000 characters still passes.
test.each([
  ['complete', { completedAt: '2026-12-18T09:31' }, '完成时间需有效且不能晚于当前时间。'],
  ['complete', { result: ' ' }, '请填写回访结果（1 至 4000 字）。'],
  ['complete', { nextFollowUpAt: '2026-12-18T09:00' }, '下次跟进时间需晚于完成时间。'],
  ['complete', {}, ''],
  ['cancel', { reason: ' ' }, '请填写取消原因。'],
  ['cancel', { reason: '改'.repeat(1000) }, ''],
] as const)('to %s a visit with %j', (action, typed, fault) => {
  const now = Date.parse('2026-12-18T09:30:00+08:00');
  const end = { ...emptyVisitEnd(), completedAt: '2026-12-18T09:00', result: '满意', ...typed };
  expect(findVisitEndFault(action, end, now)).toBe(fault);
});

test('a number of one’s own has the day of UTC', () => {
  // 07:30 at +08:00 is 23:30 UTC on the day before, hence 17 and not 18 in the number.
  const morning = new Date('2026-12-18T07:30:00+08:00');
  expect(ownVisitNumber(morning)).toMatch(/^VST-20261217-[1-9]\d{3}$/);
});

test('the card of an issued invoice has room for its own number and for where it is', () => {
  const data = {
    currency: 'CNY',
    issuedDate: '2026-12-18',
    issuedInvoiceNumber: '2631',
    issueStatus: 'ISSUED',
    logisticsNumber: 'SF12',
  };
  const card = (changes = {}) =>
    tradeRecordCard('invoices', { actions: [], data: { ...data, ...changes }, id: '1' } as never)
      .fields.slice(0, 4)
      .map(({ value }) => value);
  // The first two lines are customer and amount; what follows shows whether number and date share
  // a line.
  expect(card().slice(2)).toEqual(['2631 · 2026-12-18', 'SF12']);
  expect(card({ logisticsNumber: null }).slice(2)).toEqual(['2631', '2026-12-18']);
});
