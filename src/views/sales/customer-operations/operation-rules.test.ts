/*
 * Checks which rights operationRights leaves to an administrator who does not own the customer.
 * Each case states only the facts that matter to it, and the rights that hold are compared as one
 * sorted line of names.
 */
import { expect, test } from 'vitest';

import type { CustomerAccess } from '@/api/sales/customer-access';
import type { PoolEntry } from '@/api/sales/customer-operations';

import { operationRights } from './operation-rules';

const access = {
  administrator: true,
  canEdit: true,
  canRead: true,
  customerId: 'c1',
  userId: 'u1',
};
const stay = { customerId: 'c1', status: 'AVAILABLE' } as PoolEntry;

// An AVAILABLE stay takes assign away, a CLAIMED one does not. An owner also rules out assign, but
// brings recycle, release and transfer.
test.each([
  ['owned', { ownerUserId: 'u2' }, 'edit manage merge recycle release transfer'],
  ['without an owner', {}, 'assign edit manage merge'],
  ['waiting in the pool', { pool: [stay] }, 'edit manage merge'],
  [
    'that waited there once',
    { pool: [{ ...stay, status: 'CLAIMED' }] },
    'assign edit manage merge',
  ],
  ['without the page’s write button', { maintains: false, ownerUserId: 'u2' }, ''],
])('an administrator on a customer %s', (_, facts, expected) => {
  const {
    maintains = true,
    ownerUserId,
    pool = [],
  } = facts as Partial<{
    maintains: boolean;
    ownerUserId: string;
    pool: PoolEntry[];
  }>;
  const rights = operationRights({
    access: { ...access, owner: false } as CustomerAccess,
    customer: { id: 'c1', name: '云杉', ownerUserId, status: 'ACTIVE' },
    maintains,
    pool,
  });
  // Keeps the names of the rights that are true; sorting them makes the key order of the result
  // irrelevant.
  const held = Object.entries(rights).flatMap(([right, holds]) => (holds ? [right] : []));
  expect(held.sort().join(' ')).toBe(expected);
});
