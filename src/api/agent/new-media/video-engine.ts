/*
 * Reads and changes how videos are made: which channel is preferred, which vendor keys and models
 * serve it, and which instructions the agent follows. Keys are written in plain text but appear in
 * the configuration only masked, with a flag for their presence. The probe is a separate call that
 * changes no setting through its body and reports on the channels.
 */
import { MEDIA_PATIENCE, postForAnswer, postToMedia } from './media-request';

/** A way to have videos made by a model */
export type VideoChannel =
  | 'ALI_BAILIAN_DOCUMENTARY'
  | 'ALI_HAPPYHORSE_PRIMARY'
  | 'ALI_WAN_PRIMARY'
  | 'GOOGLE_FLOW_PRIMARY'
  | 'KLING_VIDEO_PRIMARY'
  | 'NANO_BANANA_CINEMATIC'
  | 'VOLC_SEEDANCE_PRIMARY';

/**
 * Each name is also the prefix of three configuration fields, such as klingKeyConfigured,
 * klingKeyMasked and klingKeySource. servingChannel builds the first of them at run time, so the
 * spelling here must match the field names.
 */
export type VideoVendor = 'dashscope' | 'google' | 'kling' | 'seedance';

/** Where a vendor's key lies; anything but `TENANT_VAULT` is the one of the runtime environment. */
type VideoKeyState = { [V in VideoVendor as `${V}KeyConfigured`]: boolean } & {
  [V in VideoVendor as `${V}KeyMasked`]?: null | string;
} & { [V in VideoVendor as `${V}KeySource`]?: null | string };

interface VideoModels {
  dashscopeModel?: null | string;
  googleImageModel?: null | string;
  googleVideoModel?: null | string;
  happyhorseModel?: null | string;
  klingModel?: null | string;
  seedanceModel?: null | string;
}

export interface VideoEngineConfig extends VideoKeyState, VideoModels {
  /**
   * In servingChannel this matters only when the chosen channel has no key: with a google key
   * present, GOOGLE_FLOW_PRIMARY then takes over; otherwise no channel serves.
   */
  autoFallbackToGoogle: boolean;
  lastProbeStatus?: null | string;
  lastProbeSummary?: null | string;
  preferredChannel: VideoChannel;
}

/** An empty key leaves the stored one. */
export interface VideoEngineConfigWrite {
  autoFallbackToGoogle: boolean;
  /**
   * Since an empty key keeps the stored one, removal needs a flag of its own for each vendor.
   */
  clearTenantDashscopeKey: boolean;
  clearTenantGoogleKey: boolean;
  clearTenantKlingKey: boolean;
  clearTenantSeedanceKey: boolean;
  dashscopeModel?: string;
  googleImageModel?: string;
  googleVideoModel?: string;
  happyhorseModel?: string;
  klingModel?: string;
  plainDashscopeApiKey?: string;
  plainGoogleApiKey?: string;
  plainKlingApiKey?: string;
  plainSeedanceApiKey?: string;
  preferredChannel: VideoChannel;
  reason?: string;
  requestId: string;
  seedanceModel?: string;
}

/** How the channels answered just now */
export interface VideoEngineProbe {
  activePrimaryChannel: string;
  dashscopeReady: boolean;
  dashscopeSummary?: null | string;
  googleReady: boolean;
  googleSummary?: null | string;
  klingReady: boolean;
  klingSummary?: null | string;
  overallStatus: string;
  seedanceSummary?: null | string;
}

/** The instructions that the video-producing agent follows */
export interface DocumentarySkill {
  manifestJson: string;
  skillCode: string;
  skillMarkdown: string;
  storageLocation?: null | string;
  storageMode: string;
  version: string;
}

export function saveVideoEngineConfigApi(config: VideoEngineConfigWrite): Promise<unknown> {
  return postToMedia('video-engine/config', config);
}

export function probeVideoEngineApi(): Promise<VideoEngineProbe> {
  // Waits up to 95 s instead of the usual 35 s for the answer.
  return postForAnswer('video-engine/probe', {}, MEDIA_PATIENCE.long);
}

export function saveDocumentarySkillApi(skill: {
  manifestJson: string;
  reason?: string;
  requestId: string;
  skillMarkdown: string;
}): Promise<DocumentarySkill> {
  // The path fixes which skill is written, so the body names no skillCode; the answer brings it
  // with the stored record.
  return postForAnswer('agent-skills/documentary-video-producer', skill);
}
