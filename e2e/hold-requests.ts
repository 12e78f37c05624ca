import type { Page } from '@playwright/test';

/** What is asked for at an address stays on its way until the answered function is called. */
export async function holdRequests(page: Page, address: RegExp): Promise<() => void> {
  let letGo = () => {};
  const seen = new Promise<void>((resolve) => (letGo = resolve));
  await page.route(address, async (route) => {
    await seen;
    await route.continue();
  });
  return letGo;
}
