/*
 * Puts together the list of sales reports, the drawer with the open one, and the confirming and
 * generating of reports, all around one shared `work`. A report is read together with its
 * commentary, so the drawer and the confirmation handle both as one `ShownReport`. The first page
 * of the list is loaded as soon as the parts exist.
 */
import {
  getSalesReportCommentaryApi,
  getSalesReportDraftApi,
  listSalesReportDraftsApi,
} from '@/api/agent/sales-reports';
import type {
  AgentScope,
  SalesReportCommentary,
  SalesReportDraft,
} from '@/api/agent/sales-reports';
import { answered, hasRevision } from '@/api/failures/answered';
import { useUserStore } from '@/framework/stores';
import { usePageWork } from '@/records/desktop/use-page-work';
import { useQueriedList } from '@/records/desktop/use-queried-list';
import { useRecordDrawer } from '@/records/desktop/use-record-drawer';

import { isReport } from './report-texts';
import { useReportConfirmation } from './use-report-confirmation';
import { useReportGeneration } from './use-report-generation';

/** A report with what its author explains */
export interface ShownReport {
  report: SalesReportDraft;
  review: SalesReportCommentary;
}

export type ReportsPage = ReturnType<typeof useReportsPage>;

/** The sales reports, the open one, and those that are being drawn up or confirmed */
export function useReportsPage(loadPanels: () => Promise<unknown>) {
  const user = useUserStore();
  const isOwn = ({ userId }: SalesReportDraft) => userId === String(user.userInfo?.userId);

  const work = usePageWork({
    // Given as functions because `list` and the parts are declared further down; naming them
    // directly here would throw.
    list: () => list,
    loadPanels,
    noun: '人工说明',
    parts: () => [generation, confirmation, drawer],
  });
  const list = useQueriedList({
    emptyFilters: (): { scope: AgentScope } => ({ scope: 'SELF' }),
    async fetch({ page, scope, size }) {
      // The list counts pages from 1, the service from 0: page 1 asks for page 0. The list's own
      // numbers are then laid over those of the answer.
      return { ...(await listSalesReportDraftsApi({ page: page - 1, scope, size })), page, size };
    },
    work,
  });
  const drawer = useRecordDrawer<ShownReport>({
    idOf: ({ report }) => report.id,
    read: readReport,
    // A change of either half makes another version: "DRAFT 3" differs from "DRAFT 4" and from the
    // same revision in another status.
    versionOf: ({ report, review }) => `${report.status} ${review.revision}`,
    work,
  });
  const confirmation = useReportConfirmation({ drawer, isOwn, read: readReport, work });
  const generation = useReportGeneration({
    async onMade({ id }) {
      await Promise.all([list.load(1), drawer.show(id, false)]);
    },
    work,
  });

  void list.load(1);

  return { confirmation, drawer, generation, isOwn, list, work };
}

async function readReport(id: string): Promise<ShownReport> {
  // Read side by side; if either fails, the whole reading fails and no report is shown without its
  // commentary.
  const [report, review] = await Promise.all([
    answered(getSalesReportDraftApi(id), isReport),
    answered(getSalesReportCommentaryApi(id), hasRevision),
  ]);
  return { report, review };
}
