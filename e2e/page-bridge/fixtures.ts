import { rm } from 'node:fs/promises';

import { build } from 'vite';

import type { UiActionStep } from '../../src/api/agent/ui-actions';
import type { UiActionResult } from '../../src/records/page-bridge/plan';
import { test as base } from '../fixtures';
import type { Assistant, PlanOrder } from './entry';

export { expect, staff } from '../fixtures';

interface Agent {
  /** The same with the user's confirmation of the step that waits. */
  confirm(steps: UiActionStep[]): Promise<UiActionResult>;
  hiddenFields(...keys: string[]): Promise<string[]>;
  /** The same steps are the same plan. */
  run(steps: UiActionStep[], order?: Partial<Omit<PlanOrder, 'plan'>>): Promise<UiActionResult>;
}

declare const assistant: Assistant;

/** Of this process alone: another one would build into it while the pages are open. */
const folder = `.cache/page-bridge/${process.pid}`;

/** `agent` gives the open page what the agent service would. */
export const test = base.extend<{ agent: Agent }, { pageFolder: string }>({
  agent: async ({ page }, use) => {
    const plans: UiActionStep[][] = [];
    const agent: Agent = {
      confirm: (steps) => agent.run(steps, { confirmedByUser: true }),
      hiddenFields: (...keys) => page.evaluate((given) => assistant.hiddenFields(given), keys),
      run(steps, order) {
        if (!plans.includes(steps)) plans.push(steps);
        const gateId = `gate-${plans.indexOf(steps)}`;
        return page.evaluate((given) => assistant.run(given), {
          approvalMode: 'CONFIRM_ALL_WRITES',
          confirmedByUser: false,
          plan: { actionToken: 'token', gateId, steps },
          ...order,
        } satisfies PlanOrder);
      },
    };
    await use(agent);
  },

  pageFolder: [
    // eslint-disable-next-line no-empty-pattern -- the runner reads the names of the first argument
    async ({}, use) => {
      await build({
        build: { emptyOutDir: true, minify: false, outDir: folder, reportCompressedSize: false },
        logLevel: 'error',
        plugins: [
          {
            name: 'journey-entry',
            transformIndexHtml: {
              handler: (html) => html.replace('/src/main.ts', '/e2e/page-bridge/entry.ts'),
              order: 'pre',
            },
          },
        ],
      });
      await use(folder);
      await rm(folder, { force: true, recursive: true });
    },
    { scope: 'worker', timeout: 120_000 },
  ],
});
