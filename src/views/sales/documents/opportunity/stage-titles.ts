import type { OpportunityStage } from '@/api/sales/opportunity-records';

/** The standard title of each stage's document, and how the choice of stages names it. */
export const STAGE_DOCUMENTS: Readonly<
  Record<OpportunityStage, { choice: string; title: string }>
> = {
  PROSPECTING: { choice: '初步接洽（初访纪要）', title: '初步接洽 · 客户初访纪要' },
  QUALIFICATION: {
    choice: '需求确认（需求确认书 + 矩阵表）',
    title: '需求确认 · 需求确认书与功能矩阵',
  },
  PROPOSAL: { choice: '方案报价（定制解决方案书）', title: '方案报价 · 定制解决方案书' },
  NEGOTIATION: {
    choice: '商务谈判（谈判备忘 + 多轮报价对比）',
    title: '商务谈判 · 谈判备忘与报价对比',
  },
  WON: { choice: '已赢单（项目交付交接单）', title: '已赢单 · 项目交付交接单' },
  LOST: { choice: '已输单（赢输单复盘报告）', title: '已输单 · 赢输单复盘报告' },
};
