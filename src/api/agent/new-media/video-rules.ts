import type { VideoChannel, VideoEngineConfig, VideoVendor } from './video-engine';

/** Whose keys serve a channel */
const VENDORS: Readonly<Record<VideoChannel, readonly VideoVendor[]>> = {
  ALI_BAILIAN_DOCUMENTARY: ['dashscope'],
  ALI_HAPPYHORSE_PRIMARY: ['dashscope'],
  ALI_WAN_PRIMARY: ['dashscope'],
  GOOGLE_FLOW_PRIMARY: ['google'],
  KLING_VIDEO_PRIMARY: ['kling', 'dashscope'],
  NANO_BANANA_CINEMATIC: ['google'],
  VOLC_SEEDANCE_PRIMARY: ['seedance'],
};

type Keys = Pick<VideoEngineConfig, 'autoFallbackToGoogle' | `${VideoVendor}KeyConfigured`>;

/** The channel that makes the video when this one is chosen; none where nobody has a key */
export function servingChannel(keys: Keys, chosen: VideoChannel): undefined | VideoChannel {
  const isServed = (channel: VideoChannel) =>
    VENDORS[channel].some((vendor) => keys[`${vendor}KeyConfigured`]);
  if (isServed(chosen)) return chosen;
  const instead = 'GOOGLE_FLOW_PRIMARY';
  return keys.autoFallbackToGoogle && isServed(instead) ? instead : undefined;
}
