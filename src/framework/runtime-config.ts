/** Set by the script `/_app.config` before the first module runs; nothing can replace it later. */
interface RuntimeConfig {
  GLOB_API_URL?: string;
}

function readRuntimeConfig(): RuntimeConfig | undefined {
  return (globalThis as { __CRM_CONFIG__?: RuntimeConfig }).__CRM_CONFIG__;
}

function buildSetting(value: unknown, fallback = ''): string {
  return (typeof value === 'string' && value.trim()) || fallback;
}

/** Address of the default service: the gateway's origin and `/crm-api`. */
export function readApiBase(): string {
  const runtime = readRuntimeConfig();
  return runtime ? (runtime.GLOB_API_URL ?? '') : buildSetting(import.meta.env.GLOB_API_URL);
}

/** Origin of the gateway when its address is a full one; empty when the page itself serves it. */
export function readGatewayOrigin(): string {
  try {
    const { origin, protocol } = new URL(readApiBase());
    return protocol === 'http:' || protocol === 'https:' ? origin : '';
  } catch {
    return '';
  }
}

/** Where phones and the browser extension reach the gateway */
export function readPublicEntryOrigin(): string {
  const own = buildSetting(import.meta.env.PUBLIC_ENTRY_ORIGIN);
  return (own || readGatewayOrigin() || window.location.origin).replace(/\/+$/, '');
}

/** Root-relative unless the build names a platform of its own, so that one build serves any host. */
export const signInConfig = Object.freeze({
  authorizeUrl: buildSetting(import.meta.env.SIGN_IN_AUTHORIZE_URL, '/auth/oauth2/authorize'),
  bffBaseUrl: buildSetting(import.meta.env.CRM_SESSION_URL, '/crm-session'),
  clientId: buildSetting(import.meta.env.SIGN_IN_CLIENT_ID, 'CORVANE_CRM'),
  scope: buildSetting(import.meta.env.SIGN_IN_SCOPE, 'server'),
});
