import { reactive, shallowRef, watch } from 'vue';

import { getInsightDashboardApi } from '@/api/agent/intelligence';
import type { InsightDashboard } from '@/api/agent/intelligence';
import { answered } from '@/api/failures/answered';
import { describeWriteFailure } from '@/api/failures/write-outcome';
import { onReturn, onWindowReturn } from '@/framework/kept-page';
import { useStep } from '@/records/use-step';
import { sameContent } from '@/shared/same-content';
import { addDays, shanghaiDayStartIso, shanghaiToday } from '@/shared/shanghai-time';

function lastDays() {
  const today = shanghaiToday();
  return { end: addDays(today, 1), start: addDays(today, -7) };
}

/** How far the communications of some days were analysed; the last day is excluded. */
export function useInsightOverview() {
  let usual = lastDays();
  const period = reactive({ ...usual });
  const dashboard = shallowRef<InsightDashboard>();
  const { busy, failure, renew, start, stop } = useStep({
    describe: (error) =>
      describeWriteFailure(error, '统计未能核对，请选择90天以内区间或稍后重试。'),
  });

  // What is shown belongs to the days that it was asked for.
  watch(period, forget, { flush: 'sync' });
  onReturn(comeBack);
  onWindowReturn(comeBack);

  return { busy, dashboard, failure, load: () => load(), period };

  function forget(): void {
    stop();
    dashboard.value = undefined;
  }

  /** The last days are others by then, unless some were chosen. */
  function comeBack(): void {
    if (!dashboard.value) return;
    const wasUsual = sameContent({ ...period }, usual);
    usual = lastDays();
    if (wasUsual) Object.assign(period, usual);
    // Other days show nothing yet: their failure is told.
    void load(dashboard.value ? renew : start);
  }

  async function load(read = start): Promise<void> {
    const from = shanghaiDayStartIso(period.start);
    const to = shanghaiDayStartIso(period.end);
    if (!from || !to) return;
    const now = new Date().toISOString();
    await read(async (isCurrent) => {
      const read = getInsightDashboardApi(from, to < now ? to : now);
      const answer = await answered(read, ({ accessibleSamples }) =>
        Number.isFinite(accessibleSamples),
      );
      if (isCurrent()) dashboard.value = answer;
    });
  }
}
