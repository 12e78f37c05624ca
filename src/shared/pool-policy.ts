import { wholeDaysFault } from './whole-days';

/** When customers without sales activity go back into the public pool by themselves. */
export interface PoolPolicy {
  enabled: boolean;
  exemptions: PoolExemption[];
  /** Days without a follow-up after which a customer is due. */
  inactiveDays: number;
  /** Days for which a new owner keeps a customer in any case. */
  ownershipProtectionDays: number;
  protectApprovedContracts: boolean;
  /** Days before a customer is due in which it is flagged. */
  warningDays: number;
}

/** Keeps one customer out of the pool until an instant. */
export interface PoolExemption {
  customerId: string;
  reason: string;
  until: string;
}

const UUID = /^[\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12}$/i;

/** What is wrong with each period, or empty texts. */
export function periodFaults({
  inactiveDays,
  ownershipProtectionDays,
  warningDays,
}: Omit<PoolPolicy, 'exemptions'>) {
  return {
    inactiveDays: wholeDaysFault(inactiveDays, 7, 3650),
    ownershipProtectionDays: wholeDaysFault(ownershipProtectionDays, 1, 365),
    warningDays:
      wholeDaysFault(warningDays, 1, 90) ||
      (warningDays < inactiveDays ? '' : '须小于无有效跟进期限。'),
  };
}

/** The text of the first rule that a policy breaks, or an empty one. */
export function validatePoolPolicy(policy: PoolPolicy): string {
  const { exemptions } = policy;
  if (Object.values(periodFaults(policy)).some(Boolean)) {
    return '请检查无跟进期限、归属保护期和预警期；预警期须小于回收期限。';
  }
  if (exemptions.length > 1000) return '豁免不能超过1000条。';

  const seen = new Set<string>();
  for (const { customerId, reason, until } of exemptions) {
    const complete = UUID.test(customerId) && reason.trim() && reason.length <= 500;
    if (!complete || seen.has(customerId) || Number.isNaN(Date.parse(until))) {
      return '豁免需要唯一客户、原因和有效截止日期。';
    }
    seen.add(customerId);
  }
  return '';
}
