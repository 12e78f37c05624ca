import { requestClient } from '@/api/request';
import { pagesOf } from '@/framework/access/palisk-routes';
import { defaultPreferences, preferences } from '@/framework/preferences';
import { currentLayoutMode } from '@/shell/layout-decision';

import { coreRoutes } from './core-routes';
import { firstReads } from './first-reads';
import { featureRoutes } from './modules';

/** Fetches the scripts of the layout and of a page ahead; opening it reports what fails. */
export function preloadPage(path: string): void {
  const pages = pagesOf([...coreRoutes, ...featureRoutes]);
  for (const { component, name, path: own } of pages) {
    if ((name !== 'Root' && own !== path) || typeof component !== 'function') continue;
    Promise.resolve((component as () => unknown)()).catch(() => undefined);
  }
}

/**
 * Asks for what the first page will read, together with the grant and before the page's own scripts
 * are there: a slow device then draws the page once, a slow network is waited for once less.
 */
export function readAhead(address: string): void {
  const usual = defaultPreferences().extension.defaultTableSize;
  // Lists of another length are asked for by other addresses.
  if (preferences.extension.defaultTableSize !== usual) return;
  for (const read of firstReads[`${currentLayoutMode()} ${address}`] ?? []) {
    const [, service, path = read] =
      /^(\/(?:admin|crm-[a-z]+|foundation-api))(.+)$/.exec(read) ?? [];
    requestClient.getEarly(path, service ? { baseURL: service } : {});
  }
}
