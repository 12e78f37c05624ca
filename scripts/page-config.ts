import { fileURLToPath } from 'node:url';

import vue from '@vitejs/plugin-vue';
import type { UserConfig } from 'vite';

import type { BuildSettings } from './build-settings.ts';
import { chunkGroups } from './chunk-groups.ts';
import { compileAhead } from './compile-ahead.ts';
import { lightPackages } from './light-packages.ts';

/** What the web page and the Android package are built with alike. */
export function pageConfig(settings: BuildSettings) {
  return {
    plugins: [vue(), lightPackages(), compileAhead()],
    resolve: { alias: { '@': fileURLToPath(new URL('../src', import.meta.url)) } },
    define: Object.fromEntries(
      Object.entries(settings).map(([name, value]) => [
        `import.meta.env.${name}`,
        JSON.stringify(value),
      ]),
    ),
    build: {
      target: 'chrome102',
      cssTarget: 'chrome102',
      modulePreload: { polyfill: false },
      rolldownOptions: { output: { codeSplitting: { groups: chunkGroups() } } },
      // The whole icon set, which only menus with an icon of their own ask for.
      chunkSizeWarningLimit: 700,
    },
  } satisfies UserConfig;
}
