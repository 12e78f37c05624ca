/*
 * Has the service write documents for the stage being prepared, and shows or downloads them. A
 * generation passes through `begin`, which admits one writing at a time, then through the pending
 * write to `take`, which rereads the attachments and links the new file to the evidence. The
 * quotation code shares the same step, `begin` and texts, so documents and quotations exclude each
 * other. Previews and downloads run outside that step but report their failures in the same place.
 */
import { computed, ref, shallowRef } from 'vue';

import { safeServerMessage } from '@/api/failures/request-error';
import {
  createStageDocumentApi,
  downloadQuotationApi,
  downloadStageDocumentApi,
  previewQuotationApi,
  previewStageDocumentApi,
  saveBufferAsFile,
} from '@/api/sales/sales-documents';
import type {
  GeneratedStageDocument,
  OfficeFileFormat,
  QuotationSnapshot,
  StageDocumentFile,
  StageDocumentRequest,
} from '@/api/sales/sales-documents';
import type { OpportunityRecord, OpportunityStage } from '@/api/sales/opportunity-records';
import type { PageWork } from '@/records/desktop/use-page-work';
import { usePendingWrite } from '@/records/writes/use-pending-write';
import { useStep } from '@/records/use-step';

// Not by the folder's index, which would fetch every document screen with the list.
import { useDocumentPreview } from '../documents/use-document-preview';
import type { StageChangeDraft } from './use-stage-change';

export type StageDocuments = ReturnType<typeof useStageDocuments>;

/** What the service can write for a stage, by the stage that is to be entered. */
const STAGE_DRAFTS: Readonly<
  Partial<Record<OpportunityStage, { includeXlsx: boolean; label: string }>>
> = {
  QUALIFICATION: { includeXlsx: true, label: 'AI创建需求确认清单 (.xlsx)' },
  PROPOSAL: { includeXlsx: false, label: 'AI创建方案书 (.docx)' },
  NEGOTIATION: { includeXlsx: true, label: 'AI创建谈判备忘录 (.docx)' },
  WON: { includeXlsx: false, label: 'AI创建赢单交付交接单 (.docx)' },
  LOST: { includeXlsx: false, label: 'AI创建失单复盘报告 (.docx)' },
};

