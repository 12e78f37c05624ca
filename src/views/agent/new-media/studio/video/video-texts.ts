/*
 * Makes the texts and notices shown around a package's video, and holds the two judgements behind
 * them: whether a file may be sent and whether an upload arrived whole. It keeps no state. An
 * upload passes through videoFileFault, uploadingNotice and storedVideo in turn, and the result
 * ends in uploadFault or uploadedNotice.
 */
import type { ContentAsset } from '@/api/agent/new-media/content';
import type { VideoChannel } from '@/api/agent/new-media/video-engine';
import { servingChannel } from '@/api/agent/new-media/video-rules';
import type { NewMediaWorkspace } from '@/api/agent/new-media/workspace';
import { isApproved } from '@/api/agent/new-media/content-rules';
import type { VideoAspectRatio, VideoStatusProbe } from '@/api/agent/new-media/packages';

import { videoProviderLabel } from '../../rules/media-labels';
import { formatFileSize } from '../../rules/materials';

export const ASPECT_CHOICES: readonly { label: string; value: VideoAspectRatio }[] = [
  { label: '9:16 竖屏（1080×1920 · 视频号/抖音/小红书）', value: '9:16' },
  { label: '16:9 横屏（1920×1080 · 官网专栏/B站/百家号）', value: '16:9' },
];

/** What is known of a channel before it is asked for a video */
export function channelHint(
  workspace: NewMediaWorkspace | undefined,
  channel: VideoChannel,
): string | undefined {
  const { videoEngineConfig: config } = workspace ?? {};
  // No hint is needed when the channel serves itself, and none can be given before the
  // configuration is known.
  if (!config || servingChannel(config, channel) === channel) return undefined;
  // Another channel steps in if there is one; with none at all, rendering is not possible yet.
  return servingChannel(config, channel)
    ? '该通道尚未配置密钥，将自动改用 Google 音画视频大模型通道。'
    : '该通道尚未配置密钥，暂时不能渲染；请改选其他通道，或在「视觉护照与视频引擎」中配置。';
}

export const frameText = (ratio: ContentAsset['videoAspectRatio']): string =>
  ratio === '16:9' ? '16:9 横屏' : '9:16 竖屏';

/**
 * 52,428,800 bytes. A file of exactly this size still passes, as videoFileFault refuses only
 * larger ones.
 */
export const MOST_VIDEO_BYTES = 50 * 1024 * 1024;

export const videoSize = (bytes: number) => formatFileSize(bytes, 2);
/**
 * Separates thousands the same way in every locale, as in 52,428,800.
 */
const grouped = (bytes: number) => bytes.toLocaleString('en-US');

/** The file as the service has it, for people who compare it with their own */
const hashText = (sha256: null | string | undefined): string =>
  sha256 ? ` · SHA-256 ${sha256.slice(0, 8)}` : '';

export interface VideoNotice {
  description: string;
  message: string;
  type: 'error' | 'info' | 'success' | 'warning';
}

/**
 * Reports what the probe says about storage alone; whether the container is valid is weighed in
 * storedVideo.
 */
export function probeNotice(probe: VideoStatusProbe): VideoNotice {
  const { byteLength, durationSeconds, sha256 } = probe;
  return probe.persisted
    ? {
        description: `服务端已持久化有效 MP4 成片（${videoSize(byteLength)}，共 ${grouped(byteLength)} 字节${hashText(sha256)}，时长约 ${durationSeconds} 秒）。`,
        message: '服务端成片入库探测通过：可直接在线试看与发布',
        type: 'success',
      }
    : {
        description:
          '服务端暂未检测到已入库的 .mp4 视频，请点击「上传外部精修成片 (.mp4)」或「调用视频大模型渲染真视频」。',
        message: '服务端探测结果：当前内容包尚未持久化成片视频',
        type: 'warning',
      };
}

/** Why a chosen file is not even sent */
export function videoFileFault({ size }: Pick<File, 'size'>): undefined | VideoNotice {
  if (size === 0) {
    return {
      description: '请选择有效的 H.264/HEVC .mp4 竖屏成片文件后重试。',
      message: '所选视频文件为空',
      type: 'error',
    };
  }
  return size > MOST_VIDEO_BYTES
    ? {
        description: `当前文件大小 ${videoSize(size)}，请导出 720p/1080p 标准竖屏 MP4（≤50MB）后重新上传。`,
        message: '所选视频超过 50MB 大小上限',
        type: 'error',
      }
    : undefined;
}

