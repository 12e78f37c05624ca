/*
 * Checks the customer rules as plain function calls. The menu test lays single flags over a base
 * with every flag off and compares the offered keys in order. The validation test compares exact
 * messages, where the empty text means a pass, and the last test hands access facts and an owner
 * id to `deriveCustomerRights`.
 */
import { expect, it } from 'vitest';

import { deriveCustomerRights } from './customer-access';
import type { CustomerActionFlags } from './customer-records';
import {
  customerRecordActions,
  validateActionReason,
  validateCustomerName,
} from './customer-rules';

const none: CustomerActionFlags = {
  assign: false,
  claim: false,
  edit: false,
  manage: false,
  merge: false,
  recycle: false,
  release: false,
  transfer: false,
  view: false,
};
const reading = ['SOURCE', 'COLLABORATION', 'CONTACTS', 'FOLLOWUP', 'OPPORTUNITIES'];

it('offers what the flags allow, in the order of the menu', () => {
  const offered = (flags: Partial<CustomerActionFlags>) =>
    customerRecordActions({ actions: { ...none, ...flags } }).map(({ key }) => key);
  expect(offered({ view: true })).toEqual(reading);
  // `manage` alone brings SHARE, REVOKE and HISTORY. The order comes from the table in the rules,
  // not from the order of the flags passed here.
  expect(offered({ claim: true, manage: true, view: true })).toEqual([
    'SHARE',
    'REVOKE',
    'HISTORY',
    'CLAIM',
    ...reading,
  ]);
});

it('checks names and reasons after trimming', () => {
  // One character is left after trimming, which TRANSFER refuses. ASSIGN accepts the same
  // character because it requires no reason.
  expect(validateActionReason('TRANSFER', ' 换 ')).toBe('原因至少填写 2 个字。');
  expect(validateActionReason('TRANSFER', '')).toBe('');
  expect(validateActionReason('ASSIGN', '换')).toBe('');
  expect(validateCustomerName('  ')).toBe('客户名称必填。');
  // The surrounding spaces do not count, so this is exactly 160 characters and passes.
  expect(validateCustomerName(` ${'名'.repeat(160)} `)).toBe('');
  expect(validateCustomerName('名'.repeat(161))).toBe('客户名称不能超过160字。');
});

it('derives the rights of a customer from access and owner', () => {
  const access = { canEdit: false, canRead: true, customerId: 'c', userId: 'u' };
  const administrator = { ...access, administrator: true, owner: false };
  const owner = { ...access, administrator: false, owner: true };
  const rights = { edit: false, manage: true };
  expect(deriveCustomerRights(administrator, null)).toEqual({
    ...rights,
    assign: true,
    merge: true,
    recycle: false,
    release: false,
    transfer: false,
  });
  expect(deriveCustomerRights(owner, 'u')).toEqual({
    ...rights,
    assign: false,
    merge: false,
    recycle: false,
    release: true,
    transfer: true,
  });
});
