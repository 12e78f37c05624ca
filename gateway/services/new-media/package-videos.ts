/*
 * Gives a content package its finished video, by rendering or by upload, and lets callers probe or
 * fetch that video. Both ways in end in keepVideo, which puts the bytes and the spoken text into
 * the tenant's desk under the package id and brings the package's legal check, duration and
 * provider into line with them. The routes then spread revised over the package, so a new video
 * also means a higher version that waits for approval. channelFor, film, castOf and revised are
 * exported because creating and reviewing packages goes through the same steps. In a render, the
 * cast and texts must be on the package before film runs, since film reads them from there.
 */
import type { ContentAsset } from '../../../src/api/agent/new-media/content';
import type { VideoRender, VideoStatusProbe } from '../../../src/api/agent/new-media/packages';
import type { VideoChannel } from '../../../src/api/agent/new-media/video-engine';
import { servingChannel } from '../../../src/api/agent/new-media/video-rules';
import { conflict, invalid, notFound } from '../../core/error';
import { hexOf } from '../../core/hex';
import type { Gateway } from '../../core/types';
import { adLawCheck, packageTexts, spokenIn, subjectOf } from './content-texts';
import { mediaPage, mediaRoot, mediaWriters } from './media-access';
import { engineAnswer } from './media-answers';
import { entryOf, knownMaterials, mediaBook } from './media-book';
import type { MediaDesk } from './media-book';
import { checkedVideo, isMp4, sampleVideo, secondsOf } from './video-file';
import type { VideoBytes } from './video-file';

const packages = `${mediaRoot}/content-assets`;

/** What the videos of a channel are marked with */
const providers: Readonly<Record<VideoChannel, string>> = {
  ALI_BAILIAN_DOCUMENTARY: 'ALI_BAILIAN_DOCUMENTARY',
  ALI_HAPPYHORSE_PRIMARY: 'ALI_HAPPYHORSE_1_1',
  ALI_WAN_PRIMARY: 'ALI_WAN_2_7',
  GOOGLE_FLOW_PRIMARY: 'GOOGLE_FLOW_OMNI',
  KLING_VIDEO_PRIMARY: 'KLING_VIDEO_V4',
  NANO_BANANA_CINEMATIC: 'NANO_BANANA_CINEMATIC_TTS',
  VOLC_SEEDANCE_PRIMARY: 'VOLC_SEEDANCE_2_5',
};

/** The finished videos of packages: rendered, uploaded, looked at */
export function registerPackageVideos(gateway: Gateway): void {
  const book = gateway.part(mediaBook);

  gateway.post<VideoRender, ContentAsset>(
    `${packages}/:id/render-video`,
    ({ body, params, tenantId }) => {
      // The desk is looked up in each call by tenant, so one tenant's packages and videos stay
      // apart from another's.
      const desk = book.deskOf(tenantId);
      const asset = entryOf(desk.assets, params.id);
      const channel = channelFor(desk, body.preferredChannel);
      // The channel is settled before anything is written, so a refused render leaves the package
      // as it was.
      if (!channel) {
        throw conflict(
          '所选视频通道未配置密钥，请改选其他通道，或在「视觉护照与视频引擎」中配置。',
        );
      }
      const cast = castOf(desk, body);
      // The arguments are worked out before Object.assign copies anything, so a throw from
      // knownMaterials changes no field. Scene and banner that were not sent become null and do
      // not linger from an earlier render.
      Object.assign(asset, cast, {
        sceneLocationTag: body.sceneLocationTag ?? null,
        seriesBannerTitle: body.seriesBannerTitle ?? null,
        sourceMaterialIds: knownMaterials(desk, body.sourceMaterialIds),
        videoAspectRatio: body.videoAspectRatio,
        videoTemplateCode: body.videoTemplateCode,
      } satisfies Partial<ContentAsset>);
      // The new storyboard comes from the problem and keyword saved on the package, not from the
      // request. It has to be in place before film, which takes the spoken text and the scene
      // count from the package.
      if (body.refreshStoryboardFromProblem) {
        const { ctaKeyword: keyword, problemStatement: problem } = asset;
        const narrated = cast.speechMode === 'VOICEOVER_NARRATION';
        const texts = packageTexts(subjectOf({ keyword, problem }), {
          format: 'SHORT_VIDEO',
          narrated,
        });
        const { hookLead, storyboard, voiceoverScript } = texts;
        Object.assign(asset, { hookLead, storyboard, voiceoverScript });
      }
      film(desk, asset, channel);
      // A package approved at version 3 comes out of this as version 4 in PENDING_REVIEW.
      return Object.assign(asset, revised(asset));
    },
    mediaWriters,
  );

  // What is no video leaves the earlier one in its place.
  gateway.post<never, ContentAsset>(
    `${packages}/:id/upload-video`,
    async ({ files, params, tenantId }) => {
      const desk = book.deskOf(tenantId);
      const asset = entryOf(desk.assets, params.id);
      const file = files.get('file');
      if (!file) throw invalid({ file: '请选择文件。' }, '请选择要上传的成片。');
      const { bytes } = await checkedVideo(file, { megabytes: 50, onlyMp4: true });
      // No spoken text is passed for an upload, so the default in keepVideo replaces the words of
      // an earlier render, and later legal checks no longer see them.
      keepVideo(desk, asset, bytes, { provider: 'EXTERNAL_UPLOAD' });
      asset.videoGenerationSummary = `外部精修成片《${file.name}》已入库。`;
      return Object.assign(asset, revised(asset));
    },
    mediaWriters,
  );

  gateway.get<never, VideoStatusProbe>(
    `${packages}/:id/video-status`,
    async ({ params, tenantId }) => {
      const desk = book.deskOf(tenantId);
      const asset = entryOf(desk.assets, params.id);
      const video = desk.videos.get(asset.id);
      // A package without a video is a normal answer for this probe, with zeros and persisted
      // false, while the preview route answers not found.
      if (!video) {
        return { byteLength: 0, durationSeconds: 0, persisted: false, validMp4Container: false };
      }
      // Digest, length, duration and container check are taken from the stored bytes at each call,
      // so they describe what is really held and not what the package claims.
      const digest = await crypto.subtle.digest('SHA-256', video);
      return {
        byteLength: video.length,
        durationSeconds: secondsOf(video),
        persisted: true,
        providerUsed: asset.videoProviderUsed,
        sha256: hexOf(new Uint8Array(digest)),
        summaryMessage: asset.videoGenerationSummary,
        validMp4Container: isMp4(video),
      };
    },
    mediaPage,
  );

  gateway.get(
    `${packages}/:id/video-preview`,
    ({ params, tenantId }) => {
      const desk = book.deskOf(tenantId);
      const video = desk.videos.get(entryOf(desk.assets, params.id).id);
      if (!video) throw notFound('该成品包还没有入库的成片视频。');
      return new Response(video, { headers: { 'Content-Type': 'video/mp4' } });
    },
    mediaPage,
  );
}

