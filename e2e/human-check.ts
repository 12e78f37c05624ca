/*
 * Passes the human verification in a browser by reading the answer from the running gateway and
 * entering it through the page's own controls. Both functions wait for the same success message,
 * so callers can submit as soon as they return. The puzzle takes one distance, the picture an
 * ordered list of points.
 */
import type { Page } from '@playwright/test';

import type { Gateway } from '../gateway/core/types';
import { humanVerification } from '../gateway/services/acquisition/human-verification';
import { expect } from './fixtures';

/** Moves the piece into its gap, as a visitor does who sees it. */
export async function solvePuzzle(page: Page, gateway: Gateway, { byKeys = false } = {}) {
  const slider = page.getByRole('slider', { name: '拖动滑块使拼图重合' });
  await expect(slider).toBeEnabled();
  const x = gateway.part(humanVerification).solution()[0]?.x ?? 0;
  if (byKeys) {
    await slider.focus();
    for (let step = 0; step < x; step += 1) await slider.press('ArrowRight');
    await slider.press('Enter');
  } else await slider.fill(String(x));
  await expect(page.getByText('验证成功，可以提交')).toBeVisible();
}

/** Marks the words of a picture without a pointer. */
export async function markWords(page: Page, gateway: Gateway) {
  const picture = page.getByRole('application', { name: '验证图片' });
  await picture.focus();
  // Where the mark is taken to stand when the picture gets the focus; the presses below are
  // counted from here.
  const aim = { x: 155, y: 78 };
  for (const word of gateway.part(humanVerification).solution()) {
    for (const [axis, back, on] of [
      ['x', 'ArrowLeft', 'ArrowRight'],
      ['y', 'ArrowUp', 'ArrowDown'],
    ] as const) {
      // One press counts as 8: for a word at x 200, (200 - 155) / 8 = 5.6 gives 6 presses to the
      // right.
      const steps = Math.round((word[axis] - aim[axis]) / 8);
      for (let step = 0; step < Math.abs(steps); step += 1)
        await picture.press(steps < 0 ? back : on);
      // Keeps the place reached, here 155 + 48 = 203, and not the word's own 200. Rounding is
      // therefore at most 4 off on an axis and does not add up from word to word.
      aim[axis] += steps * 8;
    }
    await picture.press('Enter');
  }
  await expect(page.getByText('验证成功，可以提交')).toBeVisible();
}
