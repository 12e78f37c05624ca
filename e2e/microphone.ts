import { writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { expect } from '@playwright/test';
import type { Page } from '@playwright/test';

import { encodeMonoWav } from '../src/records/communications/intake/encode-mono-wav';
import { button } from './questions';

/** A tone of 440 Hz in the place of a voice */
function voice(): string {
  const file = join(tmpdir(), `crm-journey-voice-${process.pid}.wav`);
  const tone = Float32Array.from({ length: 32_000 }, (_, nth) =>
    Math.sin((2 * Math.PI * 440 * nth) / 16_000),
  );
  writeFileSync(file, new Uint8Array(encodeMonoWav(tone)));
  return file;
}

/** What a browser is started with, to have a microphone that its user lets the page have or not */
export const microphone = ({ allowed }: { allowed: boolean }) => [
  '--use-fake-device-for-media-stream',
  `--use-fake-ui-for-media-stream${allowed ? '' : '=deny'}`,
  `--use-file-for-fake-audio-capture=${voice()}`,
];

/** Pieces of sound that the page has taken in */
declare const heard: { pieces: number };

/** Begins to record a call with a customer. */
export async function recordCall(page: Page, customer: string): Promise<void> {
  await page.addInitScript(() => {
    const counted: typeof heard = { pieces: 0 };
    Object.assign(globalThis, { heard: counted });
    const { prototype } = BaseAudioContext;
    const create = prototype.createScriptProcessor;
    prototype.createScriptProcessor = function (...sizes) {
      const processor = create.apply(this, sizes);
      processor.addEventListener('audioprocess', () => (counted.pieces += 1));
      return processor;
    };
  });
  await page.goto('/?layout=desktop#/sales/follow-ups');
  const subjects = page.getByRole('region', { name: '跟进对象' });
  await subjects.getByRole('button', { name: customer }).first().click();
  await page.getByRole('combobox', { name: '跟进方式' }).click();
  await page.getByRole('option', { name: '电话' }).click();
  await page.getByText('新增沟通音频').click();
  await page.getByRole('checkbox', { name: /^我确认已告知相关人员/ }).check();
  await button(page, '录制沟通音频（最多10分钟）').click();
}

/** Sound comes by real time, whatever the page's clock says: a second of it. */
export async function hearSome(page: Page): Promise<void> {
  await expect(page.getByText(/^正在本机录音/)).toBeVisible();
  await expect.poll(() => page.evaluate(() => heard.pieces)).toBeGreaterThan(4);
}
