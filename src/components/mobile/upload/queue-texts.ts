/*
 * Puts the state of a queued file into words, once as a line to read and once as an announcement
 * for assistive technology. Both go by the status and draw on the failure only where it has
 * something to tell.
 */
import { formatFileSize } from '@/shared/attachment-rules';
import { diagnosisLabel, MOBILE_COPY } from '@/shared/mobile-copy';

import type { UploadQueueItem } from './upload-types';

/** What a queued file says of itself. */
export function uploadStatusLine(item: UploadQueueItem): string {
  const { failure, progress, size, status } = item;
  // Brings its own leading space, so a failure without a trace id leaves no gap at the end.
  const trace = failure?.traceId ? ` ${diagnosisLabel(failure.traceId)}` : '';
  switch (status) {
    case 'done': {
      return '已上传';
    }
    case 'failed': {
      return `上传失败：${failure?.message ?? ''}${trace}`;
    }
    case 'missing': {
      return '已核对：服务器没有收到这个文件。';
    }
    case 'queued': {
      return '等待上传';
    }
    case 'unknown': {
      return `${MOBILE_COPY.unknownOutcome}${trace}`;
    }
    case 'uploading': {
      // `progress` is a percentage: 2048 bytes at 50 give 1024 bytes sent.
      const sent = formatFileSize((size * progress) / 100);
      return `${sent} / ${formatFileSize(size)} · ${Math.round(progress)}%`;
    }
    case 'verifying': {
      return MOBILE_COPY.verifying;
    }
  }
}

/** Spoken when a file has come to an end; nothing for other changes. */
export function uploadAnnouncement({ failure, name, status }: UploadQueueItem): string | undefined {
  if (status === 'done') return `${name} 已上传`;
  if (status === 'failed') return `${name} 上传失败：${failure?.message ?? ''}`;
  // Queued, uploading, verifying and missing files yield `undefined`, so nothing is spoken for
  // them.
  return status === 'unknown' ? `${name} ${MOBILE_COPY.unknownOutcome}` : undefined;
}
