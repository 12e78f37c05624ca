import type { VideoTemplate } from './passports';

/** A customer's question that content will answer */
export interface TopicBrief {
  createdVia: 'COMMANDER' | 'WORKBENCH';
  id: string;
  landingPagePath: string;
  primaryActionType: string;
  problemSourceType: string;
  problemStatement: string;
  productLineCode: string;
  productLineName: string;
  sourceMaterialIds: string[];
  /** `PRODUCED` once a package was made of it; it waits otherwise. */
  status: string;
  targetAudience: string;
  verifiedFeatureFact: string;
}

/** An uploaded picture or recording that is cut into videos */
export interface SourceMaterial {
  createdBy: string;
  description?: null | string;
  /** 0 for a picture */
  durationSeconds: number;
  fileSizeBytes: number;
  heightPx?: null | number;
  id: string;
  materialType: 'IMAGE' | 'VIDEO';
  mimeType: string;
  originalFilename: string;
  productLineName: string;
  title: string;
  usageRole: string;
  widthPx?: null | number;
}

export type SceneSpeech = 'DIALOGUE' | 'NARRATION' | 'VOICEOVER';

export interface StoryboardScene {
  /** Such as 00:00-00:08 */
  durationRange: string;
  overlayCaption: string;
  sceneNo: number;
  speechMode?: null | SceneSpeech;
  visualDirection: string;
  voiceoverLine: string;
}

type ContentReviewState = 'APPROVED' | 'PENDING_REVIEW' | 'PUBLISHED' | 'REJECTED';

/** An article or short video about one question of a customer */
export interface ContentAsset {
  adLawFindings: string[];
  adLawPassed: boolean;
  aigcExplicitBadge: string;
  approvalNote?: null | string;
  approvalState: ContentReviewState;
  assetFormat: 'ARTICLE' | 'SHORT_VIDEO';
  bodyMarkdown: string;
  ctaKeyword: string;
  engineType: string;
  hasPersistedVideo: boolean;
  hookLead: string;
  id: string;
  landingPagePath: string;
  portalPublicUrl?: null | string;
  portalPublished: boolean;
  portalSlug?: null | string;
  primaryActionType: string;
  problemStatement: string;
  productLineCode: string;
  productLineName: string;
  sceneLocationTag?: null | string;
  seriesBannerTitle?: null | string;
  sourceMaterialIds: string[];
  /** `VOICEOVER_NARRATION` when nobody is seen speaking */
  speechMode?: null | string;
  storyboard: StoryboardScene[];
  targetAudience: string;
  targetPlatforms: string[];
  title: string;
  topicPrompt: string;
  versionNo: number;
  videoAspectRatio?: '16:9' | '9:16' | null;
  videoDurationSeconds: number;
  videoGenerationSummary?: null | string;
  videoProviderUsed?: null | string;
  videoTemplateCode?: null | VideoTemplate;
  visualPassportId?: null | string;
  visualPassportName?: null | string;
  voiceoverScript: string;
}
