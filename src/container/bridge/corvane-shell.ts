/*
 * Describes the calls and events of the native plugin and makes the object that stands for it in
 * the web view. Saving a file takes several calls: `beginDownload` gives an id, `appendDownload`
 * takes the content under that id part by part, and `finishDownload` or `abortDownload` ends it.
 * Many answers have `unknown` fields, because the types cannot vouch for what the native side
 * sends; `native-adapter.ts` compares them, as in `cleared === true`, before it relies on them.
 */
import { registerPlugin } from '@capacitor/core';
import type { PluginListenerHandle } from '@capacitor/core';

export interface DeviceInfo {
  androidRelease?: string;
  sdkInt?: number;
  webViewVersion?: string;
}

export interface PhotoResult {
  /**
   * `string & {}` admits any other status and still keeps the three literals as suggestions in an
   * editor; a plain `string` would absorb them.
   */
  status: 'denied' | 'ok' | 'unavailable' | (string & {});
  /** Where the web view can read the photo. */
  webPath?: string;
}

export interface ApkRequest {
  apkUrl: string;
  sha256: string;
  size: number;
  versionName: string;
}

export interface ApkProgressEvent {
  percent: number;
  phase: 'downloading' | 'installing' | 'verifying';
  receivedBytes: number;
  /** 0 or less when unknown. */
  totalBytes: number;
}

/** Start-up phases that the native side is told of. */
export type StartupReport =
  | 'business-entry-ready'
  | 'business-first-frame'
  | 'business-icons-ready'
  | 'consent'
  | 'consent-disagree'
  | 'error'
  | 'forced-update'
  | 'loading'
  | 'ready';

export type WebDataScope = 'all' | 'session';

/** The container's own native plugin. Older packages lack some of its methods. */
export interface CorvaneShellPlugin {
  abortDownload(options: { id: string }): Promise<unknown>;
  addListener(
    event: 'apkUpdateProgress',
    listener: (event: ApkProgressEvent) => void,
  ): Promise<PluginListenerHandle>;
  /**
   * The payload is `unknown`, so a listener has to check its shape before it reads a field.
   */
  addListener(
    event: 'authHandoff',
    listener: (event: unknown) => void,
  ): Promise<PluginListenerHandle>;
  /** `data` is a part of the file in Base64. */
  appendDownload(options: { data: string; id: string }): Promise<unknown>;
  beginDownload(options: { mimeType: string; name: string }): Promise<{ id: string }>;
  checkPermissions(): Promise<Record<string, string>>;
  clearCapturedPhotos(): Promise<unknown>;
  clearWebData(options: { scope: WebDataScope }): Promise<{ cleared?: unknown }>;
  downloadAndInstallApk?(
    options: ApkRequest,
  ): Promise<undefined | { message?: string; status?: unknown }>;
  exitApp(): Promise<unknown>;
  finishDownload(options: { id: string }): Promise<{ name: string }>;
  getInfo(): Promise<DeviceInfo>;
  openAppSettings(): Promise<{ opened?: unknown }>;
  openExternal(options: { url: string }): Promise<unknown>;
  openNetworkSettings(): Promise<{ opened?: unknown }>;
  /**
   * Answers with states by permission name, so the caller looks up the name that it asked for.
   */
  requestPermissions(options: { permissions: string[] }): Promise<Record<string, string>>;
  setAppearance(options: { dark: boolean }): Promise<unknown>;
  startupPhase(options: { phase: StartupReport }): Promise<unknown>;
  takePhoto(): Promise<PhotoResult>;
}

/**
 * Capacitor returns a proxy: calling a method that the native side lacks gives a rejected promise,
 * so failures arrive there and not as an absent property.
 */
export const CorvaneShell = registerPlugin<CorvaneShellPlugin>('CorvaneShell');
