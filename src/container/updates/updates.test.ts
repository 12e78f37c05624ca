/*
 * Tests the update flow from parsing a manifest to opening the download page, without network,
 * device or real time. `startUpdates` builds a fresh `ui` and a fresh set of dependencies whose
 * `fetch` answers with `published` and counts in `requests`. Because `published` is read at each
 * request, a test can publish another version between two checks. Fake timers run in each test and
 * drive the timeout, the pause between resume checks and the snooze.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { memoryStorage } from '@/framework/session/session-fixture';

import type { NativeAdapter } from '../bridge/native-adapter';
import { readNativeEnv } from '../native-env';
import { createShellUi } from '../shell-ui';
import type { ShellUiState } from '../shell-ui';
import { createContainerUpdates } from './container-updates';
import { decideUpdate, parseVersionManifest } from './update-decision';
import { fetchVersionManifestApi } from './version-manifest';

/**
 * The upper-case digest and the blank notes are there to be normalised; of the seven notes with
 * text, the first five remain.
 */
const manifest = {
  apkUrl: 'https://gateway.example/app/android/a.apk',
  minSupportedVersionCode: 0,
  publishedAt: '2026-12-18T01:30:00Z',
  releaseNotes: [' 一 ', '', '二', ' ', '三', '四', '五', '六', '七'],
  sha256: 'AB'.repeat(32),
  size: 10 * 1024 * 1024,
  versionCode: 20_011,
  versionName: '2.0.11',
};
const valid = parseVersionManifest(manifest);

it('reads a manifest whose every field keeps its rule', () => {
  expect(valid).toEqual({
    ...manifest,
    releaseNotes: ['一', '二', '三', '四', '五'],
    sha256: 'ab'.repeat(32),
  });
  // Each entry spoils the good manifest in one respect. For 2.100.0 the code 30000 is
  // arithmetically right, so it is the two-digit limit that refuses it.
  for (const wrong of [
    { versionName: '2.0.10' },
    { versionCode: 0, versionName: '0.0.0' },
    { versionCode: 30_000, versionName: '2.100.0' },
    { sha256: 'a'.repeat(63) },
    { size: 0 },
    { releaseNotes: [1] },
    { apkUrl: 'https://user@gateway.example/a.apk' },
    { apkUrl: '/a.apk' },
    { publishedAt: 'soon' },
  ]) {
    // The JSON text names the entry that failed.
    expect(parseVersionManifest({ ...manifest, ...wrong }), JSON.stringify(wrong)).toBeNull();
  }
  expect(parseVersionManifest([manifest])).toBeNull();
});

// The installed code is 20010 throughout. A minimum of 20012 lies above the published 20011 and
// gives `none`. In the last three rows the versions are equal, so the build decides against the
// published hour, 2026121809 in Shanghai.
it.each([
  [{}, '', 'optional'],
  [{ minSupportedVersionCode: 20_011 }, '', 'forced'],
  [{ minSupportedVersionCode: 20_012 }, '', 'none'],
  [{ versionCode: 20_010 }, '2026121808', 'optional'],
  // The package of that very hour.
  [{ versionCode: 20_010 }, '2026121809', 'none'],
  [{ versionCode: 20_010 }, '20261203', 'none'],
])('decides on %j for build %s: %s', (change, build, kind) => {
  expect(decideUpdate(valid && { ...valid, ...change }, 20_010, build).kind).toBe(kind);
  expect(decideUpdate(null, 20_010, build).kind).toBe('none');
});

it('reads no answer that is too long, refused or late', async () => {
  const read = (answer: () => Promise<Response>) =>
    fetchVersionManifestApi('https://gateway.example/version.json', { fetch: answer });
  const text = JSON.stringify(manifest);
  // Trailing spaces are valid around JSON, so padding changes the length alone: 65536 characters
  // pass and one more is refused.
  expect(await read(async () => new Response(text.padEnd(64 * 1024)))).toEqual(valid);
  expect(await read(async () => new Response(text.padEnd(64 * 1024 + 1)))).toBeNull();
  expect(await read(async () => new Response(text, { status: 503 }))).toBeNull();
  const never = (_url: unknown, init?: RequestInit) =>
    new Promise<Response>((_resolve, reject) => {
      // Rejects on abort as a real `fetch` does, so nothing but the timeout can end this request.
      init?.signal?.addEventListener('abort', () => reject(new Error('aborted')));
    });
  const late = fetchVersionManifestApi('https://gateway.example/v', { fetch: never });
  // Reaches the default limit of 5000 ms and lets the pending promises settle.
  await vi.advanceTimersByTimeAsync(5000);
  expect(await late).toBeNull();
});

