import { execFileSync } from 'node:child_process';
import { readFileSync } from 'node:fs';

const { env } = process;
const gatewayOrigin = env.NATIVE_GATEWAY_ORIGIN ?? '';

/** What a build is told from outside or reads of itself; the code finds it in `import.meta.env`. */
export const buildSettings = {
  APP_BUILD_TIME: env.APP_BUILD_TIME ?? shanghaiMinute(new Date()),
  APP_COMMIT_HASH: env.APP_COMMIT_HASH ?? currentCommit(),
  APP_VERSION: (JSON.parse(readFileSync('package.json', 'utf8')) as { version: string }).version,
  /** Origin of the gateway when it is not the page's own, as in the container. */
  NATIVE_GATEWAY_ORIGIN: gatewayOrigin,
  CRM_SESSION_URL: env.CRM_SESSION_URL ?? `${gatewayOrigin}/crm-session`,
  /** Holds only where the page gets no runtime configuration. */
  GLOB_API_URL: env.GLOB_API_URL ?? `${gatewayOrigin}/crm-api`,
  SIGN_IN_AUTHORIZE_URL: env.SIGN_IN_AUTHORIZE_URL ?? `${gatewayOrigin}/auth/oauth2/authorize`,
  SIGN_IN_CLIENT_ID: env.SIGN_IN_CLIENT_ID ?? 'CORVANE_CRM',
  SIGN_IN_SCOPE: env.SIGN_IN_SCOPE ?? 'server',
};

function shanghaiMinute(date: Date): string {
  return new Date(date.getTime() + 8 * 3_600_000).toISOString().slice(0, 16).replace('T', ' ');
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
