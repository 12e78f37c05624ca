/*
 * Reads what one board needs and returns it under the keys of BiResults, leaving the others unset.
 * The month boards are told apart first, then the office view, then the reminders; what remains
 * gets the report of the chosen metric with an overview. A read of reminders may use the query
 * again after its first answer, so the query must not change meanwhile; useCockpit hands in a
 * copy.
 */
import {
  listBiTargetsApi,
  listBiTodosApi,
  queryBiCompletionApi,
  queryBiOverviewApi,
  queryBiPerformanceApi,
  queryBiReportApi,
  queryOfficeAnalyticsApi,
} from '@/api/bi/bi-analytics';
import type {
  BiCompletion,
  BiMetricReport,
  BiMonthlyTarget,
  BiPerformance,
  BiTodoPage,
  BiTodoType,
  OfficeMetric,
} from '@/api/bi/bi-analytics';
import { biMonthQuery } from '@/api/bi/bi-query';
import { clampPage } from '@/shared/paging';

import { isMonthBoard, isOfficeView } from './cockpit-conditions';
import type { BiConditions } from './cockpit-conditions';

/** What the reads of one board came to */
export interface BiResults {
  completion?: BiCompletion;
  overview?: readonly BiMetricReport[];
  ranking?: BiPerformance;
  report?: BiMetricReport;
  targets?: readonly BiMonthlyTarget[];
  /**
   * The page that was really read, which can be lower than the one asked for.
   */
  todos?: BiTodoPage & { page: number };
}

export interface AskedTodos {
  page: number;
  type: '' | BiTodoType;
}

export const TODO_PAGE_SIZE = 20;

/** Everything that a board shows; the reads go side by side, and fail together. */
export async function readBoard(conditions: BiConditions, asked: AskedTodos): Promise<BiResults> {
  const { board, metric, month, performanceMetric, query } = conditions;
  if (isMonthBoard(board)) {
    // Built from the month alone, so the chosen days, owner, status and source do not reach these
    // calls.
    const whole = biMonthQuery(month, query.scope, query.currency);
    const [completion, ranking, targets] = await Promise.all([
      queryBiCompletionApi(performanceMetric, whole),
      queryBiPerformanceApi(performanceMetric, whole),
      listBiTargetsApi(month, query.currency),
    ]);
    return { completion, ranking, targets };
  }
  if (isOfficeView(conditions)) {
    // Filters are taken out and the scope is fixed, whatever the query holds, as these figures
    // concern the user alone.
    const { owner: _, source: __, status: ___, ...own } = query;
    return {
      report: await queryOfficeAnalyticsApi(metric as OfficeMetric, { ...own, scope: 'SELF' }),
    };
  }
  if (board === '遗忘提醒') {
    const [report, todos] = await Promise.all([
      queryBiReportApi('CUSTOMER_FORGOTTEN', { ...query, dimension: 'OWNER' }),
      readTodos(conditions, asked),
    ]);
    return { report, todos };
  }
  // Only the report keeps the chosen dimension; both share range and filters.
  const [report, overview] = await Promise.all([
    queryBiReportApi(metric, query),
    queryBiOverviewApi({ ...query, dimension: 'NONE' }),
  ]);
  return { overview, report };
}

/** A page beyond the end, as there are fewer by now, gives way to the last one. */
async function readTodos(
  { query }: BiConditions,
  { page, type }: AskedTodos,
): Promise<BiTodoPage & { page: number }> {
  const answer = await listBiTodosApi(query, type, page, TODO_PAGE_SIZE);
  // With 41 reminders and 20 to a page, asking for page 5 comes down to page 3, which is then read
  // in a second call.
  const last = clampPage(page, TODO_PAGE_SIZE, answer.total);
  if (last === page) return { ...answer, page };
  return { ...(await listBiTodosApi(query, type, last, TODO_PAGE_SIZE)), page: last };
}
