import { reactive, ref } from 'vue';

import { createSalesReportDraftApi, getSalesReportOperationApi } from '@/api/agent/sales-reports';
import type { SalesReportDraft, SalesReportRequest } from '@/api/agent/sales-reports';
import { answered } from '@/api/failures/answered';
import { definiteFailureStatus, describeWriteFailure } from '@/api/failures/write-outcome';
import { keepInTab } from '@/records/writes/request-keeper';
import type { PageWork } from '@/records/desktop/use-page-work';
import { usePendingWrite } from '@/records/writes/use-pending-write';
import { useStep } from '@/records/use-step';
import { shanghaiToday } from '@/shared/date-range';

import { isReport } from './report-texts';

type Wanted = Omit<SalesReportRequest, 'idempotencyKey'>;

export type ReportGeneration = ReturnType<typeof useReportGeneration>;

/** Has the service draw up a report. The same wish goes out under the same key until it is answered. */
export function useReportGeneration(options: {
  onMade: (report: SalesReportDraft) => Promise<unknown>;
  work: PageWork;
}) {
  const { onMade, work } = options;
  const open = ref(false);
  const form = reactive(emptyForm());
  const step = useStep({ describe });
  const write = usePendingWrite<Wanted, SalesReportDraft, SalesReportDraft | undefined>({
    describe,
    kept: keepInTab('sales-report'),
    lookUp: ({ requestId }) =>
      answered(getSalesReportOperationApi(requestId), isReport).catch(unlessMissing),
    onFound: (report) => report && show(report, '已找到上次生成的报告，请核对事实后确认'),
    onSaved: (report) => show(report, '报告草稿已生成，请核对事实后确认'),
    // It may still be under way.
    progressOfReceipt: (report) => (report ? 'done' : 'running'),
    runningText: '尚未找到原操作的报告，请稍后核对；不自动新建报告。',
    send: ({ requestId, ...wanted }) =>
      answered(createSalesReportDraftApi({ ...wanted, idempotencyKey: requestId }), isReport),
    step,
  });
  // After a reload something else may be wished for; the same wish still finds its report.
  write.release();

  return { ...write, begin, clear, failure: step.failure, form, generate, open };

  function begin(): Promise<void> {
    return work.guarded(async () => {
      work.reset();
      work.report('');
      step.failure.value = '';
      if (!write.unconfirmed.value) Object.assign(form, emptyForm());
      open.value = await work.panelsReady();
    });
  }

  function clear(): void {
    open.value = false;
    step.stop();
    write.info.value = '';
  }

  async function generate(): Promise<void> {
    await write.submit({ ...form });
  }

  async function show(report: SalesReportDraft, text: string): Promise<void> {
    clear();
    work.tell(text);
    await onMade(report);
  }
}

/** The dialog itself tells that an outcome is open. */
function describe(error: unknown): string {
  return definiteFailureStatus(error) === undefined
    ? ''
    : describeWriteFailure(error, '报告未生成，请核对所选内容。');
}

function emptyForm(): Wanted {
  return { referenceDate: shanghaiToday(), reportType: 'DAILY', scope: 'SELF' };
}

/** The service knows of no report with this key. */
function unlessMissing(error: unknown): undefined {
  if (definiteFailureStatus(error) !== 404) throw error;
}
