/*
 * Turns a package into the settings of the render form, and the form into the request that is
 * sent. renderFormOf fills gaps from the workspace and decides whether the scenes must be written
 * anew; renderOf reshapes the form for the service.
 */
import type { ContentAsset } from '@/api/agent/new-media/content';
import { filledTexts } from '@/api/agent/new-media/media-request';
import type { VideoAspectRatio, VideoRender } from '@/api/agent/new-media/packages';
import type { VideoTemplate } from '@/api/agent/new-media/passports';
import type { VideoChannel } from '@/api/agent/new-media/video-engine';
import type { NewMediaWorkspace } from '@/api/agent/new-media/workspace';

import { castOf, DRAMA_TEXTS, NO_PASSPORT } from '../generate/generation-form';
import { classifySceneLine } from '../storyboard/scenes';

/**
 * A function, so that no two forms share one object.
 */
export const emptyRender = () => ({
  preferredChannel: 'ALI_BAILIAN_DOCUMENTARY' as VideoChannel,
  refreshStoryboardFromProblem: false,
  sceneLocationTag: '',
  seriesBannerTitle: '',
  sourceMaterialIds: [] as readonly string[],
  videoAspectRatio: '9:16' as VideoAspectRatio,
  videoTemplateCode: 'WORKPLACE_RESTRAINED_DEMO' as VideoTemplate,
  visualPassportId: NO_PASSPORT,
});

export type RenderForm = ReturnType<typeof emptyRender>;

/** As the package was made, on the tenant's usual channel */
export function renderFormOf(
  asset: ContentAsset,
  workspace: Pick<NewMediaWorkspace, 'videoEngineConfig' | 'visualPassports'> | undefined,
): RenderForm {
  const [firstPassport] = workspace?.visualPassports ?? [];
  // A voiceover has nobody on screen, so even a stored passport is passed over. Otherwise the
  // package's own passport wins, then the first of the workspace.
  const visualPassportId =
    asset.speechMode === 'VOICEOVER_NARRATION'
      ? NO_PASSPORT
      : asset.visualPassportId || firstPassport?.id || NO_PASSPORT;
  return {
    preferredChannel: workspace?.videoEngineConfig?.preferredChannel ?? 'ALI_BAILIAN_DOCUMENTARY',
    refreshStoryboardFromProblem: needsNewScenes(asset, visualPassportId),
    sceneLocationTag: asset.sceneLocationTag || DRAMA_TEXTS.sceneLocationTag,
    seriesBannerTitle: asset.seriesBannerTitle || DRAMA_TEXTS.seriesBannerTitle,
    sourceMaterialIds: asset.sourceMaterialIds,
    videoAspectRatio: asset.videoAspectRatio === '16:9' ? '16:9' : '9:16',
    videoTemplateCode:
      asset.videoTemplateCode === 'SHORT_DRAMA_REVERSAL'
        ? 'SHORT_DRAMA_REVERSAL'
        : 'WORKPLACE_RESTRAINED_DEMO',
    visualPassportId,
  };
}

/** The transcript tells the service's old sample story, or has people on screen who never speak. */
function needsNewScenes(asset: ContentAsset, passport: string): boolean {
  const { problemStatement, storyboard, voiceoverScript } = asset;
  const sample = /三十多条客户询盘|散在四个群里的三十多条咨询/.test(voiceoverScript);
  // A problem that itself speaks of 三十多条 may rightly have such a script, so it is left to the next
  // check.
  if (sample && !problemStatement.includes('三十多条')) return true;
  const speaks = storyboard.some((scene) => classifySceneLine(scene, asset).speech === 'DIALOGUE');
  return passport !== NO_PASSPORT && !speaks;
}

/**
 * The passport and the two texts are taken out because castOf and filledTexts put them into the
 * request in their own form. The requestId is not part of the result; it is added on the way to
 * send.
 */
export function renderOf(form: RenderForm): Omit<VideoRender, 'requestId'> {
  const { sceneLocationTag, seriesBannerTitle, visualPassportId, ...rest } = form;
  return {
    ...rest,
    ...castOf(visualPassportId),
    ...filledTexts({ sceneLocationTag, seriesBannerTitle }),
  };
}
