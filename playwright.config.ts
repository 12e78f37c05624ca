import { defineConfig } from '@playwright/test';

import { microphone } from './e2e/microphone';
import { testLaunch } from './scripts/find-browser.mjs';

export default defineConfig({
  testDir: 'e2e',
  testMatch: '**/*.journey.ts',
  outputDir: '.cache/journeys',
  fullyParallel: true,
  forbidOnly: Boolean(process.env.CI),
  retries: process.env.CI ? 1 : 0,
  timeout: 60_000,
  expect: { timeout: 15_000 },
  reporter: 'list',
  projects: [
    // They build a page of their own: begun last, they would keep the others waiting for it.
    { name: 'page-bridge', testMatch: '**/page-bridge.journey.ts', workers: 1 },
    { name: 'pages', testIgnore: '**/page-bridge.journey.ts' },
  ],
  use: {
    // A press on something that still moves can miss it.
    contextOptions: { reducedMotion: 'reduce' },
    launchOptions: testLaunch(microphone({ allowed: true })),
    locale: 'zh-CN',
    // A new browser context costs as much as a short journey; what one leaves behind is taken out for the next.
    reuseContext: true,
    // One is taken at every end, in case the journey failed; nobody sees those of CI.
    screenshot: process.env.CI ? 'off' : 'only-on-failure',
    timezoneId: 'Asia/Shanghai',
    viewport: { height: 900, width: 1440 },
  },
});