/** The one that makes the video, as far as somebody has a key for it */
export function channelFor(desk: MediaDesk, wanted: VideoChannel): undefined | VideoChannel {
  // Without an engine configuration the result is undefined. What servingChannel returns is the
  // channel to use, so callers must go on with the result and not with the channel they wanted. A
  // render refuses when there is none, while creating a package saves it without a video.
  const config = engineAnswer(desk);
  return config && servingChannel(config, wanted);
}

/**
 * Expects aspect ratio and storyboard to be set on the package already. It does not raise the
 * version; that is left to the caller, because a package just being created stays at version 1.
 */
export function film(desk: MediaDesk, asset: ContentAsset, channel: VideoChannel): void {
  const provider = providers[channel];
  keepVideo(desk, asset, sampleVideo(asset.videoAspectRatio), {
    provider,
    spoken: spokenIn(asset),
  });
  asset.videoGenerationSummary = `按 ${asset.storyboard.length} 幕分镜合成，配音与字幕逐句对齐。`;
}

/**
 * The single place where a video enters the desk. Bytes, spoken text and package fields must
 * change together: the review route reads desk.spoken for its legal check, and the probe reports
 * provider and summary from the package next to facts from the bytes.
 */
function keepVideo(
  desk: MediaDesk,
  asset: ContentAsset,
  video: VideoBytes,
  { provider, spoken = '' }: { provider: string; spoken?: string },
): void {
  desk.videos.set(asset.id, video);
  desk.spoken.set(asset.id, spoken);
  Object.assign(asset, {
    ...adLawCheck(asset, spoken),
    hasPersistedVideo: true,
    videoDurationSeconds: secondsOf(video),
    videoProviderUsed: provider,
  } satisfies Partial<ContentAsset>);
}

/** Another text or video is a version that nobody has approved yet. */
export const revised = ({ versionNo }: ContentAsset) =>
  ({ approvalState: 'PENDING_REVIEW', versionNo: versionNo + 1 }) as const;

/** Who is seen in a video, and with that who speaks */
export function castOf(
  desk: MediaDesk,
  wanted: Pick<VideoRender, 'disableCharacterPassport' | 'visualPassportId'>,
) {
  // The switch wins over an id: with both sent, the video is narrated. The nulls are needed
  // because callers copy the result over a package, where they clear the passport of an earlier
  // render. The passport's name is copied, so renaming the passport later does not rename it on
  // the package.
  const { disableCharacterPassport, visualPassportId } = wanted;
  if (disableCharacterPassport || !visualPassportId) {
    return {
      speechMode: 'VOICEOVER_NARRATION',
      visualPassportId: null,
      visualPassportName: null,
    };
  }
  const { id, passportName } = entryOf(desk.passports, visualPassportId);
  return {
    speechMode: 'CHARACTER_DIALOGUE',
    visualPassportId: id,
    visualPassportName: passportName,
  };
}
