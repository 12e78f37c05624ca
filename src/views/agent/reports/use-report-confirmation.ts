/*
 * Joins a write that is kept in the tab with a record action on the report open in the drawer.
 * `begin` checks the state and holds the report for the question, and `submit` sends the
 * confirmation with the revision that was held. When an answer is missing, `reread` fetches the
 * report anew to find out what became of it. A saved confirmation puts the confirmed report back
 * into the drawer.
 */
import { ref } from 'vue';

import { confirmSalesReportDraftApi } from '@/api/agent/sales-reports';
import type { SalesReportConfirmation, SalesReportDraft } from '@/api/agent/sales-reports';
import { answered } from '@/api/failures/answered';
import { ask } from '@/components/desktop/confirm';
import { keepInTab } from '@/records/writes/request-keeper';
import { usePageWrite } from '@/records/writes/use-page-write';
import type { PageWork } from '@/records/desktop/use-page-work';
import { useRecordAction } from '@/records/desktop/use-record-action';
import type { RecordDrawer } from '@/records/desktop/use-record-drawer';

import { isReport } from './report-texts';
import type { ShownReport } from './use-reports-page';

/** The author confirms the open report, which freezes it with its explanation. */
export function useReportConfirmation(options: {
  drawer: RecordDrawer<ShownReport>;
  isOwn: (report: SalesReportDraft) => boolean;
  read: (id: string) => Promise<ShownReport>;
  work: PageWork;
}) {
  const { drawer, isOwn, work } = options;
  /** An explanation was sent, and nobody knows yet whether it is part of the report. */
  const waits = ref(false);
  const write = usePageWrite<SalesReportConfirmation & { draftId: string }, SalesReportDraft>({
    kept: keepInTab('sales-report-confirmation'),
    // The draft id is kept with the request so that a repeat knows its report, but goes to the
    // call as a separate argument.
    send: ({ draftId, ...confirmation }) =>
      answered(confirmSalesReportDraftApi(draftId, confirmation), isReport),
    work,
  });
  const action = useRecordAction<ShownReport, 'CONFIRM'>({
    drawer,
    idOf: ({ report }) => report.id,
    // A report that reads CONFIRMED settles an open request as done; one that could not be shown
    // does not.
    isDone: (_, shown) => shown?.report.status === 'CONFIRMED',
    offered: (shown) => (offered(shown) ? [{ key: 'CONFIRM' }] : []),
    read: options.read,
    // Saving an explanation turns 'DRAFT 0' into 'DRAFT 1', so a new explanation counts as another
    // version just as a new status does.
    versionOf: ({ report, review }) => `${report.status} ${review.revision}`,
    work,
  });

  return { ...action, begin, offered, reread, submit, waits };

  function offered({ report }: ShownReport): boolean {
    return report.status === 'DRAFT' && isOwn(report);
  }

  async function begin(): Promise<void> {
    const shown = drawer.record.value;
    if (!shown || waits.value || work.busy.value || work.blocked.value) return;
    // Asks only when typed input would be shut out by the freeze.
    if (work.sectionsHoldInput() && !(await agreesToFreeze())) return;
    // The drawer may have moved to another report, or read this one anew, while the question was
    // open. The confirmation is then not begun.
    if (drawer.record.value === shown) action.hold(shown, 'CONFIRM');
  }

  /** What is explained of the report may be newer, too. */
  async function reread() {
    await drawer.reread();
    return action.reread();
  }

  async function submit(): Promise<void> {
    // Takes the report held for the question, not whatever the drawer shows by now.
    const shown = action.record.value;
    if (!shown) return;
    const { report, review } = shown;
    const saved = await work.write(() =>
      write.send({ draftId: report.id, expectedRevision: review.revision }),
    );
    // Without a saved answer the action stays held, so the dialog can check the outcome or try
    // again.
    if (!saved) return;
    action.clear();
    // The answer brings the report alone; its explanation is carried over from the one that was
    // held.
    drawer.hold({ report: saved.answer, review }, false);
    await work.settle('报告已确认');
  }
}

const agreesToFreeze = () =>
  ask(
    '人工说明尚未保存，仍要确认报告？',
    '确认后报告冻结，没有保存的说明不会进入报告，也不能再补充。',
    { autoFocusButton: 'cancel', cancelText: '返回保存', okText: '不保存，继续确认' },
  );
