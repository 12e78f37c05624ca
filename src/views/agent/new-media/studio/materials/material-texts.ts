import type { SourceMaterial } from '@/api/agent/new-media/content';

import { formatFileSize } from '../../rules/materials';

/** What can be seen in it */
export const materialDescription = ({ description }: SourceMaterial): string =>
  description || '可用于选题简报及竖屏短视频中段混剪';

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
