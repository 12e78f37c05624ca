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
