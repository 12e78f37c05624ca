/*
 * Derives the container's Vite configuration from the page's own. The gateway's origin decides the
 * settings, which go into the shared configuration, the page shell and the files that tell the
 * container about its build. A plugin swaps the entry script and supplies those files, from memory
 * while developing and as assets in a build.
 */
import { readFileSync } from 'node:fs';

import type { Plugin, UserConfig } from 'vite';

import { runtimeConfigScript } from '../gateway/services/runtime-config.ts';
import { readPackageSettings } from './build-settings.ts';
import { pageConfig } from './page-config.ts';
import { pageShell } from './page-shell.ts';

/** Where `npm start` and `npm run dev` open the gateway for the container. */
const localGateway = 'http://127.0.0.1:8788';

type PackageSettings = ReturnType<typeof readPackageSettings>;

/** The web package of the Android container: the same application behind an entry of its own. */
export function containerConfig(
  gatewayOrigin = process.env.NATIVE_GATEWAY_ORIGIN || localGateway,
): UserConfig {
  // An origin passed in wins over the environment, and an empty variable counts as unset. Unless
  // NATIVE_PROFILE says otherwise, an origin without https gives the profile `trial`.
  const settings = readPackageSettings(gatewayOrigin);
  const shared = pageConfig(settings);
  return {
    ...shared,
    build: { ...shared.build, outDir: 'dist-container' },
    cacheDir: 'node_modules/.vite-container',
    plugins: [
      ...shared.plugins,
      containerPackage(settings),
      // Fetched while the container checks network and version; it runs them later.
      pageShell(settings, { desktop: false, early: /\/src\/(bootstrap|main)\.ts$/, styles: false }),
    ],
  };
}

function containerPackage(settings: PackageSettings): Plugin {
  // Made once, so that the development server and the build hand out the same text.
  const runtimeConfig = runtimeConfigScript(`${settings.NATIVE_GATEWAY_ORIGIN}/crm-api`);
  const files = {
    '_app.config': runtimeConfig,
    'native-build.json': `${JSON.stringify(buildRecord(settings), null, 2)}\n`,
    'startup-error.html': readFileSync('src/container/startup-error.html', 'utf8'),
  };
  return {
    name: 'corvane-container-package',
    configureServer({ middlewares }) {
      // Registered before Vite's own middlewares, which could otherwise answer this path with the
      // page.
      middlewares.use('/_app.config', (_request, response) => {
        response.setHeader('Content-Type', 'text/javascript').end(runtimeConfig);
      });
    },
    generateBundle() {
      for (const [fileName, source] of Object.entries(files)) {
        // `fileName` keeps the exact name; with `name` the build could add a hash, and the file
        // could not be found by a fixed path.
        this.emitFile({ fileName, source, type: 'asset' });
      }
    },
    transformIndexHtml: {
      order: 'pre',
      // Has to run before Vite reads the page's scripts, or the build would follow the web entry.
      handler: (html) => html.replace('/src/main.ts', '/src/container/main.ts'),
    },
  };
}

/** Tells the native side what it carries. */
function buildRecord(settings: PackageSettings) {
  // The version code arrives as text and is written as a number: version 1.4.2 gives 10402 unless
  // NATIVE_VERSION_CODE is set.
  return {
    schema: 1,
    bundle: 'corvane-crm-business',
    versionName: settings.APP_VERSION,
    versionCode: Number(settings.NATIVE_VERSION_CODE),
    buildNumber: settings.NATIVE_BUILD_NUMBER,
    builtAt: settings.APP_BUILD_TIME,
    commit: settings.APP_COMMIT_HASH,
    profile: settings.NATIVE_PROFILE,
    gatewayOrigin: settings.NATIVE_GATEWAY_ORIGIN,
    versionManifestUrl: settings.NATIVE_VERSION_MANIFEST_URL,
    mobileWebUrl: process.env.MOBILE_WEB_URL ?? `${settings.NATIVE_GATEWAY_ORIGIN}/`,
  };
}
