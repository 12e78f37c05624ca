import type { Ref } from 'vue';

import type { UploadFailure } from '@/api/failures/mobile-failure';
import type { AttachmentSource } from '@/shared/attachment-rules';

export type { AttachmentSource } from '@/shared/attachment-rules';

export interface PickedFile {
  file: File;
  source: AttachmentSource;
  typeLabel: string;
}

export interface AttachmentSelection {
  accepted: PickedFile[];
  rejected: { name: string; reason: string }[];
}

/** `missing`: verified, the server never received the file. */
export type UploadStatus =
  'done' | 'failed' | 'missing' | 'queued' | 'unknown' | 'uploading' | 'verifying';

export interface UploadQueueItem extends PickedFile {
  failure?: { message: string; traceId?: string };
  id: string;
  name: string;
  progress: number;
  reason: string;
  /** One for the life of the item, however often it is sent. */
  requestId: string;
  sensitive: boolean;
  size: number;
  status: UploadStatus;
}

export interface UploadSummary {
  done: number;
  failed: number;
  unknown: number;
}

export type UploadEnqueueResult =
  | { count: number; status: 'queued' }
  | { message: string; status: 'failed' }
  | { status: 'skipped' };

type UploadVerifyResult = 'missing' | 'received';

export interface UploadAttempt {
  onProgress: (percent: number) => void;
  reason: string;
  requestId: string;
  sensitive: boolean;
  signal: AbortSignal;
}

export interface UploadQueueOptions {
  describeFailure?: (error: unknown) => UploadFailure;
  /** The queue ran dry. */
  onSettled?: (summary: UploadSummary) => unknown;
  /** Resolves when the server has the file. */
  upload: (file: File, attempt: UploadAttempt) => Promise<unknown>;
  verify: (requestId: string) => Promise<UploadVerifyResult>;
}

export interface UploadQueue {
  /** Gives up the files that are not uploaded yet; later ones are taken as before. */
  abandon: () => void;
  busy: Readonly<Ref<boolean>>;
  clearDone: () => void;
  /** Stops the queue for good and cancels the running upload. */
  dispose: () => void;
  enqueue: (
    files: readonly PickedFile[],
    batch: { reason: string; sensitive: boolean },
  ) => UploadEnqueueResult;
  items: Readonly<Ref<readonly UploadQueueItem[]>>;
  remove: (id: string) => void;
  retry: (id: string) => void;
  reupload: (id: string) => void;
  summary: Readonly<Ref<UploadSummary>>;
  verify: (id: string) => Promise<void>;
}
