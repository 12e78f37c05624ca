/*
 * Manages the generated documents of one contract while its dialog is open. Opening it or changing
 * the contract resets the state and loads templates and documents; the version in view then
 * decides which files are previewed, downloaded or taken as parent. Generating goes through a
 * pending write, which either shows the new version or, when the outcome is unclear, looks for it
 * in a fresh list. Answers are checked for being current after awaits, because the contract or
 * version may have changed meanwhile.
 */
import { computed, reactive, ref, shallowRef, watch } from 'vue';

import type { DocumentPreviewResult } from '@/api/document-preview';
import { safeServerMessage } from '@/api/failures/request-error';
import { BUYER_FACTS, labelledValue, missingFactsOf } from '@/api/sales/buyer-facts';
import {
  downloadContractDocumentApi,
  generateContractDocumentsApi,
  listContractDocumentsApi,
  listDocumentTemplatesApi,
  previewContractDocumentApi,
} from '@/api/sales/contract-documents';
import type {
  ContractDocumentGeneration,
  ContractFileFormat,
  DocumentTemplate,
  GeneratedContractDocument,
} from '@/api/sales/contract-documents';
import { saveBufferAsFile } from '@/api/sales/sales-documents';
import { useObjectUrl } from '@/records/use-object-url';
import { usePendingWrite } from '@/records/writes/use-pending-write';

import { useOrderedSteps } from '../ordered-steps';
import { emptyBuyerFacts, emptyClauses, emptyTerms, generationOf } from './generation-form';

export type ContractDocuments = ReturnType<typeof useContractDocuments>;

