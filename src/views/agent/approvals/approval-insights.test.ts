/*
 * Checks the links, the waiting time and the amount on the card with tables of cases. Each table
 * holds ordinary values beside those that are missing or unknown, so the fallbacks are tested
 * along with the rule.
 */
import { expect, it } from 'vitest';

import type { ApprovalInsightItem } from '@/api/agent/approval-insights';

import { approvalInsightLink, formatWaitingHours } from './approval-insight-texts';
import { approvalInsightCard } from './mobile/approval-cards';

const id = '22e2ca22-47db-47b2-8c14-4f76ebc21c84';

// The last two cases lead nowhere for different reasons: '202612' is refused as an id of a known
// type, while LEAVE is not a known type at all.
it.each([
  ['CONTRACT', id, { path: '/sales/commercial', query: { entityId: id, tab: 'contracts' } }],
  ['INVOICE', id, { path: '/sales/invoices', query: { entityId: id } }],
  ['OFFICE', id, { path: '/office/approvals', query: { instanceId: id } }],
  ['PAYMENT', id, { path: '/sales/commercial', query: { entityId: id, tab: 'payments' } }],
  ['INVOICE', '202612', null],
  ['LEAVE', id, null],
])('leads from %s %s to its record', (type, entityId, location) => {
  expect(approvalInsightLink(type, entityId)).toEqual(location);
});

it.each([
  [7199, '1 小时'],
  [-5, '0 小时'],
  [undefined, '0 小时'],
])('counts whole hours: %s', (seconds, text) => {
  expect(formatWaitingHours(seconds)).toBe(text);
});

// An empty currency counts as CNY, a missing amount becomes a dash, and a currency that is not
// known leaves the number without a sign.
it.each([
  [{ amount: 25_583, currency: '' }, '¥25,583.00'],
  [{ amount: null, currency: 'CNY' }, '—'],
  [{ amount: 1200.5, currency: '??' }, '1,200.50'],
])('shows an amount as far as it is known: %j', (money, text) => {
  const item = { reference: '南岭装备维保', type: 'CONTRACT', waitingSeconds: 0, ...money };
  const card = approvalInsightCard(item as ApprovalInsightItem);
  expect(card.title).toBe('合同 · 南岭装备维保');
  // The amount is found by its place, so a new field before it on the card would break this test.
  expect(card.fields[1]?.value).toBe(text);
});
