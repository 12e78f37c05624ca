/*
 * Runs addresses through `hashAddressOf`: a string is the address moved behind `/#`, null means
 * that it stays.
 */
import { expect, it } from 'vitest';

import { hashAddressOf } from './hash-address';

it.each([
  ['/oauth/callback?code=c&state=s', '/#/oauth/callback?code=c&state=s'],
  ['/sales/leads?entityId=1&layout=desktop', '/#/sales/leads?entityId=1&layout=desktop'],
  ['/inbound/submit#Ab-_9', '/#/inbound/submit#Ab-_9'],
  ['/marketing/submit#token', '/#/marketing/submit#token'],
  ['/', null],
  ['/#/sales/leads', null],
  ['/?layout=mobile', null],
  ['/sales/leads#/sales/customers', null],
  ['/index.html', null],
  ['/auth/login', null],
  ['/foundation/tenants', null],
])('%s → %s', (address, expected) => {
  // The host only lets `URL` parse the relative addresses; the function reads no more than hash,
  // pathname and search.
  expect(hashAddressOf(new URL(address, 'https://crm.invalid'))).toBe(expected);
});
