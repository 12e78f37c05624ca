import { POOL_RELEASE_BLOCKER_LABELS } from '../../../src/api/failures/business-reasons';
import type { PoolPreviewRow } from '../../../src/api/configuration/pool-policy';
import type { PoolPolicy } from '../../../src/shared/pool-policy';

/** What decides whether a customer goes back into the pool. */
interface CustomerActivity {
  active: boolean;
  blockers: readonly string[];
  contracted: boolean;
  customerId: string;
  inPool: boolean;
  /** The last follow-up that has taken place, if any. */
  lastContactAt: number | undefined;
  owned: boolean;
  ownedSince: number;
}

type Outcome = Pick<PoolPreviewRow, 'dueAt' | 'outcome' | 'reason'>;

const day = 24 * 60 * 60 * 1000;

/** What the policy does with a customer at this moment. */
export function poolOutcome(customer: CustomerActivity, policy: PoolPolicy, now: number): Outcome {
  if (!policy.enabled) return { outcome: 'DISABLED', reason: '策略未开启' };
  if (!customer.active) return { outcome: 'EXCLUDED', reason: '客户已停用或合并' };
  if (customer.inPool) return { outcome: 'EXCLUDED', reason: '客户已在公海' };
  if (!customer.owned) return { outcome: 'EXCLUDED', reason: '客户没有负责人' };

  const exemption = policy.exemptions.find(({ customerId }) => customerId === customer.customerId);
  if (exemption && Date.parse(exemption.until) > now) {
    return { dueAt: exemption.until, outcome: 'EXEMPT', reason: exemption.reason };
  }
  const [blocker] = customer.blockers;
  if (blocker) {
    const reason = POOL_RELEASE_BLOCKER_LABELS[blocker] ?? '存在未结束的业务';
    return { outcome: 'BLOCKED', reason };
  }
  if (policy.protectApprovedContracts && customer.contracted) {
    return { outcome: 'BLOCKED', reason: '存在已通过的合同' };
  }
  const protectedUntil = customer.ownedSince + policy.ownershipProtectionDays * day;
  if (protectedUntil > now) {
    return { dueAt: iso(protectedUntil), outcome: 'PROTECTED', reason: '新建、领取或归属变更不久' };
  }
  return untouched(customer, policy, now);
}

function untouched(
  { lastContactAt, ownedSince }: CustomerActivity,
  { inactiveDays, warningDays }: PoolPolicy,
  now: number,
): Outcome {
  const since = Math.max(lastContactAt ?? 0, ownedSince);
  const due = since + inactiveDays * day;
  const reason = `${lastContactAt ? '距最近有效跟进' : '尚无有效跟进，已'} ${Math.floor((now - since) / day)} 天`;
  if (due <= now) return { dueAt: iso(due), outcome: 'ELIGIBLE', reason };
  const outcome = due - now <= warningDays * day ? 'WARNING' : 'CURRENT';
  return { dueAt: iso(due), outcome, reason };
}

const iso = (time: number) => new Date(time).toISOString();
