/*
 * Wraps the plugin and the standard Capacitor services in one object whose methods mostly resolve
 * to a fallback instead of rejecting. `orElse` supplies the fallback, `within` adds a time limit,
 * and `subscribe` turns an asynchronous registration into a function that can be called at once to
 * stop. Beginning, appending and finishing a download are left to reject, since the caller must
 * abort the save. Addresses for pages and packages pass `isTrustedExternalUrl` before anything
 * native sees them.
 */
import { App } from '@capacitor/app';
import { Browser } from '@capacitor/browser';
import type { PluginListenerHandle } from '@capacitor/core';
import { Network } from '@capacitor/network';
import type { ConnectionStatus } from '@capacitor/network';
import { StatusBar, Style } from '@capacitor/status-bar';

import { installApk } from './apk-install';
import type { ApkInstallResult } from './apk-install';
import { CorvaneShell } from './corvane-shell';
import type {
  ApkProgressEvent,
  ApkRequest,
  CorvaneShellPlugin,
  DeviceInfo,
  PhotoResult,
  StartupReport,
  WebDataScope,
} from './corvane-shell';
import { isTrustedExternalUrl } from './trusted-url';

/**
 * Narrowed to the methods in use, so that a test can pass small objects.
 */
export interface StandardServices {
  app: Pick<typeof App, 'addListener'>;
  browser: Pick<typeof Browser, 'open'>;
  network: Pick<typeof Network, 'addListener' | 'getStatus'>;
  statusBar: Pick<typeof StatusBar, 'setStyle'>;
}

interface AdapterOptions {
  /** Trusts plain addresses of this machine and of private networks. */
  allowLoopbackHttp?: boolean;
  /**
   * How long `clearWebData` waits before it answers false; 5000 unless given.
   */
  clearWebDataMs?: number;
}

type Unsubscribe = () => void;

/** The only way to the native side. Whatever it lacks or fails at has a fixed answer. */
export interface NativeAdapter {
  abortDownload(id: string): Promise<void>;
  /** Rejects when the native side fails, as do the other two steps of a save. */
  appendDownload(id: string, data: string): Promise<void>;
  beginDownload(name: string, mimeType: string): Promise<string>;
  /**
   * Answers 'prompt' when the state cannot be learned, so the user is still asked.
   */
  checkPermission(permission: string): Promise<string>;
  clearCapturedPhotos(): Promise<void>;
  clearWebData(scope: WebDataScope): Promise<boolean>;
  downloadAndInstallApk(request: ApkRequest): Promise<ApkInstallResult>;
  exitApp(): Promise<void>;
  /** The name under which the file was saved. */
  finishDownload(id: string): Promise<string>;
  getInfo(): Promise<DeviceInfo | null>;
  /**
   * Null means that the state could not be read, which differs from being offline.
   */
  networkAvailable(): Promise<boolean | null>;
  onApkUpdateProgress(listener: (event: ApkProgressEvent) => void): Unsubscribe;
  onAuthHandoff(listener: (event: unknown) => void): Unsubscribe;
  onBackButton(listener: () => void): Unsubscribe;
  onNetworkChange(listener: (available: boolean) => void): Unsubscribe;
  onResume(listener: () => void): Unsubscribe;
  openAppSettings(): Promise<boolean>;
  openExternal(url: string): Promise<boolean>;
  openNetworkSettings(): Promise<boolean>;
  reportStartup(phase: StartupReport): void;
  /**
   * Answers 'denied' on failure, which sends the permission guide on to its sheet for refusals.
   */
  requestPermission(permission: string): Promise<string>;
  setAppearance(dark: boolean): Promise<void>;
  setSystemBarsDark(dark: boolean): Promise<void>;
  takePhoto(): Promise<PhotoResult>;
}

const defaultServices: StandardServices = {
  app: App,
  browser: Browser,
  network: Network,
  statusBar: StatusBar,
};

