/*
 * Builds the page config from the shared settings and adds the page shell plugin with its desktop
 * and mobile layouts.
 */
import { defineConfig } from 'vite';

import { readBuildSettings } from './scripts/build-settings.ts';
import { pageConfig } from './scripts/page-config.ts';
import { pageShell } from './scripts/page-shell.ts';

const settings = readBuildSettings();
const shared = pageConfig(settings);

/**
 * The plugins key overrides the spread one, so the shared plugins are listed again.
 */
export default defineConfig({
  ...shared,
  plugins: [
    ...shared.plugins,
    pageShell(settings, {
      early: /\/src\/bootstrap\.ts$/,
      desktop: true,
      layouts: {
        desktop: /\/src\/layouts\/basic\/index\.vue$/,
        mobile: /\/src\/layouts\/mobile\/MobileLayout\.vue$/,
      },
      styles: true,
    }),
  ],
});
