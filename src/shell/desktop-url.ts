import { parseUrl } from '@/shared/parse-url';

/** The same page on the desktop face, made on the first origin that is a web address. */
export function toDesktopUrl(address: string, gatewayOrigin: string, pageOrigin: string): string {
  for (const base of [gatewayOrigin, pageOrigin]) {
    const origin = parseWebAddress(base);
    const url = origin && parseUrl(address, pageOrigin || origin.origin);
    if (url) return desktopUrlOf(url, origin);
  }
  return address;
}

function parseWebAddress(base: string): undefined | URL {
  const url = base ? parseUrl(base) : undefined;
  return url && /^https?:$/.test(url.protocol) ? url : undefined;
}

function desktopUrlOf(source: URL, base: URL): string {
  const url = new URL(`${source.pathname}${source.search}${source.hash}`, base.origin);
  if (url.hash.startsWith('#/')) unfoldHashRoute(url);
  url.searchParams.delete('layout');
  // The phone's own pages have no desktop counterpart but its home.
  url.pathname = url.pathname.replace(/\/mobile\/(?:features|mine)$/, '/');
  return url.href;
}

/** Turns `/#/sales/leads?stage=1` into `/sales/leads?stage=1`; the address's own query wins. */
function unfoldHashRoute(url: URL): void {
  const route = url.hash.slice(1);
  const queryStart = route.indexOf('?');
  const routePath = queryStart < 0 ? route : route.slice(0, queryStart);
  const routeQuery = new URLSearchParams(queryStart < 0 ? '' : route.slice(queryStart + 1));
  url.hash = '';
  url.pathname = `${url.pathname.replace(/\/+$/, '')}${routePath}` || '/';
  const taken = new Set(url.searchParams.keys());
  for (const [name, value] of routeQuery) {
    if (!taken.has(name)) url.searchParams.append(name, value);
  }
}
