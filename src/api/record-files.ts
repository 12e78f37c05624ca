/*
 * Lists, uploads, changes, downloads and audits the files attached to one record, all through
 * `requestClient` and under one path built from the record's kind and id. A listing brings the
 * list's `baseVersion` and each file's `revision`, and a later upload or change carries these back
 * together with a reason and a request id. That request id is also what `recordFileReceipt` looks
 * up, to learn whether the request was found and which file it concerned. The module keeps no
 * state, so callers hold on to versions and request ids themselves.
 */
import { encodePathSegment } from './path-segment';
import type { CrmRequestConfig } from './request';
import { mergeRequestConfig, requestClient } from './request';

export type RecordEntity =
  | 'CONTACT'
  | 'CONTRACT'
  | 'CUSTOMER'
  | 'FOLLOWUP'
  | 'INVOICE'
  | 'LEAD'
  | 'OPPORTUNITY'
  | 'PAYMENT'
  | 'PRODUCT'
  | 'VISIT';

/** `DELETED` files can be restored for a while; of a `PURGED` one only the entry is left. */
export type RecordFileState = 'ACTIVE' | 'DELETED' | 'PURGED' | 'PURGING';

export interface RecordFile {
  createdAt: string;
  filename: string;
  id: string;
  /** End of a deleted file's retention, before which it may not be purged. */
  purgeAfter?: null | string;
  restorable: boolean;
  /** Sent back unchanged, as is the list's `baseVersion`. */
  revision: number | string;
  sensitive: boolean;
  size: number;
  state: RecordFileState;
  uploadedBy: string;
}

export interface RecordFilePage {
  baseVersion: number | string;
  editable: boolean;
  items: RecordFile[];
  total: number;
}

export interface RecordFileUpload {
  baseVersion: number | string;
  file: File;
  reason: string;
  requestId: string;
  sensitive: boolean;
}

export interface RecordFileChange {
  action: 'DELETE' | 'PURGE' | 'RESTORE';
  baseVersion: number | string;
  /**
   * The `revision` of the one file being changed, whereas `baseVersion` belongs to the list as a
   * whole.
   */
  expectedRevision: number | string;
  reason: string;
  requestId: string;
}

export interface RecordFileReceipt {
  found: boolean;
  receipt?: { fileId: string };
}

export interface RecordFileAuditEntry {
  action_type: string;
  actor_user_id: string;
  happened_at: string;
  reason: string;
}

/** Ten megabytes over a phone's uplink take far longer than other calls. */
const TRANSFER_TIMEOUT = 180_000;

/**
 * Listing and uploading use this path as it is; the other calls append a file id, `/requests/…` or
 * `/audit`.
 */
const filesPath = (entity: RecordEntity, recordId: string) =>
  `/v1/record-files/${encodePathSegment(entity)}/${encodePathSegment(recordId)}`;

export function getRecordFiles(
  entity: RecordEntity,
  recordId: string,
  keyword = '',
  page = 1,
  size = 20,
  config?: CrmRequestConfig,
): Promise<RecordFilePage> {
  return requestClient.get(
    filesPath(entity, recordId),
    mergeRequestConfig({ params: { keyword, page, size } }, config),
  );
}

/** All of them, where nobody turns pages: deleted ones take up places, too. */
export async function getAllRecordFiles(
  entity: RecordEntity,
  recordId: string,
  config?: CrmRequestConfig,
): Promise<RecordFilePage> {
  const first = await getRecordFiles(entity, recordId, '', 1, 100, config);
  const items = [...first.items];
  // The total comes from the first page and is not read again. With 250 files and full pages,
  // pages 2 and 3 bring the items to 200 and 250, and the loop ends.
  for (let page = 2; items.length < first.total; page++) {
    const next = await getRecordFiles(entity, recordId, '', page, 100, config);
    // Without this an empty page would leave the count below the total, and the loop would go on
    // asking for ever.
    if (next.items.length === 0) break;
    items.push(...next.items);
  }
  // Version, rights and total stay those of the first page; only the items are joined.
  return { ...first, items };
}

export function uploadRecordFile(
  entity: RecordEntity,
  recordId: string,
  upload: RecordFileUpload,
  options: {
    onProgress?: (percent: number) => void;
    signal?: AbortSignal;
  } = {},
): Promise<{ fileId: string }> {
  // Form fields carry text or files, so version and flag are turned into strings: `true` travels
  // as 'true'.
  const form = new FormData();
  form.append('file', upload.file);
  form.append('requestId', upload.requestId);
  form.append('baseVersion', String(upload.baseVersion));
  form.append('reason', upload.reason);
  form.append('sensitive', String(upload.sensitive));
  return requestClient.post(filesPath(entity, recordId), form, {
    onUploadProgress: ({ loaded, total }) => {
      // No progress is reported while the total size is unknown or zero. Otherwise 5 of 10
      // megabytes gives 50.
      if (total) options.onProgress?.((loaded / total) * 100);
    },
    signal: options.signal,
    timeout: TRANSFER_TIMEOUT,
  });
}

export function changeRecordFile(
  entity: RecordEntity,
  recordId: string,
  fileId: string,
  change: RecordFileChange,
): Promise<unknown> {
  const path = `${filesPath(entity, recordId)}/${encodePathSegment(fileId)}`;
  // Deleting, purging and restoring share this one call; the `action` in the body tells them
  // apart.
  return requestClient.put(path, change);
}

export function recordFileReceipt(
  entity: RecordEntity,
  recordId: string,
  requestId: string,
  config?: CrmRequestConfig,
): Promise<RecordFileReceipt> {
  const path = `${filesPath(entity, recordId)}/requests/${encodePathSegment(requestId)}`;
  return requestClient.get(path, config);
}

export function downloadRecordFile(
  entity: RecordEntity,
  recordId: string,
  fileId: string,
  reason: string,
): Promise<ArrayBuffer> {
  return requestClient.get(`${filesPath(entity, recordId)}/${encodePathSegment(fileId)}/download`, {
    params: { reason },
    responseType: 'arraybuffer',
    timeout: TRANSFER_TIMEOUT,
  });
}

export function recordFileAudit(
  entity: RecordEntity,
  recordId: string,
): Promise<RecordFileAuditEntry[]> {
  return requestClient.get(`${filesPath(entity, recordId)}/audit`);
}
