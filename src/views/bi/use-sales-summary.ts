/*
 * Prepares sales summary documents, has them generated, and lists, previews and downloads them.
 * Each change of `about.open` resets the form, the list and running work, and an opening then
 * reads the list. `generate` checks the form and hands the request to the pending write; once that
 * is saved, the list is read again before success is told, because the wording depends on what it
 * says. Reading and writing are separate steps with one shared `failure` text.
 */
import { computed, reactive, ref, shallowRef, watch } from 'vue';

import type { BiScope } from '@/api/bi/bi-analytics';
import {
  createBiSummaryDocumentApi,
  downloadBiSummaryDocumentApi,
  listBiSummaryDocumentsApi,
  previewBiSummaryDocumentApi,
} from '@/api/bi/summary-documents';
import type {
  BiSummaryDocument,
  BiSummaryRequest,
  BiSummaryGeneration,
  FrozenMetric,
} from '@/api/bi/summary-documents';
import { summaryFaults } from '@/api/bi/summary-rules';
import { safeServerMessage } from '@/api/failures/request-error';
import { saveBufferAsFile } from '@/api/sales/sales-documents';
import { preferences } from '@/framework/preferences';
import { usePendingWrite } from '@/records/writes/use-pending-write';
import { useStep } from '@/records/use-step';
import { filledLines } from '@/shared/filled-lines';
import { sameContent } from '@/shared/same-content';
import { useDocumentPreview } from '@/views/sales/documents';

/** As the user has set it, in as many characters as a title takes */
const usualTitle = () => preferences.extension.reportTitle.trim().slice(0, 160);

export interface SummaryAbout {
  /** The user may have the whole tenant summed up. */
  canTenantScope: boolean;
  currency: string;
  /** The day after the last one */
  endDate: string;
  open: boolean;
  scope: BiScope;
  startDate: string;
}

export interface SummaryForm {
  endDateExclusive: string;
  /** Line by line, as are the risks */
  highlights: string;
  reportTitle: string;
  risks: string;
  scope: BiSummaryRequest['scope'];
  startDate: string;
}

