/*
 * Shows content packages as a phone list, with their review state, warnings and audience. Steps
 * come from usePackageSteps, which gets the exports from the caller, and pass through unchanged.
 * The card uses a short name for the format where the facts use the fuller wording of
 * packageFormat; most other texts are shared between the two.
 */
import type { ContentAsset } from '@/api/agent/new-media/content';

import { conversionActionLabel } from '../../rules/dict-options';
import { reviewState, templateLabel, videoProviderLabel } from '../../rules/media-labels';
import {
  packageCheck,
  packageFormat,
  packagePlatforms,
  packageProblem,
} from '../../studio/packages/package-texts';
import type { PackageExports } from '../../studio/packages/use-package-exports';
import { usePackageSteps } from '../../studio/packages/use-package-steps';
import type { Workbench } from '../../workbench/use-workbench';
import type { MediaKind } from './media-kind';

/** As much of it as stands beside a button */
const shortFormat = ({ assetFormat, videoAspectRatio }: ContentAsset) => {
  // What isn't an article is treated as a video from here on, whatever its code.
  if (assetFormat === 'ARTICLE') return '图文长帖';
  // A ratio of '16:9' gives the landscape name; any other, a missing one included, gives the
  // portrait name.
  return videoAspectRatio === '16:9' ? '横屏短视频' : '竖屏短视频';
};

export function usePackages(
  workbench: Workbench,
  exports: PackageExports,
): MediaKind<ContentAsset> {
  const { workspace } = workbench;
  const { act, actionsOf } = usePackageSteps(workbench, exports);

  const actionOf = ({ primaryActionType }: ContentAsset) =>
    conversionActionLabel(workspace.value, primaryActionType);

  return {
    act,
    actions: actionsOf,
    // The two tags are independent: a published package that has not passed the advertising check
    // carries both, and an unpublished one that has passed carries none. A missing or zero version
    // number reads as v1.
    card: (asset) => ({
      fields: [
        { label: '痛点', value: packageProblem(asset) },
        { label: '平台', value: packagePlatforms(workspace.value, asset) },
        { label: '体裁', value: shortFormat(asset) },
        { label: '行动', value: actionOf(asset) },
      ],
      status: reviewState(asset.approvalState),
      tags: [
        ...(asset.portalPublished ? [{ label: '官网公开中', tone: 'success' as const }] : []),
        ...(asset.adLawPassed ? [] : [{ label: packageCheck(asset), tone: 'warning' as const }]),
      ],
      title: `${asset.title} v${asset.versionNo || 1}`,
    }),
    emptyText: '选一个真实的客户问题，生成第一套图文或短视频成品包。',
    // Template and film are listed for 'SHORT_VIDEO' alone, while the check stands for each
    // format, so the last group is never empty. A package without an audience of its own shows its
    // product line instead.
    facts: (asset) => [
      {
        fields: [
          { label: '体裁', value: packageFormat(asset) },
          { label: '产品线', value: asset.productLineName },
          { label: '核心痛点', value: packageProblem(asset), wide: true },
        ],
      },
      {
        fields: [
          { label: '目标客群', value: asset.targetAudience || asset.productLineName },
          { label: '单一行动', value: `${actionOf(asset)} · 暗号「${asset.ctaKeyword}」` },
          { label: '适用平台', value: packagePlatforms(workspace.value, asset) },
        ],
        title: '客群与平台',
      },
      {
        fields: [
          ...(asset.assetFormat === 'SHORT_VIDEO'
            ? [
                { label: '模板', value: templateLabel(asset.videoTemplateCode) },
                { label: '成片', value: videoProviderLabel(asset) },
              ]
            : []),
          { label: '合规检查', value: packageCheck(asset) },
        ],
        title: '制作与检查',
      },
    ],
    noun: '内容成品包',
    records: () => workspace.value?.contentAssets ?? [],
  };
}
