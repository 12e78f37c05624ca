import { html } from 'hono/html';

import type { VersionManifest } from '../../src/container/updates/update-decision';
import { versionCodeOf } from '../../src/container/updates/update-decision';
import { hexOf } from '../core/hex';
import type { Gateway } from '../core/types';
import { platformPage } from '../platform/layout';

interface Release {
  /** Versions below it must update; none unless given. */
  minVersionName?: string;
  publishedAt: string;
  releaseNotes: string[];
  versionName: string;
}

const folder = '/app/android/';
const open = { anonymous: true };

/** The published version of the Android package; `publish` offers another one. */
export function androidRelease() {
  let release: Release = {
    // The hour of its build: a later one would offer a package to itself.
    publishedAt: '2026-12-03T17:00:00+08:00',
    releaseNotes: ['客户列表支持按负责人筛选', '优化弱网下的保存提示'],
    versionName: '2.0.10',
  };
  return {
    get current() {
      return release;
    },
    publish(next: Partial<Release>) {
      release = { ...release, ...next };
    },
  };
}

/** Version manifest, package and download page of the phone container. */
export function registerAndroidRelease(gateway: Gateway) {
  const releases = gateway.part(androidRelease);
  const fileName = () => `corvane-crm-${releases.current.versionName}.apk`;

  gateway.get<unknown, Promise<VersionManifest>>(
    `${folder}version.json`,
    async ({ request }) => {
      const { minVersionName, publishedAt, releaseNotes, versionName } = releases.current;
      const bytes = packageOf(versionName);
      return {
        apkUrl: new URL(folder + fileName(), request.url).href,
        minSupportedVersionCode: versionCodeOf(minVersionName ?? '') ?? 0,
        publishedAt,
        releaseNotes,
        sha256: hexOf(new Uint8Array(await crypto.subtle.digest('SHA-256', bytes))),
        size: bytes.length,
        versionCode: versionCodeOf(versionName) ?? 0,
        versionName,
      };
    },
    open,
  );

  gateway.get(
    folder,
    () =>
      platformPage(
        '下载CorvaneCRM',
        html`<p>版本 ${releases.current.versionName}，适用于安卓手机</p>
          <a href="${folder + fileName()}" download>下载安装包</a>`,
      ),
    open,
  );

  gateway.get(
    `${folder}:file{.+\\.apk}`,
    () =>
      new Response(packageOf(releases.current.versionName), {
        headers: { 'Content-Type': 'application/vnd.android.package-archive' },
      }),
    open,
  );
}

/** Bytes in the place of a real package. */
function packageOf(versionName: string): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(3 * 1024 * 1024);
  bytes.set(new TextEncoder().encode(`CorvaneCRM ${versionName}`));
  return bytes;
}
