import type {
  DocumentPreview,
  DocumentPreviewResult,
  DocumentSection,
} from '../../../src/api/document-preview';
import type { OfficeFileFormat } from '../../../src/api/sales/sales-documents';
import { GatewayError } from '../../core/error';
import { fileNameOf } from '../../core/file-name';
import { pdfFileOf } from '../../core/pdf-file';
import { wordFileOf } from '../../core/word-file';
import { sheetPreviewOf, workbookFileOf, type Sheet } from '../../core/workbook';

/** A written file with the preview that was drawn from the same description. */
export interface OfficeFile<Format extends OfficeFileFormat = OfficeFileFormat> {
  content: Blob;
  fileFormat: Format;
  filename: string;
  id: string;
  /** What the service's own check of the file found */
  passed: boolean;
  preview: DocumentPreview;
}

interface OfficeDraft {
  facts: Omit<DocumentPreview, 'sections' | 'sheets'>;
  name: string;
}

/** Writes all generated documents. */
export function officeFiles() {
  const checks = { fail: false };

  return {
    /** Set by tests: files written from now on do not pass their check. */
    checks,
    pdf: (draft: OfficeDraft, sections: DocumentSection[]) =>
      fileOf('PDF', draft, pdfFileOf(sections), { sections }),
    text: (draft: OfficeDraft, sections: DocumentSection[]) =>
      fileOf('DOCX', draft, wordFileOf(sections), { sections }),
    workbook: (draft: OfficeDraft, sheets: readonly Sheet[], content = workbookFileOf(sheets)) =>
      fileOf('XLSX', draft, content, { sheets: sheets.map(sheetPreviewOf) }),
  };

  function fileOf<Format extends OfficeFileFormat>(
    fileFormat: Format,
    { facts, name }: OfficeDraft,
    content: Blob,
    drawn: Pick<DocumentPreview, 'sections' | 'sheets'>,
  ): OfficeFile<Format> {
    return {
      content,
      fileFormat,
      filename: `${fileNameOf(name)}.${fileFormat.toLowerCase()}`,
      id: crypto.randomUUID(),
      passed: !checks.fail,
      preview: { ...facts, ...drawn },
    };
  }
}

export const previewOf = ({ passed, preview }: OfficeFile): DocumentPreviewResult => ({
  compliance: { passed },
  preview,
});

export const downloadOf = ({ content }: Pick<OfficeFile, 'content'>): Response =>
  new Response(content, { headers: { 'Content-Type': content.type } });

/** The screens of documents tell a refusal in one sentence, without the fields. */
export const refusal = (message: string, status = 400) =>
  new GatewayError(status, { code: 'DOCUMENT_RULE', message });

/** Has rules of other services refuse in one sentence, too. */
export function inOneSentence<T>(job: () => T): T {
  try {
    return job();
  } catch (error) {
    const reason = error instanceof GatewayError && error.body.fieldErrors?.[0]?.message;
    throw reason ? refusal(reason) : error;
  }
}
