/*
 * Starts from one valid policy and changes a single aspect at a time, so that each message can be
 * traced to one broken rule. The empty text means that the policy holds.
 */
import { expect, test } from 'vitest';

import { validatePoolPolicy } from './pool-policy';
import type { PoolPolicy } from './pool-policy';

const policy: PoolPolicy = {
  enabled: true,
  exemptions: [],
  inactiveDays: 30,
  ownershipProtectionDays: 30,
  protectApprovedContracts: true,
  warningDays: 7,
};
/**
 * Different numbers give different, well-formed UUIDs, which lets a test choose between unique and
 * repeated customers.
 */
const exemption = (nth = 0) => ({
  customerId: `${String(nth).padStart(8, '0')}-0000-4000-8000-000000000000`,
  reason: '框架协议谈判中',
  until: '2027-03-31T10:00:00.000Z',
});

test('the periods of a policy are whole days within their limits', () => {
  const periods = '请检查无跟进期限、归属保护期和预警期；预警期须小于回收期限。';
  // Where two periods change, the second isolates the fault: with 6 days the warning drops to 1 so
  // that only the minimum of 7 fails, and 91 stays below 365 so that only the limit of 90 does.
  const faults: Partial<PoolPolicy>[] = [
    { warningDays: 30 },
    { inactiveDays: 6, warningDays: 1 },
    { inactiveDays: 3651 },
    { inactiveDays: 7.5 },
    { ownershipProtectionDays: 0 },
    { ownershipProtectionDays: 366 },
    { inactiveDays: 365, warningDays: 91 },
  ];
  for (const fault of faults) expect(validatePoolPolicy({ ...policy, ...fault })).toBe(periods);
  expect(validatePoolPolicy({ ...policy, warningDays: 29 })).toBe('');
});

test('each customer is exempted once, with a reason and an end', () => {
  const faultOf = (...exemptions: PoolPolicy['exemptions']) =>
    validatePoolPolicy({ ...policy, exemptions });
  const text = '豁免需要唯一客户、原因和有效截止日期。';
  expect(faultOf(exemption(1), exemption(2))).toBe('');
  expect(faultOf(exemption(), exemption())).toBe(text);
  expect(faultOf({ ...exemption(), customerId: '12' })).toBe(text);
  expect(faultOf({ ...exemption(), reason: ' ' })).toBe(text);
  expect(faultOf({ ...exemption(), until: '' })).toBe(text);
  // The count includes both sides of the limit: 1001 is refused, and without the first one 1000
  // pass.
  const many = Array.from({ length: 1001 }, (_, nth) => exemption(nth));
  expect(faultOf(...many)).toBe('豁免不能超过1000条。');
  expect(faultOf(...many.slice(1))).toBe('');
});