/** Summaries of the sales figures: what the next one is about, and those written so far. */
export function useSalesSummary(about: Readonly<SummaryAbout>) {
  const failure = ref('');
  const success = ref('');
  const documents = shallowRef<readonly BiSummaryDocument[]>();
  /** The figures of the batch just written */
  const frozen = shallowRef<readonly FrozenMetric[]>([]);
  const form = reactive(emptyForm());
  /** Faults show once somebody has tried to generate. */
  const tried = ref(false);
  const faults = computed((): ReturnType<typeof summaryFaults> => {
    // Before the first attempt there are no faults at all. The period fault is taken out under its
    // own name, so that it can be held back below.
    const { endDateExclusive: period, ...lines } = tried.value ? summaryFaults(requestOf()) : {};
    // A day that is missing is the service's to ask for.
    const dated = form.startDate && form.endDateExclusive;
    // With one of the two days empty the period fault is dropped and the request goes out without
    // that day; faults of the other fields remain.
    return dated && period ? { ...lines, endDateExclusive: period } : lines;
  });
  /** What the batch just written was about */
  const written = shallowRef<SummaryForm>();

  const telling = (fallback: string) => (error: unknown) => safeServerMessage(error, fallback);
  const reading = useStep({ describe: telling('读取阶段销售总结报告列表失败。'), failure });
  const writing = useStep({ describe: telling('生成阶段销售总结报告失败。'), failure });
  const preview = useDocumentPreview({
    onFailure(error) {
      failure.value = safeServerMessage(error, '读取销售总结报告在线预览失败。');
    },
  });
  const generation = usePendingWrite({
    describe: telling('生成阶段销售总结报告失败。'),
    info: success,
    async onSaved(answer: BiSummaryGeneration) {
      frozen.value = answer.frozenMetrics ?? [];
      // A copy, since the form goes on changing. `dirty` compares against it, so that a form just
      // written no longer counts as unsaved.
      written.value = { ...form };
      // Taken before the list is read: if the dialog begins anew meanwhile, the success of the
      // earlier batch is not told in it.
      const isCurrent = writing.visit();
      await load();
      if (isCurrent()) success.value = toldOf(answer);
    },
    reread: load,
    send: (request: BiSummaryRequest) => createBiSummaryDocumentApi(request),
    step: writing,
  });

  // Runs at once as well, so a dialog created open gets its list without a change of `open`.
  watch(() => about.open, begin, { immediate: true });

  // For `dirty`, changed days or scope alone do not count; it takes some text in the highlights or
  // risks, or a title other than the usual one.
  return {
    dirty: computed(
      () =>
        (form.highlights !== '' || form.risks !== '' || form.reportTitle !== usualTitle()) &&
        !sameContent({ ...form }, written.value),
    ),
    documents,
    download,
    failure,
    faults,
    form,
    frozen,
    generate,
    load,
    loading: reading.busy,
    preview,
    show: ({ filename, id }: BiSummaryDocument) => {
      failure.value = '';
      return preview.show(`销售总结报告预览 · ${filename}`, () => previewBiSummaryDocumentApi(id));
    },
    success,
    writing: writing.busy,
  };

  // TENANT needs both the right to it and a page that shows the tenant; any other case starts with
  // SELF.
  function emptyForm(): SummaryForm {
    return {
      endDateExclusive: about.endDate,
      highlights: '',
      reportTitle: usualTitle(),
      risks: '',
      scope: about.canTenantScope && about.scope === 'TENANT' ? 'TENANT' : 'SELF',
      startDate: about.startDate,
    };
  }

  /** Each opening begins anew. */
  function begin(): void {
    // Running work is ended first, so that a late answer does not fill the state emptied below.
    reading.stop();
    writing.stop();
    generation.discard();
    preview.close();
    documents.value = undefined;
    frozen.value = [];
    tried.value = false;
    // Assigned into the same reactive object, which the caller already holds.
    Object.assign(form, emptyForm());
    if (about.open) void load();
  }

  function load(): Promise<boolean> {
    return reading.start(async (isCurrent) => {
      const listed = await listBiSummaryDocumentsApi();
      // An overtaken read leaves the list of the newer one alone.
      if (isCurrent()) documents.value = listed;
    });
  }

  async function generate(): Promise<void> {
    // Set before the faults are read, as they are empty until then.
    tried.value = true;
    failure.value = '';
    success.value = '';
    if (Object.keys(faults.value).length === 0) await generation.submit(requestOf());
  }

  // Empty days and a blank title are left out rather than sent as empty text: a title of two
  // spaces trims to nothing and gives no `reportTitle` key. A blank currency becomes CNY.
  function requestOf(): Omit<BiSummaryRequest, 'requestId'> {
    const { endDateExclusive, highlights, risks, scope, startDate } = form;
    const reportTitle = form.reportTitle.trim();
    return {
      currency: about.currency.trim() || 'CNY',
      ...(endDateExclusive && { endDateExclusive }),
      executiveHighlights: filledLines(highlights),
      ...(reportTitle && { reportTitle }),
      riskAndActions: filledLines(risks),
      scope,
      ...(startDate && { startDate }),
    };
  }

  /** That the check was passed is said only once the list tells so of both files. */
  function toldOf({ docx, reportCode, xlsx }: BiSummaryGeneration): string {
    // Both files must be listed under their names with `compliancePassed`. If the list could not
    // be read, `documents` may be undefined; that counts as not passed, and the text says the
    // check is still open.
    const passed = [docx, xlsx].every(({ filename }) =>
      documents.value?.some((listed) => listed.filename === filename && listed.compliancePassed),
    );
    const check = passed ? '，零数值幻觉校验通过' : '，数值校验待核对';
    return `已基于权威冻结指标池生成销售总结报告 ${reportCode}（${docx.filename} + ${xlsx.filename}）${check}。`;
  }

  async function download({ fileFormat, filename, id }: BiSummaryDocument): Promise<void> {
    // Visits the reading step instead of starting it. If the dialog is reset before the bytes
    // arrive, neither a file is saved nor a failure shown.
    const isCurrent = reading.visit();
    failure.value = '';
    try {
      const bytes = await downloadBiSummaryDocumentApi(id);
      if (isCurrent()) saveBufferAsFile(bytes, filename, fileFormat);
    } catch (error) {
      if (isCurrent()) failure.value = safeServerMessage(error, '下载销售总结文档失败。');
    }
  }
}
