/*
 * Checks the pool rules without a page or a server. One helper builds customers in the states that
 * can follow a write with a lost answer, another builds a refused release with its list of codes.
 * Tables pair such states with the outcome of a claim or release, and the remaining tests cover
 * links, read failures, the limits of a reason and pool membership.
 */
import { describe, expect, it, test } from 'vitest';

import type { CustomerRecord } from '@/api/sales/customer-records';

import {
  isAvailableInPool,
  poolBlockerLinks,
  readCustomerRecordOrNull,
  validatePoolReason,
  verifyClaimOutcome,
  verifyReleaseOutcome,
} from './pool-rules';

/** A customer as it reads after a write whose answer got lost. */
function customer({ inPool = false, mine = false, owner = 'u2' }): CustomerRecord {
  return {
    access: { owner: mine },
    customer: { id: 'c1', ownerUserId: inPool ? null : owner },
    inPool,
  } as CustomerRecord;
}

const refusal = (...reasonItems: unknown[]) => ({
  response: { data: { reason: 'POOL_RELEASE_BLOCKED', reasonItems }, status: 409 },
});

describe('links to what blocks a release', () => {
  const labels = (...items: unknown[]) =>
    poolBlockerLinks(refusal(...items), 'c1').map(({ label }) => label);

  it('lead to the lists of the customer, each once', () => {
    // The repeated contract code gives one link. The payment plan stays beside it although both
    // lead to the same tab, because the labels differ.
    const links = poolBlockerLinks(
      refusal('IN_PROGRESS_CONTRACT', 'OUTSTANDING_PAYMENT_PLAN', 'IN_PROGRESS_CONTRACT'),
      'c1',
    );
    const target = { path: '/sales/commercial', query: { customerId: 'c1', tab: 'contracts' } };
    expect(links).toEqual([
      { ...target, code: 'IN_PROGRESS_CONTRACT', label: '查看合同' },
      { ...target, code: 'OUTSTANDING_PAYMENT_PLAN', label: '查看回款计划' },
    ]);
  });

  it('leave out invoices, unknown codes and whatever follows the tenth', () => {
    // toString exists on every plain object by inheritance, so it shows that only the table's own
    // codes count; 7 is not a string.
    expect(labels('IN_PROGRESS_INVOICE', 'toString', 7)).toEqual([]);
    // Ten invoices give no link but use up the limit, so the known code in eleventh place is not
    // looked at.
    const many = Array.from({ length: 10 }, () => 'IN_PROGRESS_INVOICE');
    expect(labels(...many, 'ACTIVE_OPPORTUNITY')).toEqual([]);
    expect(poolBlockerLinks(new Error('offline'), 'c1')).toEqual([]);
  });
});

// The columns are the state, whether the pool still lists the customer, the record, and the
// result. In the first row the pool alone decides, as there is no record.
test.each([
  ['still waiting', true, null, 'not-saved'],
  ['waiting again', false, customer({ inPool: true }), 'not-saved'],
  ['mine', false, customer({ mine: true }), 'saved'],
  ['of a colleague', false, customer({}), { kind: 'settled' }],
  ['unreadable', false, null, { kind: 'settled' }],
])('a claim whose customer is %s', (_, inPool, record, result) => {
  // For a settled outcome only the kind is compared, since its texts come from BUSINESS_REASONS.
  expect(verifyClaimOutcome(inPool, record)).toEqual(
    typeof result === 'string' ? result : expect.objectContaining(result),
  );
});

// A colleague's customer separates the modes: a release is settled because the user no longer owns
// it, while a recycle is not saved because somebody still does.
test.each([
  ['release', 'in the pool', customer({ inPool: true }), 'saved'],
  ['release', 'still mine', customer({ mine: true }), 'not-saved'],
  ['release', 'of a colleague', customer({}), '客户已不在您的名下，请回到列表核对。'],
  ['recycle', 'still owned', customer({}), 'not-saved'],
  ['recycle', 'unreadable', null, '请回到列表核对。'],
] as const)('a %s whose customer is %s', (mode, _, record, result) => {
  const found = verifyReleaseOutcome(mode, false, record);
  expect(typeof found === 'string' ? found : found.alert.detail).toBe(result);
});

test('a customer that may no longer be read is none; other failures go on', async () => {
  const fails = (status: number) => () => Promise.reject({ response: { data: {}, status } });
  await expect(readCustomerRecordOrNull(fails(403), 'c1')).resolves.toBeNull();
  await expect(readCustomerRecordOrNull(fails(503), 'c1')).rejects.toBeDefined();
  // The record read is c1 while c2 was asked for, which must raise an error and not pass as none.
  const other = async () => customer({});
  await expect(readCustomerRecordOrNull(other, 'c2')).rejects.toThrow('客户记录不符');
});

test('a reason has two to 500 characters', () => {
  // One character between blanks, the lower limit of two, and one more than the upper limit.
  expect(['  好 ', '好的', '好'.repeat(501)].map(validatePoolReason)).toEqual([
    '原因至少填写两个字。',
    '',
    '原因最多500字。',
  ]);
});

test('only a waiting entry counts as in the pool', () => {
  // The customer matches but the status does not, so the id alone is not enough.
  const entry = { customerId: 'c1', status: 'CLAIMED' } as never;
  expect(isAvailableInPool([entry], 'c1')).toBe(false);
  expect(isAvailableInPool(undefined, 'c1')).toBe(false);
});
