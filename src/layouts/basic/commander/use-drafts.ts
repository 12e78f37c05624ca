/*
 * Previews, downloads and withdraws the documents behind the draft receipts of the session on
 * show. The kind of a receipt decides which ids are taken from it and which API is called, with
 * the quotation as the case that remains. Reads report their failure straight to the session's
 * failure text, whereas a withdrawal goes through work.attempt(), which reads the session again so
 * that its receipts can tell the outcome.
 */
import { computed, ref, shallowRef } from 'vue';
import { useRoute } from 'vue-router';

import { withdrawCommanderDraftApi } from '@/api/agent/commander';
import type { DraftReceipt } from '@/api/agent/commander';
import {
  downloadQuotationApi,
  downloadRequirementDocumentApi,
  downloadStageDocumentApi,
  listStageDocumentsApi,
  previewQuotationApi,
  previewRequirementDocumentApi,
  previewStageDocumentApi,
  saveBufferAsFile,
} from '@/api/sales/sales-documents';
import { refreshOpenPage } from '@/records/page-bridge';
// Not by the folder's index, which would fetch every document screen with the dock.
import { useDocumentPreview } from '@/views/sales/documents/use-document-preview';

import { documentKindOf, quotationIds, requirementIds, stageIds } from './draft-documents';
import type { CommanderWork } from './use-commander-session';

export type Drafts = ReturnType<typeof useDrafts>;
export type DownloadFormat = 'csv' | 'docx' | 'xlsx';

/** The records that the agent created: shown, fetched as files, withdrawn. */
export function useDrafts(work: CommanderWork) {
  const { failure, notice, session } = work;
  const route = useRoute();
  /** The receipt that is being withdrawn */
  const withdrawing = ref('');
  /** The file that is being fetched, by receipt and format */
  const downloading = ref('');
  const previewed = shallowRef<DraftReceipt>();
  const contract = shallowRef<DraftReceipt>();
  const preview = useDocumentPreview({
    onFailure: (error) => work.fail(error, '读取生成的文档在线预览失败'),
  });

  return {
    contract,
    downloadGeneratedDocument,
    downloading,
    preview,
    previewed,
    receipts: computed(() => session.value?.draftReceipts ?? []),
    previewGeneratedDocument,
    withdrawDraftReceipt,
    withdrawing,
  };

  function previewGeneratedDocument(receipt: DraftReceipt): void {
    const kind = documentKindOf(receipt);
    failure.value = '';
    // A contract isn't fetched here: its receipt is only handed out through the contract ref, and
    // the preview stays as it was.
    if (kind === 'contract') {
      contract.value = receipt;
      return;
    }
    previewed.value = receipt;
    void preview.show(`文档在线预览 · ${receipt.summary}`, () => {
      if (kind === 'requirements') {
        const { customer, document } = requirementIds(receipt);
        return previewRequirementDocumentApi(customer, document);
      }
      if (kind === 'stage') {
        const ids = stageIds(receipt);
        return previewStageDocumentApi(ids.opportunity, ids.preview);
      }
      const { opportunity, snapshot } = quotationIds(receipt);
      return previewQuotationApi(opportunity, snapshot);
    });
  }

  async function downloadGeneratedDocument(
    receipt: DraftReceipt,
    format: DownloadFormat,
  ): Promise<void> {
    // One download runs at a time over all receipts, and a second request is dropped without a
    // message. The format in the key tells apart two files of one receipt.
    if (downloading.value) return;
    downloading.value = `${receipt.receiptId} ${format}`;
    failure.value = '';
    try {
      await fetchFile(receipt, format);
    } catch (error) {
      work.fail(error, '下载已生成的文档失败');
    } finally {
      downloading.value = '';
    }
  }

  async function fetchFile(receipt: DraftReceipt, format: DownloadFormat): Promise<void> {
    const kind = documentKindOf(receipt);
    if (kind === 'requirements') {
      const { customer, document } = requirementIds(receipt);
      // There is no text document of this kind, so docx falls back to xlsx.
      const wanted = format === 'csv' ? 'csv' : 'xlsx';
      const bytes = await downloadRequirementDocumentApi(customer, document, wanted);
      const type = wanted === 'csv' ? 'CSV' : 'XLSX';
      saveBufferAsFile(bytes, `需求确认清单.${wanted}`, type);
    } else if (kind === 'stage') {
      await fetchStageFile(receipt, format);
    } else {
      const { opportunity, snapshot } = quotationIds(receipt);
      const bytes = await downloadQuotationApi(opportunity, snapshot);
      saveBufferAsFile(bytes, '正式产品报价单.xlsx', 'XLSX');
    }
  }

  async function fetchStageFile(receipt: DraftReceipt, format: DownloadFormat): Promise<void> {
    const { excel, opportunity, word } = stageIds(receipt);
    // Here csv and docx both lead to the text document; only xlsx asks for the sheet.
    if (format !== 'xlsx') {
      const bytes = await downloadStageDocumentApi(opportunity, word);
      return saveBufferAsFile(bytes, '商机阶段推进文档.docx', 'DOCX');
    }
    // The list of documents is read only when the receipt names no sheet itself.
    const document = excel || (await findSheet(opportunity, receipt.targetId));
    if (!document) {
      failure.value = '当前阶段文档未附带 Excel 核对表（可在商机详情勾选配套 Excel 生成）';
      return;
    }
    const bytes = await downloadStageDocumentApi(opportunity, document);
    saveBufferAsFile(bytes, '阶段配套核对表.xlsx', 'XLSX');
  }

  /** The sheet that was written with the text. */
  async function findSheet(
    opportunityId: string,
    documentId: string | undefined,
  ): Promise<string | undefined> {
    if (!opportunityId) return undefined;
    const documents = await listStageDocumentsApi(opportunityId);
    // If the document has version 3, only an XLSX of version 3 matches. If it isn't in the list,
    // version stays undefined and the first XLSX is taken, whatever its version.
    const version = documents.find(({ id }) => id === documentId)?.versionNo;
    return documents.find(
      ({ fileFormat, versionNo }) =>
        fileFormat.toUpperCase() === 'XLSX' && (version === undefined || versionNo === version),
    )?.id;
  }

  async function withdrawDraftReceipt(receipt: DraftReceipt): Promise<void> {
    const { receiptId, state, targetRoute = '', withdrawable } = receipt;
    if (!withdrawable || state !== 'CREATED' || withdrawing.value) return;
    withdrawing.value = receiptId;
    failure.value = '';
    let told: string | undefined;
    // attempt() hands back no answer, only the failure and whether the session is still on show,
    // so the message is carried out through told.
    const { failed, here } = await work.attempt(async () => {
      const answer = await withdrawCommanderDraftApi(receiptId);
      told = answer.message;
      return answer.session;
    });
    // Cleared before the check on here: the flag isn't tied to a session, and left standing after
    // a switch it would block each later withdrawal.
    withdrawing.value = '';
    if (!here) return;
    // The session has been read again by now. A failed request whose receipt is WITHDRAWN did its
    // work, and only the answer got lost; told is then empty and the default notice appears.
    const withdrawn = session.value?.draftReceipts?.some(
      (one) => one.receiptId === receiptId && one.state === 'WITHDRAWN',
    );
    if (failed && !withdrawn) {
      return work.fail(failed, '撤回草稿未完成，请前往业务页面核对。');
    }
    notice.value = told || '已撤回该新建草稿。';
    // The query is cut off for the comparison: /a/b?id=1 matches an open page at /a/b.
    if (targetRoute.split('?')[0] === route.path) await refreshOpenPage(route.path);
  }
}
