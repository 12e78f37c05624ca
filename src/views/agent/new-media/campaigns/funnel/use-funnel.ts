/*
 * Prepares the conversion funnel for display: the choice of a window, the funnel that belongs to
 * it and six labelled figures. The choice lives in the workbench's funnelWindow, so setting chosen
 * changes shared state, and the funnel and figures follow from it. Rates and unit cost arrive as
 * finished texts and are passed on unchanged.
 */
import { computed } from 'vue';

import { emptyFunnel, FUNNEL_WINDOWS, funnelsOf } from '@/api/agent/new-media/funnels';
import { formatMoney } from '@/shared/money';

import type { Workbench } from '../../workbench/use-workbench';

/**
 * The values are texts because chosen reads and writes text, while funnelWindow holds a number: 14
 * is offered as '14' and stored as 14.
 */
const WINDOWS = FUNNEL_WINDOWS.map((days) => ({
  label: `近 ${days} 天窗口`,
  value: String(days),
}));

/** From visit to deal in the days that were chosen */
export function useFunnel({ funnelWindow, workspace }: Workbench) {
  const chosen = computed({
    get: () => String(funnelWindow.value),
    set: (days) => {
      funnelWindow.value = Number(days);
    },
  });
  const funnel = computed(() => {
    const funnels = funnelsOf(workspace.value);
    const own = funnels.find(({ windowDays }) => windowDays === funnelWindow.value);
    // Falls back to the first funnel at hand and then to an empty one, so the figures can be built
    // before a workspace has been read.
    return own ?? funnels[0] ?? emptyFunnel(14);
  });
  const figures = computed(() => {
    const shown = funnel.value;
    return [
      {
        label: '① 有效线索数（去重）',
        note: `有效落地页访问 ${shown.validVisits} 次`,
        value: `${shown.validLeads} 条`,
      },
      {
        label: '② 落地页引流成功率',
        note: '有效线索数 ÷ 有效访问数',
        value: shown.landingConversionRateText,
      },
      {
        label: '③ 明确意向预约率',
        note: `明确预约 ${shown.bookingsCount} 次 ÷ 有效线索`,
        value: shown.bookingRateText,
      },
      {
        label: '④ 演示到场率',
        note: `实际到场 ${shown.attendedDemosCount} 次 ÷ 预约数`,
        value: shown.attendanceRateText,
      },
      {
        label: '⑤ 演示后成交率',
        note: `成交 ${shown.closedDealsCount} 单 ÷ 实际到场`,
        value: shown.closeRateText,
      },
      {
        label: '⑥ 单位有效线索成本',
        note: `已知直接支出 ${formatMoney(shown.knownCostYuan)}`,
        value: shown.unitValidLeadCostText,
      },
    ];
  });

  return { chosen, figures, funnel, windows: WINDOWS };
}
