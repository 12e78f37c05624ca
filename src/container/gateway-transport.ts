/*
 * Patches fetch and XMLHttpRequest.open of a window so that calls to certain paths of the page's
 * origin reach the gateway. Both patches ask rewriteToGateway for the new address and pass the
 * original on when it answers null. A Request cannot change its address, so retargetRequest builds
 * a copy. Code that keeps a reference to fetch from before the installation bypasses the
 * rewriting.
 */
import { parseUrl } from '@/shared/parse-url';

const GATEWAY_FIRST_SEGMENTS: ReadonlySet<string> = new Set([
  'admin',
  'auth',
  'foundation-api',
  'job',
  'palisk-auth',
]);

/** The gateway serves the revocation under the platform's own path. */
const GATEWAY_PATH_ALIASES: Readonly<Record<string, string>> = {
  '/palisk-auth/token/logout': '/auth/token/logout',
};

/**
 * Symbol.for looks in the global registry, so a second copy of this module finds the same mark.
 */
const INSTALLED = Symbol.for('corvane-crm.native-gateway-transport');

/**
 * Sends the application's same-origin calls to the gateway, since the container serves the page
 * from an origin of its own. False when the window has it already.
 */
export function installNativeGatewayTransport(
  target: Window & typeof globalThis,
  gatewayOrigin: string,
): boolean {
  // Patching again would wrap the functions already patched.
  if (INSTALLED in target) return false;
  const pageOrigin = target.location.origin;
  assertOrigin(pageOrigin, '页面源');
  assertOrigin(gatewayOrigin, '网关源');
  if (pageOrigin === gatewayOrigin) throw new Error('网关源不能与原生包页面源相同');
  const rewrite = (address: string) => rewriteToGateway(address, pageOrigin, gatewayOrigin);

  // The browser's fetch fails when it is called on an object other than its window.
  const send = target.fetch.bind(target);
  target.fetch = async (input, init) => {
    if (!(input instanceof target.Request)) return send(rewrite(String(input)) ?? input, init);
    const address = rewrite(input.url);
    return send(address ? await retargetRequest(target.Request, address, input) : input, init);
  };

  const { prototype } = target.XMLHttpRequest;
  const open = prototype.open as (this: XMLHttpRequest, ...args: unknown[]) => void;
  prototype.open = function openAtGateway(
    this: XMLHttpRequest,
    method: string,
    address: string | URL,
    ...rest: unknown[]
  ) {
    // The rest is spread to keep the argument count: an explicit undefined for async would make
    // the request synchronous.
    open.call(this, method, rewrite(String(address)) ?? address, ...rest);
  };

  Object.defineProperty(target, INSTALLED, { value: true });
  return true;
}

/** The address at the gateway, or null for one that is none of the gateway's. */
export function rewriteToGateway(
  address: string,
  pageOrigin: string,
  gatewayOrigin: string,
): null | string {
  // Relative addresses resolve against the root, whatever page is open: crm-api/v1 becomes
  // /crm-api/v1.
  const url = parseUrl(address, `${pageOrigin}/`);
  if (!url || url.origin !== pageOrigin || !isGatewayPath(url.pathname)) return null;
  return gatewayOrigin + (GATEWAY_PATH_ALIASES[url.pathname] ?? url.pathname) + url.search;
}

function isGatewayPath(path: string): boolean {
  // A pathname starts with a slash, so piece 0 is empty: /crm-x/1 gives '', 'crm-x' and '1'.
  const segment = path.split('/')[1] ?? '';
  return GATEWAY_FIRST_SEGMENTS.has(segment) || /^crm-./.test(segment);
}

async function retargetRequest(
  RequestClass: typeof Request,
  address: string,
  request: Request,
): Promise<Request> {
  // The Request constructor throws on a body with GET or HEAD. Reading the body of another method
  // uses up the original request.
  const bodiless = ['GET', 'HEAD'].includes(request.method.toUpperCase());
  const body = bodiless ? undefined : await request.arrayBuffer();
  const { cache, credentials, integrity, keepalive, method, mode, redirect, referrerPolicy } =
    request;
  return new RequestClass(address, {
    body: body?.byteLength ? body : undefined,
    cache,
    credentials,
    headers: new Headers(request.headers),
    integrity,
    keepalive,
    method,
    // A copy cannot have the mode of a navigation.
    mode: mode === 'navigate' ? undefined : mode,
    redirect,
    referrerPolicy,
    signal: request.signal,
  });
}

function assertOrigin(text: string, label: string): void {
  const url = parseUrl(text);
  if (!url) throw new Error(`${label}不是有效的源：${text}`);
  if (url.origin !== text) throw new Error(`${label}必须是不带路径的源：${text}`);
}