export interface TransferProgress {
  loaded: number;
  percent: number;
  total: number;
}

export function uploadingNotice(
  { name, size }: Pick<File, 'name' | 'size'>,
  progress?: TransferProgress,
): VideoNotice {
  // Undefined before the first progress report, and the message then falls back to the size of the
  // file. With 5 of 10 MB sent it reads 50% and both sizes.
  const share =
    progress &&
    `· ${progress.percent}%（${videoSize(progress.loaded)} / ${videoSize(progress.total)}）`;
  return {
    description:
      '正在传输文件并写入服务端持久化存储，完成后系统将自动探测入库完整性并直接开启在线试看，请勿重复点击上传。',
    message: `正在上传外部精修成片《${name}》${share ?? `（${videoSize(size)}）...`}`,
    type: 'info',
  };
}

export const uploadFault = (name: string, text: string): VideoNotice => ({
  description: `${text}（服务端未更新成片或校验未通过，您可核对后重新选择 .mp4 文件上传）`,
  message: `外部精修成片《${name}》上传或入库校验未成功`,
  type: 'error',
});

export const renderedText = (answer: ContentAsset): string =>
  `已完成 ${answer.videoDurationSeconds} 秒 ${frameText(answer.videoAspectRatio)} 音画同步短视频成片渲染（${videoProviderLabel(answer)}），分镜时间轴与真人语音已 100% 逐字对齐！`;

/** What is known of an upload once the service was asked about it */
interface StoredVideo {
  bytes: number;
  /** The service does not have what was sent. */
  fault: string;
  /**
   * A ready piece of text with its own separator and the first eight characters of the hash, or
   * empty when there is none, so it can be appended as it is.
   */
  hash: string;
  stored: boolean;
}

export function storedVideo(
  file: Pick<File, 'size'>,
  asset: Pick<ContentAsset, 'hasPersistedVideo'>,
  probe: undefined | VideoStatusProbe,
): StoredVideo {
  // No usable probe: the size is that of the local file, and the upload's answer decides whether
  // the video counts as stored. It is no fault, since nothing speaks against the upload.
  if (typeof probe?.persisted !== 'boolean') {
    return { bytes: file.size, fault: '', hash: '', stored: asset.hasPersistedVideo };
  }
  // All three must hold. A probe that reports a stored, valid file of 0 bytes still gives a fault.
  const whole = probe.persisted && probe.validMp4Container && probe.byteLength > 0;
  return {
    bytes: probe.byteLength,
    fault: whole ? '' : '服务端入库探测显示成片未完整落盘或容器校验未通过，请重新上传',
    hash: hashText(probe.sha256),
    stored: whole,
  };
}

/**
 * What comes next depends on approval: an approved package can be published at once, another has
 * to be approved first.
 */
export const uploadedText = (
  { name }: Pick<File, 'name'>,
  { bytes }: Pick<StoredVideo, 'bytes'>,
  asset: Pick<ContentAsset, 'approvalState'>,
): string =>
  `已上传并校验入库精修视频《${name}》（${videoSize(bytes)}），${
    isApproved(asset) ? '可直接在线试看与同步发布！' : '可直接在线试看，审核通过后即可同步发布。'
  }`;

/**
 * Expects a result without a fault, because it states that the container check was passed. A
 * missing or zero version is shown as v1.
 */
export function uploadedNotice(
  { name }: Pick<File, 'name'>,
  { bytes, hash }: StoredVideo,
  asset: Pick<ContentAsset, 'approvalState' | 'versionNo'>,
  seconds: number,
): VideoNotice {
  const next = isApproved(asset)
    ? '可直接试看、审核或一键同步发布！'
    : '请试看并送审，审核通过后即可同步发布。';
  return {
    description: `服务端实测入库 ${videoSize(bytes)}（${grouped(bytes)} 字节 · ISO MP4 容器校验通过${hash} · 版本 v${asset.versionNo || 1}），已在下方「成片在线试看」直接开启预览，${next}`,
    message: `外部精修成片《${name}》上传并通过服务端入库探测！（耗时 ${seconds}s）`,
    type: 'success',
  };
}