let ui: ShellUiState;
let published: object;
let requests: number;
let native: Pick<NativeAdapter, 'downloadAndInstallApk' | 'onApkUpdateProgress' | 'openExternal'>;

function startUpdates() {
  ui = createShellUi(null);
  // Together with the `ready` phase this satisfies `isIdle`; without both, automatic checks would
  // return before any request.
  ui.businessReady = true;
  ui.startup = { phase: 'ready' };
  native = {
    downloadAndInstallApk: vi.fn(async () => ({ status: 'unsupported' as const })),
    onApkUpdateProgress: () => () => undefined,
    openExternal: vi.fn(async () => true),
  };
  return createContainerUpdates({
    env: readNativeEnv({
      NATIVE_GATEWAY_ORIGIN: 'https://gateway.example',
      NATIVE_VERSION_CODE: '20010',
      NATIVE_VERSION_MANIFEST_URL: 'https://gateway.example/app/android/version.json',
    }),
    fetch: async () => {
      requests += 1;
      return Response.json(published);
    },
    native: native as NativeAdapter,
    showStartup: (state) => {
      ui.startup = state;
    },
    showToast: () => undefined,
    storage: memoryStorage(),
    ui,
  });
}

const offered = () => ui.optionalUpdate?.manifest.versionName;

beforeEach(() => {
  vi.useFakeTimers();
  published = manifest;
  requests = 0;
});
afterEach(() => {
  vi.useRealTimers();
});

it('checks at a resume a minute after the last check, unless the consent is being withdrawn', async () => {
  const updates = startUpdates();
  // Offers nothing, but sets the time from which the minute is counted.
  updates.offerAfterStart(null);
  vi.advanceTimersByTime(59_000);
  await updates.checkUpdateOnResume();
  expect(requests).toBe(0);
  vi.advanceTimersByTime(2000);
  // 61 seconds have passed, so only the withdrawal stops this check. It leaves the time of the
  // last check untouched, which lets the next call run without another wait.
  ui.withdrawing = true;
  await updates.checkUpdateOnResume();
  expect(requests).toBe(0);
  ui.withdrawing = false;
  await updates.checkUpdateOnResume();
  expect(offered()).toBe('2.0.11');
});

it('offers a snoozed version again after a day, a newer one at once', async () => {
  const updates = startUpdates();
  await updates.checkUpdateAfterLogin();
  updates.snoozeOptional();
  // One second short of a day, so the snooze still holds.
  vi.advanceTimersByTime(86_399_000);
  await updates.checkUpdateAfterLogin();
  expect(ui.optionalUpdate).toBeNull();
  // The snooze is stored for code 20011 and does not cover 20012.
  published = { ...manifest, versionCode: 20_012, versionName: '2.0.12' };
  await updates.checkUpdateAfterLogin();
  expect(offered()).toBe('2.0.12');
  // An offer on display is not replaced by an automatic check, so it has to go first.
  ui.optionalUpdate = null;
  published = manifest;
  // The snooze is now exactly 86,400,000 ms old, which no longer counts as within the day.
  vi.advanceTimersByTime(1000);
  await updates.checkUpdateAfterLogin();
  expect(offered()).toBe('2.0.11');
});

it('leads to the download page when the native side cannot install', async () => {
  const updates = startUpdates();
  // Also remembers the manifest's address, from whose directory the download page is derived.
  await updates.checkUpdateManually();
  expect(ui.aboutCheck).toBe('found');
  await updates.updateNow();
  expect(native.openExternal).toHaveBeenCalledWith('https://gateway.example/app/android/');
  expect(ui.updateInstall).toBeNull();
});
