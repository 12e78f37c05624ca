/** The settings that the package was built with. */
export interface NativeEnv {
  buildNumber: string;
  gatewayOrigin: string;
  /** None or one address. */
  manifestUrls: readonly string[];
  profile: 'production' | 'trial';
  versionCode: number;
  versionName: string;
}

/**
 * Builds the frozen settings object and throws when the gateway origin is missing or the version
 * code is unusable, so callers can rely on both.
 */
export function readNativeEnv(settings: Record<string, unknown>): NativeEnv {
  const read = (name: string) => readSetting(settings, name);
  const gatewayOrigin = read('NATIVE_GATEWAY_ORIGIN');
  // '20010' becomes 20010, while 'abc' (NaN), '2.5' and '-1' are refused by the check below.
  const versionCode = Number(read('NATIVE_VERSION_CODE'));
  if (!gatewayOrigin || !Number.isSafeInteger(versionCode) || versionCode <= 0) {
    throw new Error('安卓网页包缺少网关源或版本号配置');
  }
  const manifestUrl = read('NATIVE_VERSION_MANIFEST_URL');
  return Object.freeze({
    buildNumber: read('NATIVE_BUILD_NUMBER'),
    gatewayOrigin,
    manifestUrls: manifestUrl ? [manifestUrl] : [],
    profile: read('NATIVE_PROFILE') === 'production' ? 'production' : 'trial',
    versionCode,
    versionName: read('APP_VERSION'),
  });
}

/**
 * A value that is not a string, the number 20010 for instance, is not converted but treated like
 * an absent setting.
 */
function readSetting(settings: Record<string, unknown>, name: string): string {
  const value = settings[name];
  return typeof value === 'string' ? value.trim() : '';
}
