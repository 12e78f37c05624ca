import vue from '@vitejs/plugin-vue';
import { defineConfig } from 'vite';

import { readBuildSettings } from './scripts/build-settings.ts';
import { kitStyles } from './scripts/kit-styles/plugin.ts';
import { pageConfig } from './scripts/page-config.ts';
import { pageShell } from './scripts/page-shell.ts';

const settings = readBuildSettings();

export default defineConfig({
  ...pageConfig(settings),
  plugins: [
    vue(),
    kitStyles(),
    pageShell(settings, { early: /\/src\/bootstrap\.ts$/, frames: true, styles: true }),
  ],
});
