import { fileURLToPath } from 'node:url';

import vue from '@vitejs/plugin-vue';
import type { Browser } from 'playwright';
import { build, preview } from 'vite';
import type { InlineConfig } from 'vite';

import { median } from './measure';

const root = fileURLToPath(new URL('record-table-page', import.meta.url));
const outDir = fileURLToPath(new URL('../.cache/bench/record-table', import.meta.url));
const runs = 9;

/**
 * The largest table of the record kit on a page of its own: how long it takes to stand when opened
 * again, at full speed, and how long a letter typed beside it waits, four times slower.
 */
export async function measureRecordTable(browser: Browser) {
  const settings: InlineConfig = {
    build: { emptyOutDir: true, outDir, target: 'chrome102' },
    configFile: false,
    logLevel: 'error',
    plugins: [vue()],
    resolve: { alias: { '@': fileURLToPath(new URL('../src', import.meta.url)) } },
    root,
  };
  await build(settings);
  const server = await preview({ ...settings, preview: { port: 0 } });
  const page = await browser.newPage({ viewport: { height: 900, width: 1440 } });
  try {
    await page.goto(server.resolvedUrls?.local[0] ?? '');
    await page.getByRole('button', { name: '打开' }).click();
    const times = await page.evaluate<number[]>(`timesToStand(${runs})`);

    const session = await page.context().newCDPSession(page);
    await session.send('Emulation.setCPUThrottlingRate', { rate: 4 });
    await page.getByLabel('关键词').click();
    await page.keyboard.type('hangzhou yunshan', { delay: 50 });
    const waits = await page.evaluate<number[]>('letterWaits');
    return { letter: median(waits), stands: median(times) };
  } finally {
    await page.close();
    await server.close();
  }
}
