/*
 * Turns the workspace and its funnel into four label, note and value texts, recomputed whenever
 * either ref changes. Before the first successful read it gives placeholders under the same four
 * keys, so a consumer needs no case of its own for loading.
 */
import { computed } from 'vue';

import type { Workbench } from './use-workbench';
import { formatMoney } from '@/shared/money';

const LABELS = {
  accounts: '在用媒体账号',
  content: '问题选题与内容成品包',
  leads: '近14天有效线索与预约',
  spending: '已知推广支出与单位线索成本',
} as const;

/** What the workbench comes to; without it the figures keep their place. */
export function useFigures({ funnel, workspace }: Workbench) {
  return computed(() => {
    if (!workspace.value) {
      const unread = (label: string) => ({ label, note: '正在读取……', value: '—' });
      return {
        accounts: unread(LABELS.accounts),
        content: unread(LABELS.content),
        leads: unread(LABELS.leads),
        spending: unread(LABELS.spending),
      };
    }
    // The defaults step in for undefined only, not for null; an empty company name leaves the
    // spending note ending at its colon.
    const { companyName = '', contentAssets, platformAccounts, roiSummary } = workspace.value;
    const { topicBriefs = [] } = workspace.value;
    // Needs no guard: the funnel falls back to an empty one when none was read.
    const { bookingsCount, landingConversionRateText, unitValidLeadCostText, validLeads } =
      funnel.value;
    // With 5 accounts listed and an active count of 3, the note says 5 and the value 3.
    return {
      accounts: {
        label: LABELS.accounts,
        note: `台账共 ${platformAccounts.length} 个 · 健康提醒 ${roiSummary.healthWarningsCount} 项`,
        value: `${roiSummary.activeAccountsCount} 个`,
      },
      content: {
        label: LABELS.content,
        note: `选题池 ${topicBriefs.length} 条 · 待人工审核 ${roiSummary.pendingAssetApprovalsCount} 套`,
        value: `${contentAssets.length} 套成品包`,
      },
      leads: {
        label: LABELS.leads,
        note: `引流成功率：${landingConversionRateText}`,
        value: `${validLeads} 条 / ${bookingsCount} 预约`,
      },
      spending: {
        label: LABELS.spending,
        note: `待批预算 ${roiSummary.pendingBudgetApprovalsCount} 项 · 当前企业：${companyName}`,
        value: `${formatMoney(roiSummary.totalSpent)} · ${unitValidLeadCostText}`,
      },
    };
  });
}
