/*
 * Holds the conditions of the cockpit and the rules by which they change: the defaults, the step
 * into a new month, and what a new board or domain resets. The boards about whole months go by
 * `month`, the others by the days in `query`, and the two are kept side by side. The functions
 * that change conditions do so in place, so a reactive object stays the same one; conditionSummary
 * then puts the outcome into words.
 */
import type { BiQuery } from '@/api/bi/bi-analytics';
import { isBiMoneyMetric } from '@/api/bi/bi-format';
import { biMonthQuery } from '@/api/bi/bi-query';
import { shanghaiToday } from '@/shared/date-range';
import { sameContent } from '@/shared/same-content';

import { BI_SCOPE_LABELS, biFilterLabel } from './bi-labels';

export const BI_BOARDS = [
  '销售简报',
  '销售漏斗',
  '合同/回款目标',
  '数据汇总',
  '遗忘提醒',
  '排行榜',
  '完成率',
] as const;
export type BiBoard = (typeof BI_BOARDS)[number];

/** What the cockpit shows; only what was queried counts. */
export interface BiConditions {
  board: BiBoard;
  domain: 'OFFICE' | 'SALE';
  metric: string;
  /** `YYYY-MM`, on the boards about whole months */
  month: string;
  /**
   * Counts on the boards about whole months, where `metric` is not used.
   */
  performanceMetric: string;
  query: BiQuery;
}

/**
 * Cuts the day down to its month: `2026-12-15` gives `2026-12`.
 */
export const presentMonth = (): string => shanghaiToday().slice(0, 7);

export function firstConditions(month = presentMonth()): BiConditions {
  return {
    board: '销售简报',
    domain: 'SALE',
    metric: 'LEAD_NEW',
    month,
    performanceMetric: 'CONTRACT_AMOUNT',
    query: { ...biMonthQuery(month, 'SELF', 'CNY'), dimension: 'OWNER' },
  };
}

/** Who looks at a month as the present one looks at the next once it has begun. */
export function turnMonth(conditions: BiConditions, ended: string, begun: string): void {
  const { query } = conditions;
  // Takes only the two days from the fresh query, so that assigning them leaves dimension and
  // filters alone.
  const periodOf = (month: string) => {
    const { end, start } = biMonthQuery(month, query.scope, query.currency);
    return { end, start };
  };
  if (conditions.month === ended) conditions.month = begun;
  // The range moves only if it is exactly the ended month: `2026-12-01` to `2027-01-01` becomes
  // `2027-01-01` to `2027-02-01`, but a start on the 15th stays. The month above is judged
  // separately, so either can move alone.
  if (sameContent({ end: query.end, start: query.start }, periodOf(ended))) {
    Object.assign(query, periodOf(begun));
  }
}

export const isMonthBoard = (board: BiBoard): boolean =>
  board === '合同/回款目标' || board === '排行榜' || board === '完成率';

/** The user's own work in the office, in place of the sales figures */
export const isOfficeView = ({ board, domain }: Pick<BiConditions, 'board' | 'domain'>): boolean =>
  board === '数据汇总' && domain === 'OFFICE';

/** Each board begins with a figure of its own. */
export function beginBoard(conditions: BiConditions, board: BiBoard): void {
  const metrics: Partial<Record<BiBoard, string>> = {
    数据汇总: 'CUSTOMER_STOCK',
    销售漏斗: 'OPPORTUNITY_COUNT',
  };
  conditions.board = board;
  conditions.domain = 'SALE';
  conditions.metric = metrics[board] ?? 'LEAD_NEW';
  // Owner, status and source stay in the query as they were.
  conditions.query.dimension = board === '销售漏斗' ? 'STATUS' : 'OWNER';
  // Only people are ranked by numbers, too.
  if (board !== '排行榜' && !isBiMoneyMetric(conditions.performanceMetric)) {
    conditions.performanceMetric = 'CONTRACT_AMOUNT';
  }
}

export function beginDomain(conditions: BiConditions, domain: BiConditions['domain']): void {
  conditions.domain = domain;
  // Has to change together with the domain, because readBoard casts the metric to OfficeMetric for
  // the office view.
  conditions.metric = domain === 'OFFICE' ? 'TASK_CREATED' : 'CUSTOMER_STOCK';
  conditions.query.dimension = 'STATUS';
}

export function conditionSummary(
  conditions: BiConditions,
  nameOf: (userId: string) => string,
): string {
  const { board, month, query } = conditions;
  const monthly = isMonthBoard(board);
  const period = monthly ? `${month} 完整自然月` : `${query.start} 至 ${query.end}（止日不含）`;
  if (isOfficeView(conditions)) return `${period} · 本人办公资料`;
  // This board has a fixed metric, and filter codes are worded by the metric that is really
  // queried.
  const metric = board === '遗忘提醒' ? 'CUSTOMER_FORGOTTEN' : conditions.metric;
  const { currency, owner, scope, source, status } = query;
  // A filter that is not set, or not used on a monthly board, yields a falsy entry; these are
  // taken out before joining, so no separator stands alone.
  return [
    period,
    BI_SCOPE_LABELS[scope] ?? scope,
    `金额币种 ${currency}`,
    !monthly && owner && `负责人：${nameOf(owner)}`,
    !monthly && status && `状态：${biFilterLabel(metric, 'status', status)}`,
    !monthly && source && `来源：${biFilterLabel(metric, 'source', source)}`,
  ]
    .filter(Boolean)
    .join(' · ');
}
