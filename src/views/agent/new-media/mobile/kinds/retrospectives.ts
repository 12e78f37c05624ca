/*
 * Shows archived retrospectives as a phone list that can be read but not acted on. Each record is
 * a snapshot of one observation window, and the figures on the card and in the facts are taken
 * from it directly, without asking the workspace for labels. Costs are worded by formatMoney in
 * both places.
 */
import type { CohortRetrospective } from '@/api/agent/new-media/distribution';
import { formatMoney } from '@/shared/money';

import type { Workbench } from '../../workbench/use-workbench';
import type { MediaKind } from './media-kind';

export function useRetrospectives({ workspace }: Workbench): MediaKind<CohortRetrospective> {
  return {
    // Required by MediaKind, but with no actions offered there is no key to handle.
    act: () => undefined,
    // An empty list means no step on the card and none behind it.
    actions: () => [],
    card: (batch) => ({
      fields: [
        { label: '漏斗', value: `访问 ${batch.validVisits} · 有效线索 ${batch.validLeads}` },
        { label: '支出', numeric: true, value: formatMoney(batch.knownTotalCostYuan) },
        { label: '改进', value: batch.singleVariableChange },
      ],
      tags: [],
      title: batch.cohortTitle,
    }),
    emptyText: '归档一个观察窗口，留下这一轮的数据和下一轮唯一要改的变量。',
    // Goes from the window to the funnel, then the costs, then the next change. An origin other
    // than 'COMMANDER' is shown as filed from the workbench. Cost gaps and the summary have a
    // wording for when they are empty.
    facts: (batch) => [
      {
        fields: [
          { label: '观察窗口', value: `${batch.windowDays} 天` },
          {
            label: '归档方式',
            value: batch.createdVia === 'COMMANDER' ? '智能体指挥台沉淀' : '工作台归档',
          },
        ],
      },
      {
        fields: [
          { label: '访问', numeric: true, value: String(batch.validVisits) },
          { label: '有效线索', numeric: true, value: String(batch.validLeads) },
          { label: '预约', numeric: true, value: String(batch.bookingsCount) },
          { label: '到场', numeric: true, value: String(batch.attendedDemosCount) },
          { label: '成交', numeric: true, value: String(batch.closedDealsCount) },
        ],
        title: '去水份漏斗快照',
      },
      {
        fields: [
          { label: '已知支出', numeric: true, value: formatMoney(batch.knownTotalCostYuan) },
          { label: '缺失成本', value: batch.missingCostItems || '无额外缺失成本备注' },
        ],
        title: '支出',
      },
      {
        fields: [
          { label: '唯一变量', value: batch.singleVariableChange },
          { label: '复盘小结', value: batch.summaryMarkdown || '—' },
        ],
        title: '下一轮改进',
      },
    ],
    noun: '获客复盘',
    // Without a workspace this is an empty list, the same as having no retrospectives yet.
    records: () => workspace.value?.retrospectives ?? [],
  };
}
