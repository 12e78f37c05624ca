/*
 * Checks the limits of the retention periods and what the audit filter looks into.
 */
import { expect, test } from 'vitest';

import { INITIAL_RETENTION, isValidRetention } from '@/shared/retention-policy';

import { matchingAudit } from './audit-rows';

test('retention is whole days within the limits of each kind', () => {
  // Each case replaces one period of the initial policy, mostly one day outside a limit. The valid
  // case at the end shows that the other periods are not what fails.
  const faults = [
    { attachmentRetentionDays: 29 },
    { attachmentRetentionDays: 3651 },
    { auditRetentionDays: 364 },
    { channelMessageRetentionDays: 0 },
    { channelRecoveryDays: 366 },
    { channelRecoveryDays: 1.5 },
  ];
  for (const fault of faults) {
    expect(isValidRetention({ ...INITIAL_RETENTION, ...fault })).toBe(false);
  }
  expect(isValidRetention({ ...INITIAL_RETENTION, channelRecoveryDays: 1 })).toBe(true);
});

test('the audit is searched by codes and reasons, not by labels', () => {
  const entry = { entity_kind: '客户', happened_at: '', item_count: 1 };
  const removed = { ...entry, action_type: 'DELETE', reason: null };
  const uploaded = { ...entry, action_type: 'UPLOAD', reason: '代替软删除的旧版' };
  // The filter is padded and in lower case, yet finds the code DELETE.
  expect(matchingAudit([removed, uploaded], ' delete ')).toEqual([removed]);
  // This text is also the label of DELETE, but only the entry with it in its reason is found.
  expect(matchingAudit([removed, uploaded], '软删除')).toEqual([uploaded]);
});
