import { reactive, shallowRef, watch } from 'vue';

import { getInsightDashboardApi } from '@/api/agent/intelligence';
import type { InsightDashboard } from '@/api/agent/intelligence';
import { answered } from '@/api/failures/answered';
import { describeWriteFailure } from '@/api/failures/write-outcome';
import { useStep } from '@/records/use-step';
import { addDays, shanghaiDayStartIso, shanghaiToday } from '@/shared/shanghai-time';

/** How far the communications of some days were analysed; the last day is excluded. */
export function useInsightOverview() {
  const today = shanghaiToday();
  const period = reactive({ end: addDays(today, 1), start: addDays(today, -7) });
  const dashboard = shallowRef<InsightDashboard>();
  const { busy, failure, start, stop } = useStep({
    describe: (error) =>
      describeWriteFailure(error, '统计未能核对，请选择90天以内区间或稍后重试。'),
  });

  // What is shown belongs to the days that it was asked for.
  watch(period, () => {
    stop();
    dashboard.value = undefined;
  });

  return { busy, dashboard, failure, load, period };

  async function load(): Promise<void> {
    const from = shanghaiDayStartIso(period.start);
    const to = shanghaiDayStartIso(period.end);
    if (!from || !to) return;
    const now = new Date().toISOString();
    await start(async (isCurrent) => {
      const read = getInsightDashboardApi(from, to < now ? to : now);
      const answer = await answered(read, ({ accessibleSamples }) =>
        Number.isFinite(accessibleSamples),
      );
      if (isCurrent()) dashboard.value = answer;
    });
  }
}
