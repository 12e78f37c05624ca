import type { ContentAsset } from '../../../src/api/agent/new-media/content';
import { sizeFault } from '../../../src/api/agent/new-media/material-rules';
import { invalid } from '../../core/error';
import { landscapeVideo, portraitVideo } from './sample-videos';

export type VideoBytes = Uint8Array<ArrayBuffer>;

/** What a render leads to: a short video in the wanted shape */
export const sampleVideo = (ratio: ContentAsset['videoAspectRatio']): VideoBytes =>
  Uint8Array.from(atob(ratio === '16:9' ? landscapeVideo : portraitVideo), (character) =>
    character.charCodeAt(0),
  );

const nameAt = (bytes: Uint8Array, at: number) => String.fromCharCode(...bytes.slice(at, at + 4));

export const isMp4 = (bytes: Uint8Array): boolean => nameAt(bytes, 4) === 'ftyp';

/** As the movie header of the file says it, 0 when it says nothing */
export function secondsOf(bytes: VideoBytes): number {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  for (let at = 4; at < bytes.length - 32; at += 1) {
    if (bytes[at] !== 0x6d || nameAt(bytes, at) !== 'mvhd') continue;
    const [scale, duration] =
      bytes[at + 4] === 1
        ? [view.getUint32(at + 24), Number(view.getBigUint64(at + 28))]
        : [view.getUint32(at + 16), view.getUint32(at + 20)];
    return scale > 0 ? Math.round(duration / scale) : 0;
  }
  return 0;
}

/** An uploaded video, or the reason why it is none. Its name and type are only the uploader's word. */
export async function checkedVideo(
  file: File,
  limits: { megabytes: number; onlyMp4?: boolean },
): Promise<{ bytes: VideoBytes; mimeType: string; seconds: number }> {
  const { megabytes, onlyMp4 } = limits;
  const refused = (text: string) => invalid({ file: text }, `《${file.name}》${text}`);
  const tooLarge = sizeFault(file, megabytes);
  if (tooLarge) throw refused(tooLarge);
  const bytes = new Uint8Array(await file.arrayBuffer());
  const isWebm = [0x1a, 0x45, 0xdf, 0xa3].every((byte, at) => bytes[at] === byte);
  if (isMp4(bytes)) {
    const mimeType = nameAt(bytes, 8) === 'qt  ' ? 'video/quicktime' : 'video/mp4';
    return { bytes, mimeType, seconds: secondsOf(bytes) };
  }
  if (isWebm && !onlyMp4) return { bytes, mimeType: 'video/webm', seconds: 0 };
  throw refused(onlyMp4 ? '不是有效的 MP4 视频。' : '不是 MP4、MOV 或 WebM 视频。');
}
