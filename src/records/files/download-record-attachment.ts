/*
 * Fetches an attachment, giving a reason with the request, and hands the bytes to the browser as a
 * file whose type follows from the ending of its name.
 */
import { downloadRecordFile, type RecordEntity } from '@/api/record-files';
import { cutText } from '@/shared/cut-text';
import { saveDownloadedFile } from '@/shared/save-downloaded-file';

const DEFAULT_DOWNLOAD_REASON = '移动端查阅与发送业务文档';

const DOWNLOAD_MIME_TYPES: Readonly<Record<string, string>> = {
  csv: 'text/csv',
  doc: 'application/msword',
  docx: 'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
  jpeg: 'image/jpeg',
  jpg: 'image/jpeg',
  pdf: 'application/pdf',
  png: 'image/png',
  txt: 'text/plain',
  xls: 'application/vnd.ms-excel',
  xlsx: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
};

export function mimeTypeForFilename(filename: string): string {
  // The last dot decides: 'a.b.PDF ' gives 'pdf'.
  const dot = filename.lastIndexOf('.');
  const extension =
    dot < 0
      ? ''
      : filename
          .slice(dot + 1)
          .trim()
          .toLowerCase();
  // Without the check for own keys, a name like 'x.constructor' would find an inherited member
  // instead of a type.
  const known = Object.hasOwn(DOWNLOAD_MIME_TYPES, extension);
  return (known && DOWNLOAD_MIME_TYPES[extension]) || 'application/octet-stream';
}

/** Downloads an attachment from a phone screen, where no reason is asked for. */
export async function downloadRecordAttachment(wanted: {
  entity: RecordEntity;
  fileId: string;
  filename: string;
  reason: string;
  recordId: string;
}): Promise<void> {
  const { entity, fileId, recordId } = wanted;
  // This substitute has no dot, so such a file is typed as `application/octet-stream`.
  const filename = wanted.filename || '附件';
  // Trimmed first, so a reason of mere blanks falls back to the default.
  const reason = cutText(wanted.reason.trim(), 500) || DEFAULT_DOWNLOAD_REASON;
  const bytes = await downloadRecordFile(entity, recordId, fileId, reason);
  saveDownloadedFile(
    new File([bytes], filename, { type: mimeTypeForFilename(filename) }),
    filename,
  );
}
