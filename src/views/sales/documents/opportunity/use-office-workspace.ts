/*
 * Holds what the workspace of one opportunity shows and runs its reads and writes. A load fetches
 * rounds, stage documents, products and masters together and puts them into one shared value,
 * which the forms watch. Writes go through one step, and after each success everything is read
 * again before the result is told. Failure and success texts are shared by all actions, so a new
 * action clears the earlier words first. A change of opportunity or stage empties the state and
 * loads anew.
 */
import { computed, ref, shallowRef, watch } from 'vue';

import { listDocumentTemplatesApi } from '@/api/sales/contract-documents';
import type { DocumentTemplate } from '@/api/sales/contract-documents';
import {
  compareQuotationsApi,
  listQuotationsApi,
  listStageDocumentsApi,
  saveBufferAsFile,
} from '@/api/sales/sales-documents';
import type {
  ActiveProduct,
  OfficeFileFormat,
  QuotationDiff,
  QuotationSnapshot,
  StageDocument,
} from '@/api/sales/sales-documents';
import type { OpportunityStage } from '@/api/sales/opportunity-records';
import { listQuotableProducts } from '@/api/sales/quotable-products';
import { normalizeRequestError, safeServerMessage } from '@/api/failures/request-error';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { tellFailedWrite } from '@/records/writes/open-outcome';
import { useStep } from '@/records/use-step';

import { useDocumentPreview } from '../use-document-preview';

export type OfficeWorkspace = ReturnType<typeof useOfficeWorkspace>;

export interface DocumentedOpportunity {
  canEdit: boolean;
  opportunityId: string;
  opportunityName: string;
  opportunityStage: OpportunityStage;
  readOnlyReason?: null | string;
}

/**
 * One load's results, replaced as a whole. Without a comparison there were fewer than two rounds,
 * or comparing them failed.
 */
interface Written {
  comparison?: QuotationDiff;
  documents: readonly StageDocument[];
  products?: readonly ActiveProduct[];
  rounds: readonly QuotationSnapshot[];
  templates: readonly DocumentTemplate[];
}

/** What was written for an opportunity: read, looked at, fetched, and one write at a time. */
export function useOfficeWorkspace(options: {
  /** The opportunity and its attachments have changed with it. */
  onChanged: () => void;
  opportunity: Readonly<DocumentedOpportunity>;
}) {
  const { onChanged, opportunity } = options;
  const failure = ref('');
  const success = ref('');
  const forbidden = ref(false);
  const written = shallowRef<Written>();
  const describe = (error: unknown) =>
    safeServerMessage(error, '读取商机报价快照与阶段推进文档失败。');
  const reading = useStep({ describe, failure });
  const writing = useStep({ describe, failure });
  const preview = useDocumentPreview({ onFailure: (error) => tell(error, previewFault) });
  // The fallback words of the latest preview. The callback above reads them when a preview fails,
  // so show has to set them before it starts one.
  let previewFault = '';

  watch(
    () => [opportunity.opportunityId, opportunity.opportunityStage],
    () => {
      // What belongs to the earlier opportunity or stage is stopped and emptied before the new
      // load starts, so its documents are not on show while the new ones are read.
      writing.stop();
      preview.close();
      success.value = '';
      written.value = undefined;
      forbidden.value = false;
      void load();
    },
    { immediate: true },
  );

  return {
    /** What its writes run on */
    step: writing,
    busy: computed(() => reading.busy.value || writing.busy.value),
    failure,
    forbidden,
    loading: reading.busy,
    preview,
    refresh,
    reread: load,
    save,
    settle,
    show,
    success,
    write,
    writing: writing.busy,
    written,
  };

  function tell(error: unknown, fallback: string) {
    failure.value = safeServerMessage(error, fallback);
  }

  async function refresh(): Promise<void> {
    // Ignored while a read or write runs. Unlike load, it also clears the success text, which a
    // reread after a write has to keep.
    if (reading.busy.value || writing.busy.value) return;
    success.value = '';
    await load();
  }

  function load(): Promise<boolean> {
    const id = opportunity.opportunityId;
    return reading.start(
      async (isCurrent) => {
        // Rounds, documents and products must all arrive, or the load fails as a whole. Masters
        // are optional here: when their read fails, the list is just empty.
        const [rounds, documents, products, templates] = await Promise.all([
          listQuotationsApi(id),
          listStageDocumentsApi(id),
          listQuotableProducts(),
          listDocumentTemplatesApi('QUOTATION').catch(() => []),
        ]);
        // A comparison needs two rounds, so with one round no request is sent. If it fails, the
        // rounds are still shown without it.
        const comparison =
          rounds.length > 1 && isCurrent()
            ? await compareQuotationsApi(id).catch(() => undefined)
            : undefined;
        if (isCurrent()) written.value = { comparison, documents, products, rounds, templates };
      },
      (error) => {
        // A refusal with 403 is kept as a state of its own and not told as a failure text.
        if (normalizeRequestError(error).status === 403) forbidden.value = true;
        else tell(error, '读取商机报价快照与阶段推进文档失败。');
      },
    );
  }

  /** A change without a request id. */
  async function write<T>(change: {
    /** False when only the documents are other ones. */
    changesOpportunity?: boolean;
    /** Told when the service gives no reason. */
    fallback: string;
    /** What the documents say of it once they were read again; nothing when it was not done */
    reached: () => false | string;
    send: () => Promise<T>;
    text: (answer: T) => string;
  }): Promise<void> {
    if (writing.busy.value) return;
    success.value = '';
    await writing.run(
      async (isCurrent) => {
        const answer = await change.send();
        // The text is made from the answer only after the reread inside settle.
        if (isCurrent()) await settle(() => change.text(answer), change.changesOpportunity);
      },
      async (error) => {
        const words = safeServerMessage(error, change.fallback);
        const text = await tellFailedWrite(error, words, load);
        // Without a definite status the write may have been done all the same. The reread was
        // awaited just above, so reached can look for the result in the fresh documents; with a
        // definite status it is not asked.
        const reached = definiteFailureStatus(error) === undefined && change.reached();
        failure.value = reached ? '' : text;
        if (!reached) return;
        success.value = `已核对：${reached}`;
        if (change.changesOpportunity ?? true) onChanged();
      },
    );
  }

  /** After a change: reads everything again, then tells what was done. */
  async function settle(text: () => string, changesOpportunity = true): Promise<void> {
    // Taken before the reread, so that when the user has moved on meanwhile, neither the success
    // text nor onChanged follows.
    const isCurrent = writing.visit();
    await load();
    if (!isCurrent()) return;
    // Made only now, because a text may depend on the documents just read, as that of a stage
    // document does.
    success.value = text();
    if (changesOpportunity) onChanged();
  }

  function show(
    title: string,
    read: Parameters<typeof preview.show>[1],
    fallback: string,
  ): Promise<void> {
    failure.value = '';
    previewFault = fallback;
    return preview.show(title, read);
  }

  async function save(
    file: { format: OfficeFileFormat; name: string },
    read: () => Promise<ArrayBuffer>,
    fallback: string,
  ): Promise<void> {
    // A download does not mark the workspace busy. It only asks whether it still belongs to what
    // is shown before it saves the file or tells a failure.
    const isCurrent = writing.visit();
    failure.value = '';
    try {
      const bytes = await read();
      if (isCurrent()) saveBufferAsFile(bytes, file.name, file.format);
    } catch (error) {
      if (isCurrent()) tell(error, fallback);
    }
  }
}
