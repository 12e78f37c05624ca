import { parseUrl } from '@/shared/parse-url';

/** An address that somebody typed or a platform gave, if it leads to a web page. */
export function outsideAddress(address: null | string | undefined): string | undefined {
  const url = parseUrl((address ?? '').trim());
  return url && ['http:', 'https:'].includes(url.protocol) ? url.href : undefined;
}