/** The documents that the service writes while a stage is prepared; one at a time. */
export function useStageDocuments(options: {
  record: { value: OpportunityRecord | undefined };
  stage: StageChangeDraft;
  work: PageWork;
}) {
  const { record, stage, work } = options;
  const { evidence, reason, target } = stage;
  // The step has no words of its own for an error; they come from the `describe` given to the
  // pending write below.
  const step = useStep({ describe: () => '' });
  const { failure } = step;
  // Left standing when the writing ends. `running` reads it only while the step is busy, so an old
  // key does no harm.
  const started = ref<'' | 'QUOTATION' | OpportunityStage>('');
  /** What is being written */
  const running = computed(() => (step.busy.value ? started.value : ''));
  const success = ref('');
  const writing = usePendingWrite({
    describe: (error) => safeServerMessage(error, 'AI生成阶段推进文档失败，请稍后重试。'),
    onSaved: (written: GeneratedStageDocument, { stageCode }) => take(stageCode, written),
    reread,
    send: (wanted: StageDocumentRequest) =>
      createStageDocumentApi(record.value?.opportunity.id ?? '', wanted),
    step,
  });
  const draft = computed(() => (target.value ? STAGE_DRAFTS[target.value] : undefined));
  const latest = shallowRef<GeneratedStageDocument>();
  const preview = useDocumentPreview({
    onFailure: (error) => fail(error, previewFault),
  });
  // Shared by both kinds of preview and set just before each one opens. The failure handler reads
  // it when something fails, so the text fits the preview asked for last.
  let previewFault = '';

  return {
    begin,
    clear,
    clearTexts,
    download,
    downloadQuotation,
    draft,
    failure,
    generate,
    latest,
    preview,
    reread,
    running,
    show,
    showQuotation,
    step,
    success,
  };

  // Stops the step and discards the pending write before emptying the texts and the result.
  function clear() {
    step.stop();
    writing.discard();
    latest.value = undefined;
    preview.close();
    clearTexts();
  }

  function clearTexts() {
    failure.value = '';
    success.value = '';
  }

  function fail(error: unknown, fallback: string) {
    failure.value = safeServerMessage(error, fallback);
  }

  /** One thing is written at a time. */
  function begin(key: 'QUOTATION' | OpportunityStage): boolean {
    // A refused call changes nothing, so the key and the texts of the writing under way stay as
    // they are.
    if (step.busy.value || work.busy.value || work.blocked.value) return false;
    started.value = key;
    clearTexts();
    return true;
  }

  /** What is written is among the attachments. */
  function reread(): Promise<void> {
    // The visit is taken at the time of the call, so files that arrive after the step was stopped
    // are not put into the draft.
    return stage.readFiles(record.value?.opportunity.id ?? '', step.visit());
  }

  async function generate(): Promise<void> {
    const stageCode = target.value;
    const wanted = draft.value;
    // `begin` has to come last: it sets the key and clears the texts, which must not happen when
    // there is nothing to generate.
    if (!record.value || !stageCode || !wanted || !begin(stageCode)) return;
    const generationNote = noteFor(stageCode);
    await writing.submit({
      includeXlsx: wanted.includeXlsx,
      stageCode,
      ...(generationNote && { generationNote }),
    });
  }

  function noteFor(stageCode: OpportunityStage): string {
    // Only these two stages have details of their own; blank details fall back to the reason. For
    // QUALIFICATION with details of spaces and the reason " 预算 ", the note is "预算"; for PROPOSAL
    // it is the trimmed reason from the start.
    const own = { NEGOTIATION: evidence.negotiationDetails, QUALIFICATION: evidence.demandDetails };
    const details = stageCode in own ? own[stageCode as keyof typeof own] : '';
    return details.trim() || reason.value.trim();
  }

  async function take(stageCode: OpportunityStage, written: GeneratedStageDocument) {
    // Taken before the reread, so that a draft cleared meanwhile gets neither the link nor the
    // success text.
    const isCurrent = step.visit();
    await reread();
    if (!isCurrent()) return;
    const { companionXlsx, docx, versionNo } = written;
    // The workbook is preferred where there is one. For QUALIFICATION its id becomes the demand
    // file, while PROPOSAL links the docx in any case. Other stages get the document archived
    // without a link in the evidence.
    const shown = companionXlsx ?? docx;
    const linked = stageCode === 'QUALIFICATION' || stageCode === 'PROPOSAL';
    if (stageCode === 'QUALIFICATION') evidence.demandFileId = shown.recordFileId;
    if (stageCode === 'PROPOSAL') evidence.solutionFileId = docx.recordFileId;
    latest.value = written;
    success.value = `已AI生成并归档：${shown.filename}（V${versionNo}）${linked ? '，已自动关联至当前阶段附件' : ''}。`;
  }

  function show(file: StageDocumentFile): Promise<void> {
    const id = record.value?.opportunity.id ?? '';
    previewFault = '读取阶段文档预览失败。';
    return preview.show(`阶段文档在线预览 · ${file.filename}`, () =>
      previewStageDocumentApi(id, file.id),
    );
  }

  function showQuotation({ id, xlsxFilename = '' }: QuotationSnapshot): Promise<void> {
    const opportunityId = record.value?.opportunity.id ?? '';
    previewFault = '读取报价单预览失败。';
    return preview.show(`报价单在线预览 · ${xlsxFilename}`, () =>
      previewQuotationApi(opportunityId, id),
    );
  }

  function download({ fileFormat, filename, id }: StageDocumentFile): Promise<void> {
    // The id of the document is bound here, while `save` supplies that of the opportunity.
    return save(
      (opportunityId) => downloadStageDocumentApi(opportunityId, id),
      { fileFormat, filename },
      '下载阶段文档失败。',
    );
  }

  function downloadQuotation({ id, xlsxFilename = '报价单.xlsx' }: QuotationSnapshot) {
    return save(
      (opportunityId) => downloadQuotationApi(opportunityId, id),
      { fileFormat: 'XLSX', filename: xlsxFilename },
      '下载报价单失败。',
    );
  }

  async function save(
    read: (opportunityId: string) => Promise<ArrayBuffer>,
    { fileFormat, filename }: { fileFormat: OfficeFileFormat; filename: string },
    fallback: string,
  ): Promise<void> {
    // A download is tied to the page and not to the writing step, so it can run beside a
    // generation. Once the page has moved on, neither the file nor a failure is brought up.
    const isCurrent = work.isCurrent();
    try {
      const bytes = await read(record.value?.opportunity.id ?? '');
      if (isCurrent()) saveBufferAsFile(bytes, filename, fileFormat);
    } catch (error) {
      if (isCurrent()) fail(error, fallback);
    }
  }
}
