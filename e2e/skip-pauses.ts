import type { Page } from '@playwright/test';

import type { GatewayInstance } from '../gateway/core/types';

/** Between two questions whether the service is done */
const PAUSE_MS = 2200;

/**
 * Pages ask every few seconds for what takes the service a while. Each time that it is still at it,
 * the clocks of gateway and page go on to the next question.
 */
export function skipPauses({ gateway, page }: { gateway: GatewayInstance; page: Page }) {
  page.on('response', async (answer) => {
    if (!/\/(commander|managed-ai)\//.test(answer.url())) return;
    try {
      if (!(await answer.text()).includes('"status":"RUNNING"')) return;
      gateway.clock.advance(PAUSE_MS);
      await page.clock.runFor(PAUSE_MS);
    } catch {
      // The answer or the page is gone.
    }
  });
}

/** The assistant lets the page go first, for a second. */
export async function startAssistant(page: Page) {
  await page.getByRole('main').getByRole('button').first().waitFor();
  await page.clock.runFor(1000);
}
