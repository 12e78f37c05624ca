import { fileURLToPath } from 'node:url';

import type { Plugin } from 'vite';

const ownIcon = fileURLToPath(new URL('../src/components/controls/draw-icon.ts', import.meta.url));

/** Leaves out the icon set's own component, in place of which a plain one draws. */
export function lightPackages(): Plugin {
  return {
    name: 'corvane-light-packages',
    apply: 'build',
    enforce: 'pre',
    resolveId: (source, importer = '') =>
      source.endsWith('/createLucideIcon.mjs') && importer.includes('/@lucide/') ? ownIcon : null,
  };
}
