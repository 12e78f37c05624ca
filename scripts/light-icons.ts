import { fileURLToPath } from 'node:url';

import type { Plugin } from 'vite';

const light = fileURLToPath(new URL('../src/components/controls/draw-icon.ts', import.meta.url));

/** Draws the icons of the set with a component of our own, in place of the set's. */
export function lightIcons(): Plugin {
  return {
    name: 'corvane-light-icons',
    apply: 'build',
    enforce: 'pre',
    resolveId: (source, importer) =>
      source.endsWith('/createLucideIcon.mjs') && importer?.includes('/@lucide/') ? light : null,
  };
}
