/*
 * Checks the sign-ups of a campaign on a phone, and that an address can carry them elsewhere. One
 * journey copies a link on the phone and opens it in a second, desktop-sized context; the other
 * opens the address of a single sign-up and then lifts that restriction.
 */
import { devices } from '@playwright/test';

import { campaignBook } from '../gateway/services/campaigns/campaign-book';
import { expect, phone, staff, test } from './fixtures';
import { button, row } from './questions';

// Reading the clipboard back needs its own permission, besides the one for writing.
test.use({ ...phone, permissions: ['clipboard-read', 'clipboard-write'] });

test('the sign-ups seen on the phone open on a computer by their link', async ({
  browser,
  page,
  signIn,
}) => {
  await signIn('sales');
  await page.goto('/#/sales/marketing');
  await button(page, '查看留资：HD-2026-001 · 工业自动化展 · 上海站').click();
  await expect(page.getByRole('heading', { name: '方启明' })).toBeVisible();
  await button(page, '复制电脑端链接').click();
  await expect(page.getByText(/^已复制链接/).first()).toBeVisible();
  const link = await page.evaluate(() => navigator.clipboard.readText());

  const computer = await (await browser.newContext(devices['Desktop Chrome'])).newPage();
  // The new context has no session, so the link is opened after signing in there too.
  await signIn('sales', computer);
  await computer.goto(link);
  await expect(row(computer, '方启明')).toContainText('待处理');
  await expect(computer.getByText('工业自动化展 · 上海站')).toBeVisible();
  await computer.close();
});

test('the notification of a sign-up shows that one alone', async ({ gateway, page, signIn }) => {
  const signUps = gateway.part(campaignBook).signUps.ofTenant(staff.sales.tenantId);
  // If the sign-up is missing, both ids are undefined and the heading below does not appear.
  const { campaignId, id } =
    signUps.find(({ submission }) => submission.fullName === '方启明')?.submission ?? {};
  await signIn('sales');
  await page.goto(`/#/sales/marketing-submissions?campaignId=${campaignId}&submissionId=${id}`);
  await expect(page.getByRole('heading', { name: '方启明' })).toBeVisible();
  await expect(page.getByText('共 1 条')).toBeVisible();
  // Once the condition is gone, another sign-up of the campaign appears, so the single result came
  // from the address.
  await button(page, '移除条件：指定记录').click();
  await expect(page.getByRole('heading', { name: '孟晓晴' })).toBeVisible();
});
