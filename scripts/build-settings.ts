import { execFileSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';

const { env } = process;

export type BuildSettings = ReturnType<typeof readBuildSettings>;

/**
 * What a build is told from outside or reads of itself; the code finds it in `import.meta.env`.
 * The gateway's origin is given when it is not the page's own, as in the container.
 */
export function readBuildSettings(gatewayOrigin = env.NATIVE_GATEWAY_ORIGIN ?? '') {
  return {
    APP_BUILD_TIME: env.APP_BUILD_TIME ?? shanghaiMinute(new Date()),
    APP_COMMIT_HASH: env.APP_COMMIT_HASH ?? currentCommit(),
    APP_VERSION: (JSON.parse(readFileSync('package.json', 'utf8')) as { version: string }).version,
    NATIVE_GATEWAY_ORIGIN: gatewayOrigin,
    CRM_SESSION_URL: env.CRM_SESSION_URL ?? `${gatewayOrigin}/crm-session`,
    /** Holds only where the page gets no runtime configuration. */
    GLOB_API_URL: env.GLOB_API_URL ?? `${gatewayOrigin}/crm-api`,
    ...legalDigests(),
    PUBLIC_ENTRY_ORIGIN: env.PUBLIC_ENTRY_ORIGIN ?? '',
    SIGN_IN_AUTHORIZE_URL: env.SIGN_IN_AUTHORIZE_URL ?? `${gatewayOrigin}/auth/oauth2/authorize`,
    SIGN_IN_CLIENT_ID: env.SIGN_IN_CLIENT_ID ?? 'CORVANE_CRM',
    SIGN_IN_SCOPE: env.SIGN_IN_SCOPE ?? 'server',
  };
}

/** The settings of the Android package in addition. */
export function readPackageSettings(gatewayOrigin: string) {
  const settings = readBuildSettings(gatewayOrigin);
  // Trial packages also trust plain addresses of this machine, which a local gateway has.
  const profile = gatewayOrigin.startsWith('https:') ? 'production' : 'trial';
  return {
    ...settings,
    NATIVE_BUILD_NUMBER:
      env.NATIVE_BUILD_NUMBER ?? settings.APP_BUILD_TIME.slice(0, 10).replaceAll('-', ''),
    NATIVE_PROFILE: env.NATIVE_PROFILE ?? profile,
    NATIVE_VERSION_CODE: env.NATIVE_VERSION_CODE ?? versionCode(settings.APP_VERSION),
    NATIVE_VERSION_MANIFEST_URL:
      env.NATIVE_VERSION_MANIFEST_URL ?? `${gatewayOrigin}/app/android/version.json`,
  };
}

function versionCode(version: string): string {
  const [major = 0, minor = 0, patch = 0] = version.split('.').map(Number);
  return String(major * 10_000 + minor * 100 + patch);
}

function shanghaiMinute(date: Date): string {
  return new Date(date.getTime() + 8 * 3_600_000).toISOString().slice(0, 16).replace('T', ' ');
}

/** SHA-256 of the legal documents that the container carries. */
function legalDigests() {
  const digest = (name: string) =>
    createHash('sha256')
      .update(readFileSync(`src/container/legal/texts/${name}.md`))
      .digest('hex');
  return {
    LEGAL_SHA256_COLLECT: digest('collect'),
    LEGAL_SHA256_PRIVACY: digest('privacy'),
    LEGAL_SHA256_SHARE: digest('share'),
    LEGAL_SHA256_TERMS: digest('terms'),
  };
}

function currentCommit(): string {
  try {
    return execFileSync('git', ['rev-parse', '--short=9', 'HEAD'], {
      encoding: 'utf8',
      stdio: ['ignore', 'pipe', 'ignore'],
    }).trim();
  } catch {
    return '';
  }
}
