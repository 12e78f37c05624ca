/*
 * Covers the life of a content package: creating it, giving it a video by rendering or upload,
 * reviewing it, putting it on the portal and downloading it. Every write goes through
 * postForAnswer and yields the package as it now stands, so callers can replace their copy with
 * the answer. Calls that make or move a video get the longest wait, because the request stays open
 * meanwhile.
 */
import { encodePathSegment } from '../../path-segment';
import type { ContentAsset, StoryboardScene } from './content';
import {
  filledTexts,
  getFromMedia,
  MEDIA_PATIENCE,
  postForAnswer,
  readMediaBytes,
} from './media-request';
import type { VideoTemplate } from './passports';
import type { VideoChannel } from './video-engine';

export type VideoAspectRatio = '16:9' | '9:16';

/** The fields of a video are sent for a short video only. */
export interface ContentAssetCreate {
  assetFormat: ContentAsset['assetFormat'];
  demoClipRef?: string;
  disableCharacterPassport: boolean;
  engineType: string;
  /** A language model words the text anew. */
  invokeAiSession: boolean;
  landingPagePath?: string;
  plannedBudget: number;
  preferredVideoChannel?: VideoChannel;
  primaryActionType: string;
  problemStatement: string;
  productLineCode: string;
  renderDedicatedVideoNow: boolean;
  requestId: string;
  sceneLocationTag?: string;
  seriesBannerTitle?: string;
  sourceMaterialIds: readonly string[];
  synthesisTrack: string;
  targetAudience?: string;
  targetCpl: number;
  targetPlatforms: readonly string[];
  topicBriefId?: string;
  topicPrompt: string;
  verifiedFeatureFact?: string;
  videoAspectRatio?: VideoAspectRatio;
  videoTemplateCode?: VideoTemplate;
  visualPassportId?: string;
}

/**
 * Channel, ratio and template are required here, whereas creation leaves them optional because a
 * package need not be a video.
 */
export interface VideoRender {
  disableCharacterPassport: boolean;
  preferredChannel: VideoChannel;
  /** The scenes are written anew from the problem, for this cast. */
  refreshStoryboardFromProblem: boolean;
  requestId: string;
  sceneLocationTag?: string;
  seriesBannerTitle?: string;
  sourceMaterialIds: readonly string[];
  videoAspectRatio: VideoAspectRatio;
  videoTemplateCode: VideoTemplate;
  visualPassportId?: string;
}

/** What the service says about the video that it holds */
export interface VideoStatusProbe {
  byteLength: number;
  durationSeconds: number;
  persisted: boolean;
  providerUsed?: null | string;
  sha256?: null | string;
  summaryMessage?: null | string;
  validMp4Container: boolean;
}

/**
 * The texts travel with the verdict, so a rejection, too, has to carry title, hook, body and
 * voiceover.
 */
export interface ContentAssetReview {
  approved: boolean;
  bodyMarkdown: string;
  hookLead: string;
  note?: string;
  requestId: string;
  storyboard?: readonly StoryboardScene[];
  targetPlatforms: readonly string[];
  title: string;
  voiceoverScript: string;
}

/**
 * Gets a percentage from 1 to 99, then the two byte counts behind it.
 */
type UploadProgress = (percent: number, loaded: number, total: number) => void;

const assetPath = (id: string) => `content-assets/${encodePathSegment(id)}`;

export function createContentAssetApi(asset: ContentAssetCreate): Promise<ContentAsset> {
  const { long, render, standard } = MEDIA_PATIENCE;
  // Rendering outweighs writing: with both flags set the wait is 240 s, with invokeAiSession alone
  // 95 s, with neither 35 s.
  const writing = asset.invokeAiSession ? long : standard;
  return postForAnswer('content-assets', asset, asset.renderDedicatedVideoNow ? render : writing);
}

export function renderContentAssetVideoApi(
  assetId: string,
  video: VideoRender,
): Promise<ContentAsset> {
  return postForAnswer(`${assetPath(assetId)}/render-video`, video, MEDIA_PATIENCE.render);
}

export function uploadContentAssetVideoApi(
  assetId: string,
  { file, sourceNote }: { file: File; sourceNote: string },
  onProgress?: UploadProgress,
): Promise<ContentAsset> {
  const form = new FormData();
  form.append('file', file);
  // A note of blanks only adds no field to the form.
  Object.entries(filledTexts({ sourceNote })).forEach(([name, text]) => form.append(name, text));
  return postForAnswer(`${assetPath(assetId)}/upload-video`, form, MEDIA_PATIENCE.render, {
    onUploadProgress: ({ loaded, total }) => {
      // A total that is missing or 0 gives way to the size of the file. The multipart body is a
      // little larger than the file, so loaded may then exceed whole; sharePercent still stops at
      // 99.
      const whole = total || file.size;
      onProgress?.(sharePercent(loaded, whole), loaded, whole);
    },
  });
}

/** Between 1 and 99: it has arrived only once the service says so. */
export function sharePercent(loaded: number, total: number): number {
  // Avoids a division by zero, for instance with an empty file, by showing the middle.
  if (total <= 0) return 50;
  // 1 of 1000 bytes rounds to 0 and is shown as 1; 999 of 1000 rounds to 100 and is shown as 99.
  return Math.min(99, Math.max(1, Math.round((loaded * 100) / total)));
}

export function getContentAssetVideoStatusApi(assetId: string): Promise<VideoStatusProbe> {
  return getFromMedia(`${assetPath(assetId)}/video-status`);
}

export function getContentAssetVideoPreviewApi(assetId: string): Promise<ArrayBuffer> {
  return readMediaBytes(`${assetPath(assetId)}/video-preview`, MEDIA_PATIENCE.render);
}

export function reviewContentAssetApi(
  assetId: string,
  review: ContentAssetReview,
): Promise<ContentAsset> {
  // Without a timeout argument the undefined reaches mediaConfig, whose default of 35 s applies.
  return postForAnswer(`${assetPath(assetId)}/review`, review);
}

/** To the column of the official website */
export function publishContentAssetToPortalApi(
  assetId: string,
  request: { requestId: string },
): Promise<ContentAsset> {
  return postForAnswer(`${assetPath(assetId)}/portal-publish`, request);
}

export function unpublishContentAssetFromPortalApi(assetId: string): Promise<ContentAsset> {
  // The omitted body becomes an empty object in postToMedia, so no requestId is sent here, unlike
  // when publishing.
  return postForAnswer(`${assetPath(assetId)}/portal-unpublish`);
}

/** An archive that holds the video, too; `planId` adds what belongs to one plan. */
export function downloadPublishPackageApi(assetId: string, planId?: string): Promise<ArrayBuffer> {
  // An empty planId counts as none: the request then has no parameter, and the archive is that of
  // the package alone.
  return readMediaBytes(
    `${assetPath(assetId)}/publish-package`,
    MEDIA_PATIENCE.render,
    planId ? { planId } : undefined,
  );
}
