import { readFileSync, readdirSync } from 'node:fs';
import { fileURLToPath } from 'node:url';

import { playwright } from '@vitest/browser-playwright';
import { configDefaults, defineConfig, mergeConfig } from 'vitest/config';

import { testLaunch } from './scripts/find-browser.mjs';
import viteConfig from './vite.config.ts';

const browserTests = 'src/**/*.ui.test.ts';

/** A module that another file has loaded can no longer be replaced, so these share none. */
const replacingTests = ['src', 'gateway', 'scripts']
  .flatMap((folder) =>
    readdirSync(folder, { encoding: 'utf8', recursive: true }).map((file) => `${folder}/${file}`),
  )
  .filter((file) => /(?<!\.ui)\.test\.ts$/.test(file))
  .filter((file) => readFileSync(file, 'utf8').includes('vi.mock('));

const unitTests = {
  environment: 'node',
  env: { TZ: 'Asia/Shanghai' },
  // A busy machine is slow, not wrong.
  testTimeout: 60_000,
} as const;

export default mergeConfig(
  viteConfig,
  defineConfig({
    // For tests alone: the page itself is built without the gateway.
    resolve: { alias: { '@gateway': fileURLToPath(new URL('gateway', import.meta.url)) } },
    test: {
      projects: [
        {
          extends: true,
          test: {
            ...unitTests,
            name: 'unit',
            isolate: false,
            unstubGlobals: true,
            include: ['{src,gateway,scripts}/**/*.test.ts'],
            exclude: [...configDefaults.exclude, browserTests, ...replacingTests],
          },
        },
        {
          extends: true,
          test: { ...unitTests, name: 'unit-replacing', include: replacingTests },
        },
        {
          extends: true,
          // Found only while a test runs, a package would reload the page under it.
          optimizeDeps: {
            include: ['@lucide/vue', 'hono', 'pinia', 'reka-ui', 'vue', 'vue-router'],
          },
          test: {
            name: 'browser',
            include: [browserTests],
            setupFiles: ['gateway/testing-setup.ts'],
            expect: { poll: { timeout: 10_000 } },
            retry: process.env.CI ? 1 : 0,
            testTimeout: 60_000,
            browser: {
              enabled: true,
              headless: true,
              screenshotFailures: false,
              provider: playwright({
                launchOptions: testLaunch(),
                contextOptions: {
                  locale: 'zh-CN',
                  reducedMotion: 'reduce',
                  timezoneId: 'Asia/Shanghai',
                },
              }),
              instances: [{ browser: 'chromium' }],
            },
          },
        },
      ],
    },
  }),
);
