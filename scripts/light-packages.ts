import { fileURLToPath } from 'node:url';

import type { Plugin } from 'vite';

const ownIcon = fileURLToPath(new URL('../src/components/controls/draw-icon.ts', import.meta.url));
const noFetch = '\0no-fetch';

/**
 * Leaves out what packages bring along for others: the icon set's own component, in place of which
 * a plain one draws, and the HTTP client's second way to send, which it never takes in a browser.
 */
export function lightPackages(): Plugin {
  return {
    name: 'corvane-light-packages',
    apply: 'build',
    enforce: 'pre',
    load: (id) =>
      id === noFetch ? 'export const getFetch = undefined, isFetchAdapter = () => false;' : null,
    resolveId(source, importer = '') {
      if (source.endsWith('/createLucideIcon.mjs') && importer.includes('/@lucide/')) {
        return ownIcon;
      }
      return importer.endsWith('/axios/lib/adapters/adapters.js') && source === './fetch.js'
        ? noFetch
        : null;
    },
  };
}
