/*
 * Renders the real container screens in a browser and drives them by clicks and by the
 * controller's own methods. Before each test a new shell is built from a stored consent, an
 * adapter with only a few native calls and a fetch that answers with the manifest. The faked
 * clearing and exit write into `steps`, which shows their order at a withdrawal. The logo test
 * needs no shell and renders its component alone.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { render } from 'vitest-browser-vue';
import { page } from 'vitest/browser';

import '@/styles/index.css';
import { memoryStorage } from '@/framework/session/session-fixture';

import type { NativeAdapter } from '../bridge/native-adapter';
import { CONSENT_STORAGE_KEY } from '../consent';
import { createNativeShellController } from '../native-shell-controller';
import type { NativeShellController } from '../native-shell-controller';
import { readNativeEnv } from '../native-env';
import BrandLogo from './BrandLogo.vue';
import NativeShellRoot from './NativeShellRoot.vue';

/**
 * Version code 20,011 is one above the running 20,010 and the minimum is 0, so the update can be
 * put off. The size of 10 × 1024 × 1024 bytes is what appears as 10.0 MB.
 */
const manifest = {
  apkUrl: 'https://gateway.example/app/android/a.apk',
  minSupportedVersionCode: 0,
  publishedAt: '2026-12-18T01:30:00Z',
  releaseNotes: [],
  sha256: 'a'.repeat(64),
  size: 10 * 1024 * 1024,
  versionCode: 20_011,
  versionName: '2.0.11',
};

let steps: string[];
let shell: NativeShellController;

beforeEach(() => {
  steps = [];
  const storage = memoryStorage();
  const versions = { collect: 'V1.3', privacy: 'V1.3', share: 'V1.3', terms: 'V1.2' };
  const consent = { acceptedAt: '2026-12-17T02:00:00Z', schema: 1, versions };
  storage.setItem(CONSENT_STORAGE_KEY, JSON.stringify(consent));
  const native: Partial<NativeAdapter> = {
    // push returns the new length, at least 1, so the clearing reports true, a success.
    clearWebData: async (scope) => Boolean(steps.push(`clear ${scope}`)),
    exitApp: async () => void steps.push('exit'),
    getInfo: async () => ({ androidRelease: '14', webViewVersion: '120.0.6099.230' }),
    reportStartup: () => undefined,
  };
  shell = createNativeShellController({
    document,
    env: readNativeEnv({
      APP_VERSION: '2.0.10',
      NATIVE_GATEWAY_ORIGIN: 'https://gateway.example',
      NATIVE_PROFILE: 'production',
      NATIVE_VERSION_CODE: '20010',
      NATIVE_VERSION_MANIFEST_URL: 'https://gateway.example/app/android/version.json',
    }),
    fetch: async () => Response.json(manifest),
    mountScreens: () => undefined,
    native: native as NativeAdapter,
    storage,
    window,
  });
  // start() is not called here, so the machine does not run and the phase is set by hand.
  shell.ui.startup = { phase: 'ready' };
});

it('tells the version, offers a snoozed update and opens documents above', async () => {
  await render(NativeShellRoot, { props: { controller: shell } });
  shell.openAbout();
  const about = page.getByRole('dialog', { name: '关于与版本' });
  await expect.element(about.getByText('版本 2.0.10')).toBeVisible();
  // Of '120.0.6099.230' just the major version is shown; `exact` makes the test fail if more
  // follows.
  await expect
    .element(about.getByText('Android System WebView 120', { exact: true }))
    .toBeVisible();
  // 02:00 UTC is 10:00 in UTC+8, so the day of the consent is the same in both.
  await expect.element(about.getByText('版本 V1.2，已于 2026-12-17 同意')).toBeVisible();
  await expect.element(about.getByText('服务地址')).not.toBeInTheDocument();

  const offer = page.getByRole('dialog', { name: '发现新版本' });
  // The second round proves that putting the update off does not stop a check by hand from
  // offering the same version again.
  for (let check = 0; check < 2; check += 1) {
    await about.getByRole('button', { name: '检查更新' }).click();
    await expect.element(offer.getByText('10.0 MB')).toBeVisible();
    // Back closes the topmost layer, here the offer, and leaves the about dialog open for the next
    // round.
    shell.handleBack();
    await expect.element(offer).not.toBeInTheDocument();
  }

  await about.getByRole('button', { name: '用户协议' }).click();
  const terms = page.getByRole('dialog', { name: '用户协议' });
  await terms.getByText('目录').click();
  await terms.getByRole('button', { name: '十四、联系我们' }).click();
  const heading = terms.getByRole('heading', { name: '十四、联系我们' });
  // A jump from the contents must move the focus as well as the scroll position.
  await expect.element(heading).toHaveFocus();
  await expect.element(heading).toBeInViewport();
  // The first back closes the document, the second the about dialog beneath it.
  shell.handleBack();
  await expect.element(terms).not.toBeInTheDocument();
  shell.handleBack();
  await expect.element(about).not.toBeInTheDocument();
});

it('withdraws the consent once, and nothing interrupts it', async () => {
  await render(NativeShellRoot, { props: { controller: shell } });
  // Replaced by the promise's resolver once logout is called, so the test decides when the
  // sign-out ends.
  let signedOut = () => undefined as void;
  const logout = vi.fn(() => new Promise<void>((resolve) => (signedOut = resolve)));
  shell.openAbout({ logout });
  await page.getByRole('button', { name: '撤回隐私政策同意' }).click();
  const confirm = page.getByRole('alertdialog', { name: '撤回隐私政策同意？' });
  await confirm.getByRole('button', { name: '撤回并退出' }).click();
  // Both a second confirmation and the back button come while the sign-out is pending, and neither
  // may have an effect.
  void shell.confirmWithdraw();
  shell.handleBack();
  await expect.element(confirm.getByRole('button', { name: '正在撤回……' })).toBeDisabled();
  await expect.element(confirm.getByRole('button', { name: '取消' })).toBeDisabled();
  // Nothing is cleared and the app stays open until the sign-out has finished.
  expect(steps).toEqual([]);
  signedOut();
  // Polled, because the remaining steps follow asynchronously; the data must be cleared before the
  // exit.
  await expect.poll(() => steps).toEqual(['clear all', 'exit']);
  expect(logout).toHaveBeenCalledTimes(1);
  expect(shell.ui.consent).toBeNull();
});

it('draws a logo whatever is missing', async () => {
  const { container, rerender } = await render(BrandLogo, { props: { dark: true, size: 64 } });
  const image = () => container.querySelector('img');
  // Plays a failed image load without needing a file that is really absent.
  const fail = () => image()?.dispatchEvent(new Event('error'));
  expect(image()?.src).toMatch(/logo-dark\.png$/);
  fail();
  await expect.poll(() => image()?.src).toMatch(/logo\.png$/);
  fail();
  // With the dark and the plain picture both failed, a letter is left.
  await expect.poll(() => container.textContent).toBe('C');
  // Switching the theme there and back must try the dark picture again instead of keeping the
  // earlier failure.
  await rerender({ dark: false });
  await rerender({ dark: true });
  expect(image()?.src).toMatch(/logo-dark\.png$/);
});
