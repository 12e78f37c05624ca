/*
 * Runs the update flow: it looks up the published manifest, turns it into a decision and writes
 * the outcome to the shared `ui` state, or passes a forced update to `showStartup`. Automatic
 * checks wait until the application is idle and respect a snooze, while a manual check reports
 * through `ui.aboutCheck` and ignores the snooze. A successful lookup remembers `manifestUrl`,
 * without which neither an optional offer nor a download page is possible. `updateNow` then
 * installs the manifest on display and turns to the download page when there is none or the native
 * side cannot install.
 */
import type { NativeAdapter } from '../bridge/native-adapter';
import type { NativeEnv } from '../native-env';
import type { ShellUiState } from '../shell-ui';
import type { StartupState } from '../startup-state';
import { decideUpdate } from './update-decision';
import type {
  ForcedUpdate,
  OptionalUpdate,
  UpdateDecision,
  VersionManifest,
} from './update-decision';
import { isUpdateSnoozed, snoozeUpdate } from './update-snooze';
import { downloadPageOf, findVersionManifest } from './version-manifest';

interface UpdateDeps {
  env: NativeEnv;
  fetch: typeof fetch;
  native: NativeAdapter;
  showStartup: (state: StartupState) => void;
  showToast: (text: string) => void;
  storage: Storage;
  ui: ShellUiState;
}

const RESUME_CHECK_MIN_MS = 60_000;

