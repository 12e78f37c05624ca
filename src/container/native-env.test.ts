/*
 * Checks how build settings are read and how incidents and versions are worded. Every case starts
 * from one valid set of settings and overrides single values.
 */
import { expect, it } from 'vitest';

import { diagnosticCode } from './diagnostic-code';
import { readNativeEnv } from './native-env';
import { versionInfoText } from './version-info';

const settings = {
  APP_VERSION: '2.0.10',
  NATIVE_BUILD_NUMBER: '20261203',
  NATIVE_GATEWAY_ORIGIN: 'https://gateway.example',
  NATIVE_PROFILE: 'production',
  NATIVE_VERSION_CODE: ' 20010 ',
  NATIVE_VERSION_MANIFEST_URL: '',
};

it('reads the settings of the build', () => {
  const env = readNativeEnv(settings);
  // Spaces around the version code are ignored, and a blank manifest address gives an empty list.
  expect(env).toMatchObject({ manifestUrls: [], profile: 'production', versionCode: 20_010 });
  // The profile is compared in exact case, so a capital letter is enough to get trial.
  expect(readNativeEnv({ ...settings, NATIVE_PROFILE: 'Production' }).profile).toBe('trial');
});

it.each([
  { NATIVE_GATEWAY_ORIGIN: ' ' },
  ...['', '0', '-1', '1.5'].map((code) => ({ NATIVE_VERSION_CODE: code })),
])('does not start with %j', (wrong) => {
  expect(() => readNativeEnv({ ...settings, ...wrong })).toThrow('缺少网关源或版本号配置');
});

it('names incidents and versions', () => {
  // 10 and 0 have one hex digit each and are padded to 0A and 00.
  expect(diagnosticCode(Uint8Array.of(10, 255, 0, 123))).toBe('0AFF-007B');
  expect(versionInfoText(readNativeEnv(settings), null)).toBe(
    'CorvaneCRM 2.0.10（构建 20261203）\n服务环境：正式',
  );
  // Without a build number the brackets disappear too.
  const trial = readNativeEnv({ ...settings, NATIVE_BUILD_NUMBER: '', NATIVE_PROFILE: '' });
  expect(versionInfoText(trial, { androidRelease: '14', webViewVersion: '120.0.1' })).toBe(
    'CorvaneCRM 2.0.10\n服务环境：测试环境（gateway.example）\n' +
      '系统组件：Android System WebView 120.0.1\n手机系统：Android 14',
  );
});