export function createNativeAdapter(
  plugin: CorvaneShellPlugin = CorvaneShell,
  { allowLoopbackHttp = false, clearWebDataMs = 5000 }: AdapterOptions = {},
  { app, browser, network, statusBar }: StandardServices = defaultServices,
): NativeAdapter {
  // Drops the result as well as the failure, so callers can wait for the end but learn nothing
  // from it.
  const ignoringFailure = (call: () => Promise<unknown>) =>
    orElse<unknown>(call, undefined).then(() => undefined);
  // Only an exact `opened: true` counts; an empty answer makes the property access throw, and that
  // also ends as false.
  const opened = (call: () => Promise<{ opened?: unknown }>) =>
    orElse(async () => (await call()).opened === true, false);

  return {
    abortDownload: (id) => ignoringFailure(() => plugin.abortDownload({ id })),
    // Being `async`, it turns even a method that does not exist into a rejection, which the
    // `catch` of a save handles.
    async appendDownload(id, data) {
      await plugin.appendDownload({ data, id });
    },
    beginDownload: async (name, mimeType) => (await plugin.beginDownload({ mimeType, name })).id,
    checkPermission: (permission) =>
      orElse(async () => (await plugin.checkPermissions())[permission] ?? 'prompt', 'prompt'),
    clearCapturedPhotos: () => ignoringFailure(() => plugin.clearCapturedPhotos()),
    // `within` has no path for a rejection, so `orElse` must stay inside it. A false after the
    // time limit does not mean that nothing was cleared: the native call is not cancelled.
    clearWebData: (scope) =>
      within(
        clearWebDataMs,
        orElse(async () => (await plugin.clearWebData({ scope })).cleared === true, false),
        false,
      ),
    // A refused address resolves to a failed result with a message, so the caller handles it like
    // any other failed installation.
    downloadAndInstallApk: (request) =>
      isTrustedExternalUrl(request.apkUrl, allowLoopbackHttp)
        ? installApk(plugin, request)
        : Promise.resolve({ message: '安装包下载地址不受信任', status: 'failed' }),
    exitApp: () => ignoringFailure(() => plugin.exitApp()),
    finishDownload: async (id) => (await plugin.finishDownload({ id })).name,
    getInfo: () => orElse<DeviceInfo | null>(async () => (await plugin.getInfo()) ?? null, null),
    networkAvailable: () =>
      orElse<boolean | null>(async () => isAvailable(await network.getStatus()), null),
    onApkUpdateProgress: (listener) =>
      subscribe(listener, (guarded) => plugin.addListener('apkUpdateProgress', guarded)),
    onAuthHandoff: (listener) =>
      subscribe(listener, (guarded) => plugin.addListener('authHandoff', guarded)),
    // Drops the event data, because the listener takes no arguments.
    onBackButton: (listener) =>
      subscribe(listener, (guarded) => app.addListener('backButton', () => guarded())),
    onNetworkChange: (listener) =>
      subscribe(listener, (guarded) =>
        network.addListener('networkStatusChange', (status) => guarded(isAvailable(status))),
      ),
    onResume: (listener) =>
      subscribe(listener, (guarded) => app.addListener('resume', () => guarded())),
    openAppSettings: () => opened(() => plugin.openAppSettings()),
    async openExternal(url) {
      if (!isTrustedExternalUrl(url, allowLoopbackHttp)) return false;
      const succeeds = (call: () => Promise<unknown>) =>
        orElse(async () => {
          await call();
          return true;
        }, false);
      // The plugin gets its turn only when the browser call fails; false means that both failed.
      return (
        (await succeeds(() => browser.open({ url }))) ||
        (await succeeds(() => plugin.openExternal({ url })))
      );
    },
    openNetworkSettings: () => opened(() => plugin.openNetworkSettings()),
    reportStartup(phase) {
      // Nobody waits for a report, so a slow or failing native side cannot hold up the start.
      void ignoringFailure(() => plugin.startupPhase({ phase }));
    },
    requestPermission: (permission) =>
      orElse(async () => {
        const states = await plugin.requestPermissions({ permissions: [permission] });
        // An answer that leaves out the requested name counts as a refusal.
        return states[permission] ?? 'denied';
      }, 'denied'),
    setAppearance: (dark) => ignoringFailure(() => plugin.setAppearance({ dark })),
    // Capacitor names the style after the background: `Style.Dark` draws light text for a dark
    // one.
    setSystemBarsDark: (dark) =>
      ignoringFailure(() => statusBar.setStyle({ style: dark ? Style.Dark : Style.Light })),
    takePhoto: () => orElse<PhotoResult>(() => plugin.takePhoto(), { status: 'unavailable' }),
  };
}

/** A status without a connection but of an unknown kind may still be one. */
function isAvailable({ connected, connectionType }: ConnectionStatus): boolean {
  return connected || connectionType !== 'none';
}

/**
 * Takes a function and not a promise, so that an error thrown while the call is being made is
 * caught too.
 */
async function orElse<T>(call: () => Promise<T>, fallback: T): Promise<T> {
  try {
    // Without `await` a rejection would leave the function past the `catch`.
    return await call();
  } catch {
    return fallback;
  }
}

/**
 * Resolves with whichever comes first. The timer is cleared after an answer, and an answer after
 * the timer changes nothing, since a promise settles once.
 */
function within<T>(milliseconds: number, answer: Promise<T>, fallback: T): Promise<T> {
  return new Promise((resolve) => {
    const timer = setTimeout(() => resolve(fallback), milliseconds);
    void answer.then((value) => {
      clearTimeout(timer);
      resolve(value);
    });
  });
}

/** The native side registers a listener later than asked, maybe after nobody wants it any more. */
function subscribe<Args extends unknown[]>(
  listener: (...args: Args) => void,
  register: (guarded: (...args: Args) => void) => Promise<PluginListenerHandle>,
): Unsubscribe {
  // Turns false once and for good; it silences the listener at once, while the native removal may
  // take longer.
  let wanted = true;
  const registration = orElse<PluginListenerHandle | undefined>(
    () =>
      register((...args) => {
        // Events may still arrive between the stop and the removal of the handle.
        if (wanted) listener(...args);
      }),
    undefined,
  );
  return () => {
    // A repeated stop must not remove the handle twice.
    if (!wanted) return;
    wanted = false;
    // Waits for the registration, so a stop that came before the handle existed still removes it.
    // After a failed registration there is no handle, and a failing removal is ignored.
    void registration.then((handle) => handle?.remove()).catch(() => undefined);
  };
}