/** Finds newer versions of the package, offers or demands them and installs them. */
export function createContainerUpdates(deps: UpdateDeps) {
  const { env, native, showStartup, showToast, storage, ui } = deps;
  /** Address of the last valid manifest. */
  let manifestUrl: null | string = null;
  // Zero lets the first resume pass the one-minute rule unless a check or `offerAfterStart` has
  // set the time before.
  let lastCheckAt = 0;

  /** The decision on the published version, or null when none can be read. */
  async function lookUp(): Promise<null | UpdateDecision> {
    const found = await findVersionManifest(env.manifestUrls, { fetch: deps.fetch });
    if (!found) return null;
    // Kept even when the decision is `none`; a later lookup that fails leaves the earlier address
    // in place.
    manifestUrl = found.url;
    return decideUpdate(found.manifest, env.versionCode, env.buildNumber);
  }

  async function checkUpdate(): Promise<UpdateDecision> {
    // A failed lookup looks like "no update" here, so `checkUpdateManually` calls `lookUp` itself
    // to tell the two apart.
    return (await lookUp()) ?? { kind: 'none' };
  }

  const isIdle = () => ui.businessReady && !ui.withdrawing && ui.startup.phase === 'ready';

  async function checkUpdateAfterLogin(): Promise<void> {
    if (!isIdle()) return;
    // Set before the request, so a resume during a slow lookup starts no second one. A check
    // refused by `isIdle` leaves the time alone, and the next resume may try at once.
    lastCheckAt = Date.now();
    const decision = await checkUpdate();
    if (decision.kind === 'forced') enterForcedUpdate(decision);
    else if (decision.kind === 'optional' && manifestUrl && !ui.optionalUpdate) {
      presentOptionalUpdate(decision.manifest, manifestUrl);
    }
  }

  async function checkUpdateOnResume(): Promise<void> {
    if (Date.now() - lastCheckAt >= RESUME_CHECK_MIN_MS) await checkUpdateAfterLogin();
  }

  async function checkUpdateManually(): Promise<void> {
    if (ui.aboutCheck === 'checking') return;
    ui.aboutCheck = 'checking';
    const decision = await lookUp();
    if (!decision) ui.aboutCheck = 'failed';
    else if (decision.kind === 'forced') enterForcedUpdate(decision);
    else if (decision.kind === 'optional' && manifestUrl) {
      ui.aboutCheck = 'found';
      // The snooze is not consulted, because the user asked for this check. During a withdrawal
      // the result is noted but no offer opens.
      if (!ui.withdrawing) ui.optionalUpdate = { manifest: decision.manifest, manifestUrl };
    } else {
      ui.aboutCheck = 'latest';
      showToast('已是最新版本');
    }
  }

  async function peekAvailableVersion(): Promise<string> {
    const decision = await checkUpdate();
    // Empty both when nothing newer exists and when no manifest could be read.
    return decision.kind === 'none' ? '' : decision.manifest.versionName;
  }

  /** Offers what the start found, once the application is in front. */
  function offerAfterStart(found: null | OptionalUpdate): void {
    // The start counts as a check, so a resume within the next minute asks nothing.
    lastCheckAt = Date.now();
    if (found && manifestUrl) presentOptionalUpdate(found.manifest, manifestUrl);
  }

  function presentOptionalUpdate(manifest: VersionManifest, url: string): void {
    // Checked again although the caller was idle, since the state may have changed while the
    // lookup was awaited.
    if (ui.withdrawing || ui.startup.phase !== 'ready') return;
    if (isUpdateSnoozed(storage, manifest.versionCode, Date.now())) return;
    ui.optionalUpdate = { manifest, manifestUrl: url };
  }

  const isInstalling = () =>
    ui.updateInstall?.phase === 'downloading' || ui.updateInstall?.phase === 'verifying';

  function snoozeOptional(): void {
    // A running download keeps its offer and progress; clearing them here would hide an
    // installation that goes on.
    if (isInstalling()) return;
    const offered = ui.optionalUpdate;
    if (offered) snoozeUpdate(storage, offered.manifest.versionCode, Date.now());
    ui.optionalUpdate = null;
    ui.updateInstall = null;
  }

  function enterForcedUpdate(decision: ForcedUpdate): void {
    // Comes before the withdrawal test, because a value left at `checking` would block later
    // manual checks.
    ui.aboutCheck = 'idle';
    if (ui.withdrawing) return;
    ui.about = null;
    ui.aboutConfirm = false;
    ui.optionalUpdate = null;
    showStartup({ decision, phase: 'forced-update' });
  }

  async function updateNow(): Promise<void> {
    if (isInstalling()) return;
    const { startup } = ui;
    const manifest =
      startup.phase === 'forced-update' ? startup.decision.manifest : ui.optionalUpdate?.manifest;
    if (!manifest) {
      await openUpdateDownloadPage();
      return;
    }
    const { apkUrl, sha256, size, versionName } = manifest;
    const begun = { percent: 0, receivedBytes: 0, totalBytes: size };
    ui.updateInstall = { ...begun, phase: 'downloading' };
    const stopProgress = native.onApkUpdateProgress(
      ({ percent, phase, receivedBytes, totalBytes }) => {
        // A percentage of 100.4 becomes 100 and -1 becomes 0. A reported total of 0 is replaced by
        // the size from the manifest.
        ui.updateInstall = {
          percent: Math.min(100, Math.max(0, Math.round(percent))),
          phase,
          receivedBytes,
          totalBytes: totalBytes > 0 ? totalBytes : size,
        };
      },
    );
    const { message, status } = await native.downloadAndInstallApk({
      apkUrl,
      sha256,
      size,
      versionName,
    });
    // Ends the progress reports first, so that a late one cannot overwrite the final state.
    stopProgress();
    if (status === 'installing') {
      ui.updateInstall = null;
      showToast('正在调起系统安装界面…');
    } else if (status === 'unsupported') {
      ui.updateInstall = null;
      await openUpdateDownloadPage();
    } else {
      const error = message || '下载安装包失败，请重试或改用浏览器下载';
      // `begun` sets the counters back to zero, and `failed` does not count as installing, so
      // `updateNow` can be called again.
      ui.updateInstall = { ...begun, error, phase: 'failed' };
    }
  }

  async function openUpdateDownloadPage(): Promise<void> {
    const page = manifestUrl && downloadPageOf(manifestUrl);
    // The same message covers an address not yet known, one that gives no page, and a page that
    // did not open.
    if (!page || !(await native.openExternal(page))) showToast('未能打开下载页，请稍后重试');
  }

  return {
    checkUpdate,
    checkUpdateAfterLogin,
    checkUpdateManually,
    checkUpdateOnResume,
    enterForcedUpdate,
    offerAfterStart,
    openUpdateDownloadPage,
    peekAvailableVersion,
    presentOptionalUpdate,
    snoozeOptional,
    updateNow,
  };
}
