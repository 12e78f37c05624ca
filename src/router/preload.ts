import { pagesOf } from '@/framework/access/palisk-routes';

import { coreRoutes } from './core-routes';
import { featureRoutes } from './modules';

/** Fetches the scripts of the layout and of a page ahead; opening it reports what fails. */
export function preloadPage(path: string): void {
  const pages = pagesOf([...coreRoutes, ...featureRoutes]);
  for (const { component, name, path: own } of pages) {
    if ((name !== 'Root' && own !== path) || typeof component !== 'function') continue;
    Promise.resolve((component as () => unknown)()).catch(() => undefined);
  }
}
