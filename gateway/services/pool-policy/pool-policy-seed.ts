import type { PoolPolicyRecord, PoolRecycleRun } from '../../../src/api/configuration/pool-policy';
import { shanghaiDayOf } from '../../../src/shared/shanghai-time';

const day = 24 * 60 * 60 * 1000;

/** A trial of some weeks that only ever warned; the policy is off again. */
export function seedPoolPolicy(now: number): PoolPolicyRecord & { runs: PoolRecycleRun[] } {
  const at = (daysAgo: number) => new Date(now - daysAgo * day).toISOString();
  return {
    history: [
      {
        actor: '周明哲',
        publishedAt: at(62),
        reason: '试运行结束，先关闭自动回收',
        version: 2,
      },
      { actor: '周明哲', publishedAt: at(76), reason: '启用自动公海试运行', version: 1 },
    ],
    policy: {
      enabled: false,
      exemptions: [],
      inactiveDays: 60,
      ownershipProtectionDays: 30,
      protectApprovedContracts: true,
      warningDays: 7,
    },
    runs: Array.from({ length: 12 }, (_, index) => {
      const stopped = index === 4;
      const startedAt = at(63 + index);
      return {
        evaluated_count: stopped ? 40 : 76 - index,
        failure_code: stopped ? 'TIME_BUDGET_EXCEEDED' : null,
        recycled_count: 0,
        run_key: runKey(startedAt),
        run_status: stopped ? 'PAUSED' : 'COMPLETED',
        started_at: startedAt,
        warning_count: (index * 5) % 4,
      };
    }),
    version: 2,
  };
}

export const runKey = (startedAt: string) => `pool-${shanghaiDayOf(startedAt).replaceAll('-', '')}`;
