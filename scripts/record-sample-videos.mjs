// node scripts/record-sample-videos.mjs
// Records the two short videos that the local gateway answers renders with, one for each shape.
import { writeFile } from 'node:fs/promises';
import { chromium } from '@playwright/test';

import { findBrowser } from './find-browser.mjs';

const target = new URL('../gateway/services/new-media/sample-videos.ts', import.meta.url);
const browser = await chromium.launch({ executablePath: findBrowser() });
const page = await browser.newPage();
/**
 * Playwright sends the function's source to the page, so it can use only its argument and the
 * browser's globals, nothing from this module.
 */
const portrait = await page.evaluate(record, [216, 384]);
const landscape = await page.evaluate(record, [384, 216]);
await browser.close();
await writeFile(
  target,
  `// Written by scripts/record-sample-videos.mjs: two seconds of MP4 each, in Base64
export const portraitVideo =
  '${portrait}';
export const landscapeVideo =
  '${landscape}';
`,
);

/**
 * In the browser: a workbench under a lamp, and a part that moves past the camera.
 * @param {number[]} size
 */
async function record([width = 0, height = 0]) {
  const canvas = document.createElement('canvas');
  Object.assign(canvas, { height, width });
  const pen = canvas.getContext('2d');
  const recorder = new MediaRecorder(canvas.captureStream(12), {
    mimeType: 'video/mp4;codecs=vp9',
    videoBitsPerSecond: 20_000,
  });
  /** @type {Blob[]} */
  const parts = [];
  recorder.ondataavailable = ({ data }) => parts.push(data);
  // Listened for before recording starts, so the event cannot be missed.
  const stopped = new Promise((resolve) => recorder.addEventListener('stop', resolve));
  const began = performance.now();
  const timer = setInterval(() => {
    // Runs from 0 to 1 over two seconds and stays at 1 for late ticks.
    const done = Math.min(1, (performance.now() - began) / 2000);
    // Corners are fractions of the canvas, and later shapes cover earlier ones. Halfway through,
    // at a width of 216, the moving part starts at 0.4 × 216 = 86.4 and the bar below is 108 wide.
    for (const [colour, x, y, right, bottom] of /** @type {const} */ ([
      ['#20303f', 0, 0, 1, 1],
      ['#2f4558', 0, 0.62, 1, 1],
      ['#dbe7ef', 0.44, 0.2, 0.56, 0.3],
      ['#f2b84b', 0.1 + done * 0.6, 0.54, 0.3 + done * 0.6, 0.62],
      ['#0369a1', 0, 0.96, done, 1],
    ])) {
      if (!pen) continue;
      pen.fillStyle = colour;
      pen.fillRect(x * width, y * height, (right - x) * width, (bottom - y) * height);
    }
  }, 80);
  // Without a time slice the recorder hands over its data on stopping, before the stop event; the
  // parts are complete only once that has come.
  recorder.start();
  await new Promise((resolve) => setTimeout(resolve, 2000));
  recorder.stop();
  await stopped;
  clearInterval(timer);
  const bytes = new Uint8Array(await new Blob(parts).arrayBuffer());
  // btoa takes only characters up to 255, so each byte becomes one character first.
  return btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join(''));
}
