import type { DocumentPreview } from '../../../src/api/document-preview';
import type { OfficeFileFormat } from '../../../src/api/sales/office-documents';
import { forbidden } from '../../core/error';
import { spreadsheetOf } from '../../core/spreadsheet';
import type { Gateway, GatewayUser } from '../../core/types';
import { wordFileOf } from '../../core/word-file';
import { opportunityBook, type StoredOpportunity } from '../opportunities/opportunity-book';
import { fileBook } from '../record-files/file-book';

/** One written file of an opportunity with the description that it was written from. */
export interface WrittenDocument {
  content: Blob;
  fileFormat: OfficeFileFormat;
  filename: string;
  id: string;
  opportunityId: string;
  preview: DocumentPreview;
  /** The file among the opportunity's attachments */
  recordFileId: string;
}

/** Everything that was written for opportunities, newest first. */
export function documentBook(gateway: Gateway) {
  const files = gateway.part(fileBook);
  const opportunities = gateway.part(opportunityBook);
  const documents: WrittenDocument[] = [];

  return { documents, find, worksOn, write };

  /** Documents are written for an opportunity also after its end, by whoever kept it. */
  function worksOn(id: string | undefined, user: GatewayUser): StoredOpportunity {
    const stored = opportunities.readable(id, user);
    const { canEdit, readOnlyReason } = opportunities.recordOf(stored, user);
    if (!canEdit && readOnlyReason !== 'TERMINAL') throw forbidden();
    return stored;
  }

  function find(
    opportunityId: string | undefined,
    documentId: string | undefined,
  ): undefined | WrittenDocument {
    return documents.find(
      (document) => document.id === documentId && document.opportunityId === opportunityId,
    );
  }

  /** Writes the file and files it among the opportunity's attachments. */
  async function write(
    { id: opportunityId }: StoredOpportunity,
    user: GatewayUser,
    draft: { name: string; preview: DocumentPreview; reason: string },
  ): Promise<WrittenDocument> {
    const { name, preview, reason } = draft;
    const [sheet] = preview.sheets ?? [];
    const rows = [
      ...(sheet?.bannerLines ?? []).map((line) => [line]),
      sheet?.headers ?? [],
      ...(sheet?.rows ?? []).map((row) => row.map((cell) => cell ?? '')),
    ];
    const content = sheet
      ? await spreadsheetOf(rows, 'xlsx').blob()
      : wordFileOf(preview.sections ?? []);
    const fileFormat = sheet ? 'XLSX' : 'DOCX';
    const filename = `${name.replace(/[\\/:*?"<>|]/g, '-')}.${fileFormat.toLowerCase()}`;
    const file = new File([content], filename, { type: content.type });
    const shelf = files.shelf('OPPORTUNITY', opportunityId);
    const { id: recordFileId } = await files.add(shelf, file, user, { reason, sensitive: false });
    const document: WrittenDocument = {
      content,
      fileFormat,
      filename,
      id: crypto.randomUUID(),
      opportunityId,
      preview,
      recordFileId,
    };
    documents.unshift(document);
    return document;
  }
}
