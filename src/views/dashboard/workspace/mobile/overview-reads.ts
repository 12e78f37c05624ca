/*
 * Fetches the blocks of the overview, one exported function per block, all of the same Read shape
 * so that a caller can run them alike. Each takes the query and the request config, checks the
 * answer, and returns the value with the instant that it stands for. A malformed total, list or
 * summary, or an answer for the wrong scope, rejects the read rather than giving a doubtful
 * figure. The functions share no state, so one can fail without touching the others.
 */
import { getOfficeAgendaApi } from '@/api/office/events';
import type { CrmRequestConfig } from '@/api/request';
import { listCustomerRecordsApi } from '@/api/sales/customer-records';
import { listLeadRecordsApi } from '@/api/sales/leads';
import { getOpportunityRecordSummaryApi } from '@/api/sales/opportunity-records';
import { getSalesWorkbenchApi } from '@/api/sales/sales-workbench';
import type { SalesWorkbenchSnapshot } from '@/api/sales/sales-workbench';
import { matchesTodoQuery } from '@/api/sales/todo-rules';
import type { SalesTodoQuery, SalesTodoSnapshot, SalesTodoType } from '@/api/sales/todo-rules';
import { querySalesTodosApi } from '@/api/sales/workbench-todos';
import { listApprovalTasksApi } from '@/api/workflow/approvals';
import type { ApprovalTask } from '@/api/workflow/approvals';
import type { DataScope } from '@/framework/types';
import { shanghaiDayBounds } from '@/shared/shanghai-time';

import { validateOpportunitySummary } from '../opportunity-summary';
import type { OpportunitySummary } from '../opportunity-summary';
import { sampledTodoTypes } from './first-rows';
import type { ScheduleSummary, TodoSample } from './first-rows';
import { weekSoFar } from './overview-figures';
import { matchAnswerScope } from '../overview-scope';

/** For whom and for which day everything is counted. */
interface OverviewQuery {
  scope: DataScope;
  today: string;
  userId: string;
}

/** What a block shows, with the instant that it stands for. */
interface Dated<T> {
  /**
   * The time stated by the service if it can be parsed, otherwise the moment at which the answer
   * was wrapped.
   */
  at: string;
  value: T;
}

interface OverviewTodos {
  samples: ReadonlyMap<SalesTodoType, TodoSample>;
  snapshot: SalesTodoSnapshot;
}

export type Read<T> = (query: OverviewQuery, config: CrmRequestConfig) => Promise<Dated<T>>;

/**
 * Only the total of the page is used, so the rows themselves do not matter and the page can stay
 * small.
 */
const COUNTED = { page: 1, size: 10 };
const FOLLOW_DAYS = 7;

/** An answer for another query, or for more than was asked for, shows nothing. */
class OverviewSnapshotMismatch extends Error {
  override name = 'OverviewSnapshotMismatch';

  constructor() {
    super('待办快照与查询不符');
  }
}

/**
 * The first answer decides which types are fetched once more, all at the same time. One sample
 * that fails or does not match rejects the whole read. The time shown is that of the first
 * snapshot, not of the samples.
 */
export const readTodos: Read<OverviewTodos> = async ({ scope }, config) => {
  const snapshot = await todosOf(scope, '', config);
  const samples = await Promise.all(
    sampledTodoTypes(snapshot).map(async (type) => {
      const { data } = await todosOf(scope, type, config);
      return [type, data] as const;
    }),
  );
  return dated({ samples: new Map(samples), snapshot }, snapshot.data.generatedAt);
};

export const readApprovals: Read<ApprovalTask[]> = async (_query, config) => {
  const tasks = await listApprovalTasksApi(config);
  // Without this check an answer of another form would pass as a list and break only where it is
  // drawn.
  if (!Array.isArray(tasks)) throw new TypeError('审批任务无效');
  return dated(tasks);
};

