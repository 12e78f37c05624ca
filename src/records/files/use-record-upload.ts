import { describeMobileReadFailure, describeUploadFailure } from '@/api/failures/mobile-failure';
import type { UploadFailure } from '@/api/failures/mobile-failure';
import type { RecordEntity } from '@/api/record-files';
import { getRecordFiles, recordFileReceipt, uploadRecordFile } from '@/api/record-files';
import { businessReasonOf } from '@/api/failures/request-failure';
import { createUploadQueue } from '@/components/mobile/upload';
import type { UploadAttempt, UploadQueue, UploadSummary } from '@/components/mobile/upload';

interface RecordFileTarget {
  entity: RecordEntity;
  recordId: string;
}

/** An upload that failed before anything was sent. */
class RecordFilePrecheckError extends Error {
  constructor(readonly origin: unknown) {
    super('附件清单未能读取');
    this.name = 'RecordFilePrecheckError';
  }
}

/** An upload queue whose files become attachments of a record. */
export function useRecordUpload(options: {
  /** Told each file that an upload or a receipt confirms. */
  onReceipt?: (requestId: string, fileId: string) => void;
  onSettled: (summary: UploadSummary) => unknown;
  /** Nothing while the record does not exist yet. */
  target: () => RecordFileTarget | undefined;
}): UploadQueue {
  return createUploadQueue({
    describeFailure,
    onSettled: options.onSettled,
    upload,
    verify,
  });

  async function upload(file: File, attempt: UploadAttempt) {
    const { onProgress, reason, requestId, sensitive, signal } = attempt;
    const target = options.target();
    if (!target) throw new RecordFilePrecheckError(new Error('记录尚未建立'));
    const baseVersion = await readBaseVersion(target, signal);
    const answer = await uploadRecordFile(
      target.entity,
      target.recordId,
      { baseVersion, file, reason, requestId, sensitive },
      { onProgress, signal },
    );
    if (answer.fileId) options.onReceipt?.(requestId, answer.fileId);
    return answer;
  }

  /** Read before every file, because each one changes it. */
  async function readBaseVersion({ entity, recordId }: RecordFileTarget, signal: AbortSignal) {
    try {
      const config = { signal };
      return (await getRecordFiles(entity, recordId, '', 1, 1, config)).baseVersion;
    } catch (error) {
      throw new RecordFilePrecheckError(error);
    }
  }

  async function verify(requestId: string) {
    const target = options.target();
    if (!target) return 'missing';
    const { entity, recordId } = target;
    const { found, receipt } = await recordFileReceipt(entity, recordId, requestId);
    if (found && receipt?.fileId) options.onReceipt?.(requestId, receipt.fileId);
    return found ? 'received' : 'missing';
  }
}

function describeFailure(error: unknown): UploadFailure {
  if (error instanceof RecordFilePrecheckError) {
    const { message, traceId } = describeMobileReadFailure(error.origin);
    return { kind: 'failed', message, traceId };
  }
  const failure = describeUploadFailure(error);
  // An earlier attempt did arrive, with the list's version of that time: its receipt tells.
  return businessReasonOf(error) === 'POOL_REQUEST_REUSED'
    ? { kind: 'unknown', traceId: failure.traceId }
    : failure;
}
