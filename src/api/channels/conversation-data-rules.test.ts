/*
 * Covers two rules for working on conversation messages: which modes a request offers given its
 * kind and last execution, and when a preview matches the question asked. The preview fixture fits
 * the shared scope, and the refusals are made by overriding parts of it.
 */
import { expect, test } from 'vitest';

import type { DataExecutionPreview, DataExecutionScope } from './conversation-data';
import { dataExecutionModes, isDataPreviewInScope } from './conversation-data-rules';

const scope: DataExecutionScope = {
  expiredOnly: true,
  from: '2026-12-18T01:00:00.000Z',
  mode: 'DELETE',
  targetRequestId: 'request',
  to: '2026-12-18T02:00:00.000Z',
};
const policy = { messageRetentionDays: 30, recoveryDays: 365, tenantId: 'tenant', version: 0 };
/**
 * Sits on the limits on purpose: 500 messages, 2,097,152 bytes, 30 retention days and 365 recovery
 * days all still pass. Its `from` is 09:00 at +08:00, the same moment as 01:00Z in the scope, so
 * comparing the strings would fail here.
 */
const preview: DataExecutionPreview = {
  bytes: 2_097_152,
  conversationId: 'conversation',
  count: 500,
  fingerprint: 'a0'.repeat(32),
  policy,
  revision: 3,
  scope: { ...scope, from: '2026-12-18T09:00:00+08:00' },
  tenantId: 'tenant',
};

test('a request offers what its last execution leaves to do', () => {
  expect(dataExecutionModes({ kind: 'DELETE' })).toEqual(['DELETE']);
  expect(dataExecutionModes({ kind: 'RETENTION_REVIEW' })).toEqual(['REVIEW']);
  const exported = { executionStatus: 'EXPORT_REBUILT', kind: 'EXPORT' } as const;
  expect(dataExecutionModes(exported)).toEqual(['DOWNLOAD']);
  // The status decides before the kind does, so a deletion already executed no longer offers
  // `DELETE`.
  const deleted = { executionStatus: 'BODIES_DELETED', kind: 'DELETE' } as const;
  expect(dataExecutionModes(deleted)).toEqual(['RESTORE', 'PURGE']);
  expect(dataExecutionModes({ ...deleted, executionStatus: 'RESTORED' })).toEqual([]);
});

test('a preview counts only for what was asked, within what one execution takes', () => {
  const fits = (change: Partial<DataExecutionPreview> = {}, revision = 3) =>
    isDataPreviewInScope({ ...preview, ...change }, 'tenant', 'conversation', revision, scope);
  expect(fits()).toBe(true);
  expect(fits({}, 4)).toBe(false);
  // Each entry breaks one condition. `never` parses to NaN, which equals nothing, so an unreadable
  // date is refused.
  const others: Partial<DataExecutionPreview>[] = [
    { count: 501 },
    { bytes: 2_097_153 },
    { fingerprint: 'A0'.repeat(32) },
    { conversationId: 'other' },
    { policy: { ...policy, messageRetentionDays: 29 } },
    { policy: { ...policy, recoveryDays: 366 } },
    { policy: { ...policy, tenantId: 'other' } },
    { scope: { ...scope, expiredOnly: false } },
    { scope: { ...scope, to: 'never' } },
  ];
  // The second argument of `expect` names the failing variation, which a bare `false` in a loop
  // would not.
  for (const other of others) expect(fits(other), JSON.stringify(other)).toBe(false);
});