/** The versions of one contract's documents: read, previewed, fetched and written anew. */
export function useContractDocuments(options: {
  canGenerate: () => boolean;
  contractId: () => string;
  onGenerated: (versionNo: number) => void;
  open: () => boolean;
}) {
  const { canGenerate, contractId, onGenerated, open } = options;
  const steps = useOrderedSteps();
  const { answers, failure, success } = steps;
  // Reading and generating are two kinds of step, each with a busy state of its own, while failure
  // and success are shared.
  const { busy: loading, run: read } = steps.kind();
  const { busy: generating, step } = steps.kind();
  const downloading = ref<ContractFileFormat>();
  const tab = ref<ContractFileFormat>('DOCX');
  const formShown = ref(false);
  const templates = shallowRef<readonly DocumentTemplate[]>([]);
  const documents = shallowRef<readonly GeneratedContractDocument[]>();
  const version = ref(0);
  const text = shallowRef<DocumentPreviewResult>();
  const sheets = shallowRef<DocumentPreviewResult>();
  const pdf = useObjectUrl();
  /** The seller outlasts the dialog: it is the same on the next contract. */
  const terms = reactive(emptyTerms());
  // Unlike the seller, the buyer's facts are emptied for each contract.
  const buyer = reactive(emptyBuyerFacts());
  const buyerAsked = ref(false);

  // A version has a file for each format, so its number repeats: 2, 2, 2, 1 becomes 2, 1. The
  // order of the list is kept, and the code below takes the first number as the latest.
  const versions = computed(() => [
    ...new Set((documents.value ?? []).map(({ versionNo }) => versionNo)),
  ]);
  const missing = computed(() => missingFactsOf(text.value?.preview ?? undefined));

  const { discard, submit } = usePendingWrite({
    describe: (error) => safeServerMessage(error, '生成购买合同文档失败，请核对必填项与权限。'),
    info: success,
    onSaved: showGenerated,
    reread: lookForVersion,
    // The contract is asked for at the moment of sending, not at set-up.
    send: (generation: ContractDocumentGeneration) =>
      generateContractDocumentsApi(contractId(), generation),
    step,
  });

  watch([open, contractId], restart, { immediate: true });
  // The PDF is fetched only once its tab is in view. Loading is watched too, because a change of
  // version clears the PDF, and the new one can be fetched only when the reading is over.
  watch([tab, loading], () => {
    if (tab.value === 'PDF' && !loading.value) void showPdf();
  });

  return {
    buyer,
    buyerAsked,
    documents,
    download,
    downloading,
    failure,
    fileOf,
    formShown,
    generate,
    generating,
    load,
    loading,
    missing,
    pdfUrl: pdf.url,
    sheets,
    success,
    switchTo,
    tab,
    templates,
    terms,
    text,
    version,
    versions,
  };

  function restart() {
    // Running steps are stopped before the state is emptied, so their late answers do not fill it
    // again.
    steps.stop();
    discard();
    pdf.clear();
    downloading.value = undefined;
    tab.value = 'DOCX';
    formShown.value = false;
    templates.value = [];
    documents.value = undefined;
    version.value = 0;
    text.value = undefined;
    sheets.value = undefined;
    buyerAsked.value = false;
    Object.assign(buyer, emptyBuyerFacts());
    Object.assign(terms, emptyClauses());
    if (open() && contractId()) void load();
  }

  function load(): Promise<boolean> {
    const id = contractId();
    return read('读取合同办公文档信息失败。', async (isCurrent) => {
      const [offered, written] = await Promise.all([
        listDocumentTemplatesApi('PURCHASE_CONTRACT'),
        listContractDocumentsApi(id),
      ]);
      if (!isCurrent()) return;
      templates.value = offered;
      documents.value = written;
      // A default template counts only when it is published and has an id; otherwise the choice
      // stays empty and is sent as null.
      const chosen = offered.find(
        (template) => template.isDefault && template.templateState === 'PUBLISHED' && template.id,
      );
      terms.templateId = chosen?.id ?? '';
      // The first document decides the version in view. An empty list gives 0, and the form then
      // opens at once for those who may generate.
      version.value = written[0]?.versionNo ?? 0;
      formShown.value = version.value === 0 && canGenerate();
      await readVersion(isCurrent);
    });
  }

  function fileOf(format: ContractFileFormat): GeneratedContractDocument | undefined {
    return documents.value?.find(
      ({ fileFormat, versionNo }) => versionNo === version.value && fileFormat === format,
    );
  }

  async function readVersion(isCurrent: () => boolean): Promise<void> {
    // The PDF of the former version goes first, so it is not taken for the one now in view.
    pdf.clear();
    const previewOf = (format: ContractFileFormat) => {
      const file = fileOf(format);
      // A format without a file gives undefined, which Promise.all passes through, so the other
      // preview is still read.
      return file && previewContractDocumentApi(contractId(), file.id);
    };
    const [docx, xlsx] = await Promise.all([previewOf('DOCX'), previewOf('XLSX')]);
    if (!isCurrent()) return;
    text.value = docx;
    sheets.value = xlsx;
    const preview = docx?.preview;
    if (!preview || !canGenerate()) return;
    // Only empty fields are filled from the preview: what the user has typed wins over the text of
    // the document.
    for (const { field, label } of BUYER_FACTS) buyer[field] ||= labelledValue(preview, label);
    buyerAsked.value = missing.value.length > 0;
  }

  async function switchTo(wanted: number): Promise<void> {
    if (wanted === version.value) return;
    // The version is set before the reading starts, because fileOf looks up the files by it.
    version.value = wanted;
    await read('切换合同版本预览失败。', readVersion);
  }

  async function generate(): Promise<void> {
    const id = contractId();
    if (!id) return;
    // The latest number is kept from before the write, to tell afterwards whether a version was
    // added. With no documents it is 0.
    const [before = 0] = versions.value;
    // The DOCX of the version in view becomes the parent of the new one; null means there is none.
    const done = await submit(generationOf(terms, buyer, fileOf('DOCX')?.id ?? null));
    // With 2 before and 3 now, a write that was not confirmed did arrive, and the message below
    // says so. With 2 both times the function ends, leaving the failure in view.
    const [latest = 0] = versions.value;
    // Only the answer was lost, and the new version is in view by now.
    if (done || latest <= before || id !== contractId()) return;
    failure.value = '';
    success.value = `未收到生成回执，已核对并载入新版本 V${latest}，请确认内容后使用。`;
    onGenerated(latest);
  }

  async function showGenerated({ versionNo }: { versionNo: number }): Promise<void> {
    // The turn is taken before the list is read, so a restart during the reading keeps this
    // version out of the new state.
    const isCurrent = answers.current();
    const done = `已生成 V${versionNo} 购买合同（.docx）、明细附表（.xlsx）与签章版（.pdf）`;
    success.value = `${done}。`;
    formShown.value = false;
    buyerAsked.value = false;
    tab.value = 'DOCX';
    // The caller hears of the version before the list is read again, so a failed reading does not
    // hide that it was written.
    onGenerated(versionNo);
    try {
      const written = await listContractDocumentsApi(contractId());
      if (!isCurrent()) return;
      documents.value = written;
      // The version follows the new list and precedes readVersion, which finds its files through
      // both.
      version.value = versionNo;
      await readVersion(isCurrent);
    } catch (error) {
      // Nothing is written again on top of versions that are out of date.
      if (isCurrent()) documents.value = text.value = undefined;
      // The error is passed on, so the caller does not take the failed reading for a success.
      throw error;
    }
    // The text now belongs to the new version, so the longer message appears only if that
    // version's own check passed.
    if (isCurrent() && text.value?.compliance?.passed) {
      success.value = `${done}，大小写金额及法务条款校验通过。`;
    }
  }

  /** What was typed stays open unless the version is there after all. */
  async function lookForVersion(): Promise<boolean> {
    const [latest] = versions.value;
    const stands = await load();
    // Loading closes the form when a version exists. If the first number is the same as before,
    // nothing new was found and the form opens again with the typed input.
    if (versions.value[0] === latest) formShown.value = true;
    return stands;
  }

  async function showPdf(): Promise<void> {
    const file = fileOf('PDF');
    // Without a PDF file there is nothing to fetch, and one already shown is not fetched twice.
    if (!file || pdf.url.value) return;
    const isCurrent = answers.current();
    try {
      const bytes = await downloadContractDocumentApi(contractId(), file.id);
      if (isCurrent()) pdf.show(bytes, 'application/pdf');
    } catch (error) {
      if (isCurrent()) failure.value = safeServerMessage(error, '加载 PDF 版式预览失败。');
    }
  }

  async function download(format: ContractFileFormat): Promise<void> {
    const file = fileOf(format);
    const id = contractId();
    // One download runs at a time; a further call during it is ignored.
    if (downloading.value || !file) return;
    downloading.value = format;
    failure.value = '';
    try {
      saveBufferAsFile(await downloadContractDocumentApi(id, file.id), file.filename, format);
    } catch (error) {
      // The message appears only while the same contract is still open, so it does not turn up
      // under another one.
      if (id === contractId() && open()) {
        failure.value = safeServerMessage(error, '下载办公文档失败，请稍后重试。');
      }
    } finally {
      downloading.value = undefined;
    }
  }
}
