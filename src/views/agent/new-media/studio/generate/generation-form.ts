import type { ContentAsset } from '@/api/agent/new-media/content';
import { filledTexts } from '@/api/agent/new-media/media-request';
import type { ContentAssetCreate, VideoAspectRatio } from '@/api/agent/new-media/packages';
import type { VideoTemplate, VisualPassport } from '@/api/agent/new-media/passports';
import type { VideoChannel } from '@/api/agent/new-media/video-engine';

import { isPaidAdEngine } from '../../rules/dict-options';
import type { DictSource } from '../../rules/dict-options';
import { USUAL_AUDIENCE } from '../studio-choices';

/** In place of a passport: nobody is seen. */
export const NO_PASSPORT = '__NONE__';

/** What a drama is called, and when its first shot takes place */
export const DRAMA_TEXTS = {
  sceneLocationTag: '周一早八点',
  seriesBannerTitle: '《商战入局：第一季》',
} as const;

export const emptyGeneration = () => ({
  assetFormat: 'SHORT_VIDEO' as ContentAsset['assetFormat'],
  demoClipRef: '真实业务界面3步录屏片段',
  engineType: 'ORGANIC_KNOWLEDGE',
  invokeAiSession: false,
  landingPagePath: '/start?intent=book_10min_demo',
  /** In yuan, as is the highest cost of a lead; only for paid content */
  plannedBudget: 0,
  preferredVideoChannel: 'ALI_BAILIAN_DOCUMENTARY' as VideoChannel,
  primaryActionType: 'BOOK_10MIN_DEMO',
  problemStatement: '',
  productLineCode: 'CORVANE_CRM',
  renderDedicatedVideoNow: true,
  sceneLocationTag: DRAMA_TEXTS.sceneLocationTag as string,
  seriesBannerTitle: DRAMA_TEXTS.seriesBannerTitle as string,
  sourceMaterialIds: [] as readonly string[],
  synthesisTrack: 'WANX_PREMIUM',
  targetAudience: USUAL_AUDIENCE,
  targetCpl: 80,
  targetPlatforms: ['DOUYIN', 'XIAOHONGSHU'] as readonly string[],
  topicBriefId: '',
  /** The problem as the brief has it, for when the field is emptied */
  topicPrompt: '',
  verifiedFeatureFact: '',
  videoAspectRatio: '9:16' as VideoAspectRatio,
  videoTemplateCode: 'SHORT_DRAMA_REVERSAL' as VideoTemplate,
  visualPassportId: '',
});

export type GenerationForm = ReturnType<typeof emptyGeneration>;

/** The one that was made for this kind of video, else the first there is */
export const passportFor = (
  passports: readonly VisualPassport[] = [],
  template: VideoTemplate,
): string =>
  (passports.find(({ templateStyle }) => templateStyle === template) ?? passports[0])?.id ?? '';

/** Who is seen in a video, as its requests say it */
export const castOf = (passport: string) =>
  passport && passport !== NO_PASSPORT
    ? { disableCharacterPassport: false, visualPassportId: passport }
    : { disableCharacterPassport: true };

export const problemOf = ({ problemStatement, topicPrompt }: GenerationForm): string =>
  problemStatement.trim() || topicPrompt.trim();

/** An article has no video, and only paid content has a budget, whatever the hidden fields hold. */
export function generationOf(
  source: DictSource,
  form: GenerationForm,
): Omit<ContentAssetCreate, 'requestId'> {
  const isVideo = form.assetFormat === 'SHORT_VIDEO';
  const paid = isPaidAdEngine(source, form.engineType);
  const problem = problemOf(form);
  const { demoClipRef, landingPagePath, targetAudience, topicBriefId, verifiedFeatureFact } = form;
  const { sceneLocationTag, seriesBannerTitle } = form;
  return {
    assetFormat: form.assetFormat,
    engineType: form.engineType,
    invokeAiSession: form.invokeAiSession,
    plannedBudget: paid ? form.plannedBudget : 0,
    primaryActionType: form.primaryActionType,
    problemStatement: problem,
    productLineCode: form.productLineCode,
    renderDedicatedVideoNow: isVideo && form.renderDedicatedVideoNow,
    sourceMaterialIds: form.sourceMaterialIds,
    synthesisTrack: isVideo ? form.synthesisTrack : 'ARTICLE_CARDS',
    targetCpl: paid ? form.targetCpl : 0,
    targetPlatforms: form.targetPlatforms,
    topicPrompt: problem,
    ...filledTexts({
      demoClipRef,
      landingPagePath,
      targetAudience,
      topicBriefId,
      verifiedFeatureFact,
    }),
    ...castOf(isVideo ? form.visualPassportId : NO_PASSPORT),
    ...(isVideo && {
      preferredVideoChannel: form.preferredVideoChannel,
      videoAspectRatio: form.videoAspectRatio,
      videoTemplateCode: form.videoTemplateCode,
      ...filledTexts({ sceneLocationTag, seriesBannerTitle }),
    }),
  };
}
