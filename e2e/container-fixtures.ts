import type { Page } from '@playwright/test';

import { builtPackage, serveContainerPage } from '../gateway/container/serve-page';
import { serveContainerOrigin } from '../gateway/server';
import { expect, test as base } from './fixtures';

export { expect };

interface NativeSide {
  /** Answers a call such as `Network.getStatus` from now on, also in the pages that open later. */
  answer(call: string, answer: object): Promise<void>;
  /** Presses the phone's back button. */
  back(): Promise<void>;
  /** Options of every such call so far. */
  calls(call: string): Promise<Record<string, unknown>[]>;
  emit(event: string, data?: unknown): Promise<void>;
}

/** The script in the page that plays the native side. */
declare const nativeSide: {
  answers: Record<string, unknown>;
  back(): void;
  emit(event: string, data?: unknown): void;
  log: { call: string; options: Record<string, unknown> }[];
};

/** The package on an origin of its own, its gateway on another one. */
export const test = base.extend<{ baseURL: string; native: NativeSide }>({
  baseURL: async ({ gateway }, use) => {
    const services = await serveContainerOrigin(gateway, { freshConnections: true, port: 0 });
    const page = await serveContainerPage(() => builtPackage(services.origin), { port: 0 });
    await use(page.origin);
    await page.close();
    await services.close();
  },

  native: async ({ page }, use) => {
    await page.addInitScript({ path: 'gateway/container/native-side.js' });
    const set = (given: { answer: object; call: string }) => {
      nativeSide.answers[given.call] = given.answer;
    };
    await use({
      async answer(call, answer) {
        await page.addInitScript(set, { answer, call });
        if (page.url() !== 'about:blank') await page.evaluate(set, { answer, call });
      },
      back: () => page.evaluate(() => nativeSide.back()),
      calls: (call) =>
        page.evaluate(
          (name) => nativeSide.log.filter((entry) => entry.call === name).map((e) => e.options),
          call,
        ),
      emit: (event, data) =>
        page.evaluate(([name, detail]) => nativeSide.emit(name, detail), [event, data] as const),
    });
  },
});

/** Opens the application on a phone that has never seen it. */
export async function startAndAgree(page: Page): Promise<void> {
  await page.goto('/');
  await page.getByRole('button', { name: '同意并继续' }).click();
}