export const readSchedule: Read<ScheduleSummary> = async (_query, config) => {
  // One instant serves both requests and the test for inProgress, so they cannot disagree around
  // midnight or at the start of an event.
  const now = new Date();
  const { from, to } = shanghaiDayBounds(now);
  const rest = { includeCancelled: false, page: 0, size: 1, to };
  // The first request covers the whole Shanghai day and gives the total; the second starts at the
  // present moment and gives the event to show next.
  const [day, left] = await Promise.all([
    getOfficeAgendaApi({ ...rest, from }, config),
    getOfficeAgendaApi({ ...rest, from: now.toISOString() }, config),
  ]);
  // Missing items only leave out the next event, while a bad total for the day still fails the
  // read.
  const event = Array.isArray(left.items) ? left.items[0] : undefined;
  const next = event && {
    inProgress: Date.parse(event.startAt) <= now.getTime(),
    startAt: event.startAt,
    title: event.title ?? '',
  };
  return dated({ next, total: readPageTotal(day) });
};

export const readNewLeads: Read<number> = async (query, config) => {
  const conditions = { deleted: false, status: 'NEW' as const, ...scopeFilter(query), ...COUNTED };
  return dated(readPageTotal(await listLeadRecordsApi(conditions, config)));
};

export const readLeadsOfWeek: Read<number> = async (query, config) => {
  // The same range goes into the tile's link, so number and list agree.
  const week = weekSoFar(query.today);
  const conditions = { deleted: false, ...week, ...scopeFilter(query), ...COUNTED };
  return dated(readPageTotal(await listLeadRecordsApi(conditions, config)));
};

export const readCustomers: Read<number> = async (query, config) => {
  const conditions = {
    ...scopeFilter(query),
    scope: 'ACCESSIBLE' as const,
    status: 'ACTIVE' as const,
  };
  const { page, size } = COUNTED;
  return dated(readPageTotal(await listCustomerRecordsApi(conditions, page, size, config)));
};

export const readOpportunities: Read<OpportunitySummary> = async (query, config) => {
  const answer = await getOpportunityRecordSummaryApi(scopeFilter(query), config);
  // Validation runs before generatedAt is read, as arguments are evaluated from left to right; a
  // null answer therefore ends in the mismatch error.
  return dated(validateOpportunitySummary(answer), answer.generatedAt);
};

/** What the workbench tells of payments and visits, under the scope that it really holds for. */
export const readWorkbench: Read<SalesWorkbenchSnapshot & { matched: DataScope }> = async (
  { scope },
  config,
) => {
  // Only DEPT is put into the request. SELF and TENANT go out without a scope, so what came back
  // has to be judged by the scope that it states.
  const asked = scope === 'DEPT' ? scope : undefined;
  const answer = await getSalesWorkbenchApi(FOLLOW_DAYS, config, asked);
  if (!Array.isArray(answer?.items)) throw new TypeError('工作台汇总无效');
  const matched = matchAnswerScope(scope, answer.scope);
  if (!matched) throw new OverviewSnapshotMismatch();
  // The stated scope stays beside matched: for SELF the two may differ, and the items of a wider
  // answer must then still be picked by owner.
  return dated({ ...answer, matched }, answer.generatedAt);
};

async function todosOf(
  scope: DataScope,
  type: SalesTodoQuery['type'],
  config: CrmRequestConfig,
): Promise<SalesTodoSnapshot> {
  const query = { horizonDays: 0, keyword: '', page: 1, poolRiskDays: 7, scope, size: 100, type };
  const answer = await querySalesTodosApi(query, config);
  // Stricter than the workbench: a narrower scope is refused here too, not just a wider one.
  if (!matchesTodoQuery(answer, query) || answer.scope !== scope) {
    throw new OverviewSnapshotMismatch();
  }
  return answer;
}

/** Without one the service counts all that the user may see. */
function scopeFilter({ scope, userId }: OverviewQuery) {
  // The two narrower scopes use different fields: DEPT goes as dataScope, own records go by
  // ownerUserId. TENANT adds no condition.
  if (scope === 'DEPT') return { dataScope: scope };
  return scope === 'SELF' && userId ? { ownerUserId: userId } : {};
}

function readPageTotal({ total }: { total: unknown }): number {
  // Refuses text, fractions, negative numbers and integers too large to be exact; zero is a valid
  // total.
  if (!Number.isSafeInteger(total) || Number(total) < 0) throw new TypeError('分页总数无效');
  return Number(total);
}

function dated<T>(value: T, generatedAt = ''): Dated<T> {
  // Date.parse gives NaN for an absent or unreadable time, and the present moment then stands in.
  const at = Number.isNaN(Date.parse(generatedAt)) ? new Date().toISOString() : generatedAt;
  return { at, value };
}
