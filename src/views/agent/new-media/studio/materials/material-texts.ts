import type { SourceMaterial } from '@/api/agent/new-media/content';

import { formatFileSize } from '../../rules/materials';

/** File, size, and how large or how long it is */
export function materialFacts({
  durationSeconds,
  fileSizeBytes,
  heightPx,
  originalFilename,
  widthPx,
}: SourceMaterial): string {
  const extent =
    widthPx && heightPx
      ? `${widthPx}×${heightPx}`
      : durationSeconds > 0
        ? `约 ${durationSeconds} 秒`
        : '';
  return [originalFilename, formatFileSize(fileSizeBytes), extent].filter(Boolean).join(' · ');
}
