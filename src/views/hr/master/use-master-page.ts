/*
 * Builds what the master data pages share: the page work, a list filtered by keyword, and the
 * check before leaving. Work and list need each other, so work reaches the list through a
 * callback, while the list gets a copy of work that reports read failures in its own words. The
 * first page is requested during setup. The file also answers permission questions for the
 * employees menu and turns failed writes into text.
 */
import { composeFailureText, failingWith, salesFailureReason } from '@/api/failures/failure-text';
import { hrMasterErrorMessage } from '@/api/hr/failures';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { hasMenuPermission } from '@/framework/access/menu-permission';
import { navigationSnapshot } from '@/framework/access/navigation-grant';
import { usePageWork } from '@/records/desktop/use-page-work';
import type { PagePart } from '@/records/desktop/use-page-work';
import { useQueriedList } from '@/records/desktop/use-queried-list';

import { mayLeave } from '../may-leave';

const DROP_QUESTION: [string] = ['资料尚未保存，确定放弃修改？'];
const REFUSED_TEXT = '当前账号不能执行此操作，请刷新核对。';
const describeList = failingWith('共享人员或岗位资料暂不可用，请稍后重试。');
const describeOpenWrite = failingWith('保存结果未知或资料版本已变化，请刷新并重新打开核对。');

export interface MasterQuery {
  keyword: string;
  page: number;
  size: number;
}

/**
 * The snapshot is read at each call, so a result kept outside a computed does not follow later
 * changes of rights.
 */
export const mayOnEmployees = (code: string): boolean =>
  hasMenuPermission(navigationSnapshot.value, '/hr/employees', code);

/** The list of what the user centre keeps for HR, and the work on it. */
export function useMasterPage<R>(options: {
  describeWrite?: (error: unknown) => string;
  fetch: (query: MasterQuery) => Promise<{ items: R[]; total: number }>;
  loadPanels: () => Promise<unknown>;
  parts: () => readonly PagePart[];
}) {
  const { fetch, loadPanels, parts } = options;
  const work = usePageWork({
    describeRead: failingWith('资料未加载，请刷新。'),
    describeWrite: options.describeWrite ?? describeMasterWrite,
    // Has to be a function: `list` is declared further down and needs `work` itself, so reading it
    // directly here would throw.
    list: () => list,
    loadPanels,
    parts,
    questions: { drop: DROP_QUESTION, leave: DROP_QUESTION },
  });
  const list = useQueriedList({
    emptyFilters: () => ({ keyword: '' }),
    // Callers return only items and total, so page and size are put back from the query that was
    // asked.
    fetch: async (query: MasterQuery) => ({
      ...(await fetch(query)),
      page: query.page,
      size: query.size,
    }),
    work: { ...work, reportRead: (error) => work.report(describeList(error)) },
  });

  // This starts before the caller has received its result, so `fetch` must not rely on constants
  // that the caller declares after this call.
  void list.load(1);

  return { canLeave: () => mayLeave(work), list, work };
}

/**
 * The order matters. A message stated for HR wins; without a definite failure status the write may
 * have gone through, so the user is told to check; only what remains is worded as a refusal.
 */
export function describeMasterWrite(error: unknown): string {
  const stated = hrMasterErrorMessage(error);
  if (stated) return stated;
  if (definiteFailureStatus(error) === undefined) return describeOpenWrite(error);
  return composeFailureText(REFUSED_TEXT, salesFailureReason(error), '');
}
