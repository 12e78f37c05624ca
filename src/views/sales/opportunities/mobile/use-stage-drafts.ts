/*
 * Has the service write stage documents and keeps the state that drafts share: what is running,
 * the notice and, in files, the failure text. write collects the note, sends the request through
 * run and hands the answer to take, which either fills the solution slot or lists the files for
 * download. run is also open to other jobs, such as the quotation draft, and lets one through at a
 * time. The stage watcher clears both texts when another stage is chosen.
 */
import { onBeforeUnmount, ref, shallowRef, watch } from 'vue';

import { describeMobileReadFailure } from '@/api/failures/mobile-failure';
import { REQUEST_FAILURE_TEXTS, safeServerMessage } from '@/api/failures/request-error';
import { definiteFailureStatus, isClosedNow } from '@/api/failures/write-outcome';
import { createStageDocumentApi } from '@/api/sales/sales-documents';
import type { GeneratedStageDocument, StageDocumentRequest } from '@/api/sales/sales-documents';
import type { OpportunityRecord } from '@/api/sales/opportunity-records';
import { tellFailedWrite } from '@/records/writes/open-outcome';
import { useOpenRequest } from '@/records/writes/use-open-request';

import type { StageFormModel } from './stage-form';
import type { StageFiles } from './use-stage-files';

export type StageDrafts = ReturnType<typeof useStageDrafts>;

type DocumentDraft = 'NEGOTIATION' | 'QUALIFICATION' | 'solutionFileId';
type DraftKey = 'quotationFileId' | 'revisedQuotationFileId' | DocumentDraft;

interface DraftFile {
  fileId: string;
  filename: string;
  label: string;
}

/** What the service writes for a stage; one at a time, and never again by itself. */
export function useStageDrafts(options: {
  files: StageFiles;
  model: StageFormModel;
  /** Fails once the opportunity takes no changes of the user any more. */
  readOpen: () => Promise<unknown>;
  record: { value: OpportunityRecord };
}) {
  const { files, model, readOpen, record } = options;
  const running = ref<'' | DraftKey>('');
  const notice = ref('');
  /** For the customer to confirm, or to send to */
  const written = shallowRef<Partial<Record<'NEGOTIATION' | 'QUALIFICATION', DraftFile[]>>>({});
  const request = useOpenRequest({
    send: ({ opportunityId, ...wanted }: StageDocumentRequest & { opportunityId: string }) =>
      createStageDocumentApi(opportunityId, wanted),
  });
  // A request can outlive the component; jobs ask for this through isHere before they touch the
  // form.
  let closed = false;
  onBeforeUnmount(() => (closed = true));
  // Said of what the stage left behind asks for
  watch(
    () => model.stage,
    () => {
      notice.value = '';
      files.failure.value = '';
    },
  );

  return { noteFor, notice, run, running, write, written };

  /** Runs one draft; what it throws is told in the place of the files' own failures. */
  async function run(key: DraftKey, job: (isHere: () => boolean) => Promise<void>): Promise<void> {
    if (running.value || files.queue.busy.value) return;
    running.value = key;
    notice.value = '';
    files.failure.value = '';
    try {
      await job(() => !closed);
    } catch (error) {
      const text = await tellFailedWrite(error, await reasonOf(error), files.reread);
      if (!closed) files.failure.value = text;
    } finally {
      // Freed even after a failure, or no further draft could start.
      running.value = '';
    }
  }

  async function reasonOf(error: unknown): Promise<string> {
    const { message, situation } = describeMobileReadFailure(error);
    if (situation === 'business-rejected') return safeServerMessage(error, message);
    // The right to change an opportunity goes with its owner, who may be another by now.
    if (![403, 404].includes(definiteFailureStatus(error) ?? 0)) return message;
    // An opportunity that is still open gives false; a failed read is judged by isClosedNow. So a
    // 403 or 404 is told as lost editing rights only if this second read bears that out.
    const gone = await readOpen().then(() => false, isClosedNow);
    return gone ? REQUEST_FAILURE_TEXTS.noLongerEditable : message;
  }

  function write(key: DocumentDraft): Promise<void> {
    return run(key, async (isHere) => {
      const { opportunity } = record.value;
      const generationNote = noteFor(key);
      const answer = await request.sendAgain({
        includeXlsx: key === 'QUALIFICATION',
        opportunityId: opportunity.id,
        stageCode: model.stage || opportunity.stage,
        ...(generationNote && { generationNote }),
      });
      // Checked before and after the files are read, as the form can close during either wait.
      if (!isHere()) return;
      await files.reread();
      if (isHere()) take(key, answer);
    });
  }

  function noteFor(key: DocumentDraft): string {
    const { demandDetails, negotiationDetails, reason } = model;
    // The first text wins unless it is blank: a solution draws on the reason before the demand, a
    // demand document the other way round. Two blank texts give '', and write then sends no note.
    const [first, second] = {
      NEGOTIATION: [negotiationDetails, reason],
      QUALIFICATION: [demandDetails, reason],
      solutionFileId: [reason, demandDetails],
    }[key] as [string, string];
    return first.trim() || second.trim();
  }

  function take(key: DocumentDraft, { companionXlsx, docx, versionNo }: GeneratedStageDocument) {
    const names = [docx.filename, companionXlsx?.filename].filter(Boolean).join(' + ');
    // A solution goes straight into its slot; the other two are for the customer first, so they
    // are just offered for download and demandFileId stays as it is.
    if (key === 'solutionFileId') {
      if (docx.recordFileId) model.solutionFileId = docx.recordFileId;
      notice.value = `已AI生成并自动填入方案附件：${names}（V${versionNo}），可直接点击下方“下载”发给客户。`;
      return;
    }
    const demand = key === 'QUALIFICATION';
    const docxLabel = demand ? '下载客户需求确认书 (.docx)' : '下载谈判备忘录 (.docx)';
    // A file without an id cannot be downloaded and is left out. QUALIFICATION with a document and
    // a spreadsheet gives two entries, NEGOTIATION one at most.
    const found = [
      { file: docx, label: docxLabel },
      { file: demand ? companionXlsx : undefined, label: '下载需求确认清单 (.xlsx)' },
    ].flatMap(({ file, label }) =>
      file?.recordFileId ? [{ fileId: file.recordFileId, filename: file.filename, label }] : [],
    );
    // A new object, because a shallowRef does not notice a change inside the old one; files
    // written for the other key stay.
    written.value = { ...written.value, [key]: found };
    notice.value = demand
      ? `已AI生成需求评估草稿（V${versionNo}）：请先下载核对并发给客户确认，收到客户确认件后在下方“需求确认单”上传。`
      : `已AI生成谈判备忘录：${names}（V${versionNo}），可立即下载发给客户核对。`;
  }
}
