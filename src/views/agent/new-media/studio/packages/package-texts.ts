/*
 * Turns the fields of a package into the short lines that the page shows about it: its question,
 * its check, its format and where it goes. The functions keep no state and read nothing but their
 * arguments.
 */
import type { ContentAsset } from '@/api/agent/new-media/content';
import type { NewMediaWorkspace } from '@/api/agent/new-media/workspace';

import { formatPlatformNames } from '../../rules/platforms';

/** The customer's question that it answers */
export const packageProblem = ({ problemStatement, topicPrompt }: ContentAsset): string =>
  problemStatement || topicPrompt;

export const packageCheck = ({ adLawPassed }: ContentAsset): string =>
  adLawPassed ? '广告法与AI标识检查通过' : '含极限词待修订';

export function packageFormat({
  assetFormat,
  videoAspectRatio,
  videoDurationSeconds,
}: ContentAsset): string {
  if (assetFormat === 'ARTICLE') return '深度图文长帖';
  // A ratio other than exactly '16:9', a missing one too, reads as portrait. The bracket opened
  // here is closed by the return below.
  const shape = videoAspectRatio === '16:9' ? '横屏短视频（16:9' : '竖屏短视频（9:16';
  return `${shape} · ${videoDurationSeconds || 16}秒）`;
}

/** Where it goes, after what it is made of */
export function packagePlatforms(
  workspace: NewMediaWorkspace | undefined,
  { sourceMaterialIds: { length }, targetPlatforms }: ContentAsset,
): string {
  const bound = length > 0 ? `已绑 ${length} 项图片/视频素材 · ` : '';
  return bound + formatPlatformNames(workspace?.platformCatalog, targetPlatforms);
}
