import axe from 'axe-core';
import type { AxeResults } from 'axe-core';
import type { Page } from '@playwright/test';

import packageFile from '../package.json' with { type: 'json' };
import { expect, phone, test } from './fixtures';

/** A finished page joins by its address. */
const desktopPages = [
  '/office/approvals',
  '/office/definitions',
  '/office/event-reminders',
  '/office/reminders',
  '/profile',
  '/sales/commercial',
  '/sales/contacts',
  '/sales/customer-operations',
  '/sales/customers',
  '/sales/invoices',
  '/sales/leads',
  '/sales/opportunities',
  '/sales/reminders',
  '/sales/visits',
  '/sales/workbench',
  '/settings/business',
];
const phonePages = [
  '/mobile/features',
  '/mobile/mine',
  '/office/approvals',
  '/sales/commercial',
  '/sales/contacts',
  '/sales/customer-operations',
  '/sales/customers',
  '/sales/invoices',
  '/sales/opportunities',
  '/sales/reminders',
  '/sales/visits',
  '/sales/workbench',
];

const preferences = `corvane-crm-console-${packageFile.version}-prod-preferences`;

/** What breaks WCAG 2.2 AA, each with the elements that do. */
async function faultsOf(page: Page): Promise<string[]> {
  const { violations } = await page.evaluate<AxeResults>(
    `${axe.source}; axe.run({ runOnly: ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa', 'wcag22aa'] })`,
  );
  return violations.flatMap(({ help, nodes }) =>
    nodes.map(({ failureSummary = '', html }) => `${help}: ${html}\n${failureSummary}`),
  );
}

async function settle(page: Page) {
  await expect(page.locator('main')).toBeVisible();
  await page.waitForLoadState('networkidle');
  await expect(page.locator('[aria-busy="true"]')).toHaveCount(0);
}

for (const face of ['desktop', 'phone'] as const) {
  test.describe(face, () => {
    if (face === 'phone') test.use(phone);

    for (const mode of ['light', 'dark']) {
      test(`finished pages can be seen and heard by all, ${mode}`, async ({ page, signIn }) => {
        test.slow();
        await page.addInitScript(
          ([key = '', value = '']) => localStorage.setItem(key, value),
          [preferences, JSON.stringify({ theme: { mode } })],
        );
        await signIn('tenantAdmin');
        for (const path of face === 'phone' ? phonePages : desktopPages) {
          // Another query has the whole page loaded anew.
          await page.goto(`/?at=${path}#${path}`);
          await settle(page);
          await expect(page.getByText('该页面正在建设中')).toBeHidden();
          expect.soft(await faultsOf(page), path).toEqual([]);
          const record = page.getByRole('button', { name: /^查看(：|$)/ }).first();
          if (await record.isVisible()) {
            await record.click();
            await settle(page);
            expect.soft(await faultsOf(page), `a record of ${path}`).toEqual([]);
          }
        }
      });
    }
  });
}
