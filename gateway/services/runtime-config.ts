import type { Gateway } from '../core/types';

/** Tells the page its gateway: the host that was asked, so that one build serves every port. */
export function registerRuntimeConfig(gateway: Gateway) {
  gateway.get(
    '/_app.config',
    ({ request }) =>
      new Response(runtimeConfigScript(`${new URL(request.url).origin}/crm-api`), {
        headers: { 'Cache-Control': 'no-cache', 'Content-Type': 'text/javascript; charset=utf-8' },
      }),
    { anonymous: true },
  );
}

export function runtimeConfigScript(apiBase: string): string {
  const config = JSON.stringify({ GLOB_API_URL: apiBase });
  return `Object.defineProperty(window, '__CRM_CONFIG__', { value: Object.freeze(${config}) });`;
}
