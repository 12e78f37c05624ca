/*
 * Checks the fixed answers of the adapter, its time limit, the removal of listeners, the reading
 * of installation results and the address rules. Each adapter is built from small objects in place
 * of the plugin and the standard services, so a test supplies just the methods it needs. Fake
 * timers let the five-second limit pass at once.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import type { CorvaneShellPlugin } from './corvane-shell';
import { createNativeAdapter } from './native-adapter';
import type { StandardServices } from './native-adapter';
import { isTrustedExternalUrl } from './trusted-url';

/**
 * Shared by the whole file and never reset; its count holds because a single test hands it out.
 */
const remove = vi.fn(async () => undefined);
const broken = () => Promise.reject(new Error('"CorvaneShell" plugin is Not Implemented'));
const apk = {
  apkUrl: 'https://gateway.example/a.apk',
  sha256: 'a'.repeat(64),
  size: 1,
  versionName: '2.0.11',
};

/**
 * The empty options leave the defaults in force: plain `http` is refused and clearing waits 5000
 * ms.
 */
function adapter(plugin: object = {}, services: object = {}) {
  return createNativeAdapter(plugin as CorvaneShellPlugin, {}, services as StandardServices);
}

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

it('answers for a native side that is missing or fails', async () => {
  // Two kinds of failure: with empty objects the call itself throws a `TypeError`, with the
  // proxies a method returns a rejected promise. Both must give the same answers.
  for (const native of [
    adapter(),
    adapter(
      new Proxy({}, { get: () => broken }),
      new Proxy({}, { get: () => ({ getStatus: broken, open: broken, setStyle: broken }) }),
    ),
  ]) {
    native.reportStartup('loading');
    // Stops listening at once, although the registration fails.
    native.onBackButton(() => undefined)();
    await native.setSystemBarsDark(true);
    await native.exitApp();
    expect(await native.checkPermission('camera')).toBe('prompt');
    expect(await native.requestPermission('camera')).toBe('denied');
    expect(await native.clearWebData('all')).toBe(false);
    expect(await native.getInfo()).toBeNull();
    expect(await native.networkAvailable()).toBeNull();
    expect(await native.openExternal('https://corvane.example')).toBe(false);
    expect(await native.openAppSettings()).toBe(false);
    expect(await native.takePhoto()).toEqual({ status: 'unavailable' });
    expect(await native.downloadAndInstallApk(apk)).toEqual({ status: 'unsupported' });
    // A save has no fixed answer for this step: the download bridge needs the rejection to show
    // its failure toast.
    await expect(native.beginDownload('a.txt', 'text/plain')).rejects.toThrow();
  }
});

it('waits five seconds for the clearing of web data', async () => {
  // This promise never settles, so only the time limit can answer.
  const cleared = adapter({ clearWebData: () => new Promise(() => undefined) }).clearWebData('all');
  await vi.advanceTimersByTimeAsync(5000);
  expect(await cleared).toBe(false);
  expect(await adapter({ clearWebData: async () => ({ cleared: true }) }).clearWebData('all')).toBe(
    true,
  );
});

it('removes a listener that was given up before it was registered', async () => {
  let register: (handle: { remove: typeof remove }) => void = () => undefined;
  const addListener = () =>
    new Promise((resolve) => {
      // Runs while `onBackButton` is being called, so `register` already holds the real `resolve`
      // when `stop` comes.
      register = resolve;
    });
  const stop = adapter({}, { app: { addListener } }).onBackButton(() => undefined);
  stop();
  // The second call must not lead to a second removal.
  stop();
  register({ remove });
  await vi.runAllTimersAsync();
  expect(remove).toHaveBeenCalledTimes(1);
});

// A known status passes through with its message. An unknown text such as 'no_space' becomes
// 'failed' and keeps its message, while no answer, or a status that is not text, becomes
// 'unsupported'.
it.each([
  [{ status: 'installing' }, { status: 'installing' }],
  [
    { message: '校验未通过', status: 'checksum_mismatch' },
    { message: '校验未通过', status: 'checksum_mismatch' },
  ],
  [
    { message: '空间不足', status: 'no_space' },
    { message: '空间不足', status: 'failed' },
  ],
  [undefined, { status: 'unsupported' }],
  [{ status: 7 }, { status: 'unsupported' }],
])('reads the installation answer %j', async (answer, result) => {
  const native = adapter({ downloadAndInstallApk: async () => answer });
  expect(await native.downloadAndInstallApk(apk)).toEqual(result);
  // The address is checked before the plugin is asked, so the result is the same for each row.
  const untrusted = { ...apk, apkUrl: 'http://gateway.example/a.apk' };
  expect((await native.downloadAndInstallApk(untrusted)).message).toBe('安装包下载地址不受信任');
});

it.each([
  ['https://corvane.example/x', true, true],
  ['https://user@corvane.example', false, false],
  [`https://corvane.example/${'x'.repeat(2025)}`, false, false],
  ['ftp://corvane.example', false, false],
  ['/app/android/', false, false],
  ['http://corvane.example', false, false],
  ['http://localhost:8788', false, true],
  ['http://127.0.0.1', false, true],
  ['http://10.1.2.3', false, true],
  ['http://172.16.0.1', false, true],
  ['http://172.32.0.1', false, false],
  ['http://192.168.1.20', false, true],
  ['http://192.169.0.1', false, false],
])('trusts %s: %s, in trial packages %s', (address, production, trial) => {
  expect(isTrustedExternalUrl(address)).toBe(production);
  expect(isTrustedExternalUrl(address, true)).toBe(trial);
});
