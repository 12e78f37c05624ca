import { fileURLToPath } from 'node:url';

import vue from '@vitejs/plugin-vue';
import { defineConfig } from 'vite';

import { buildSettings } from './scripts/build-settings.ts';
import { pageShell } from './scripts/page-shell.ts';

export default defineConfig({
  plugins: [vue(), pageShell()],
  resolve: { alias: { '@': fileURLToPath(new URL('src', import.meta.url)) } },
  define: Object.fromEntries(
    Object.entries(buildSettings).map(([name, value]) => [
      `import.meta.env.${name}`,
      JSON.stringify(value),
    ]),
  ),
  build: {
    target: 'chrome102',
    cssTarget: 'chrome102',
    modulePreload: { polyfill: false },
    // The whole icon set, which only menus with an icon of their own ask for.
    chunkSizeWarningLimit: 700,
  },
});
