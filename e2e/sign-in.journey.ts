import type { Page } from '@playwright/test';

import { expect, phone, samplePassword, staff, test } from './fixtures';

async function enterPlatform(page: Page, account: string) {
  await page.getByLabel('账号').fill(account);
  await page.getByLabel('密码').fill(samplePassword());
  await page.getByRole('button', { name: '登录' }).click();
}

test.describe('on a computer', () => {
  test.use({ granted: { sales: ['/overview', '/sales/leads'] } });

  test('signing in leads to the page that was wanted, with the granted menu', async ({ page }) => {
    await page.goto('/#/sales/leads');
    await page.getByRole('button', { name: '前往Corvane统一认证平台' }).click();
    await enterPlatform(page, staff.sales.username);
    await expect(page).toHaveURL(/#\/sales\/leads$/);
    await expect(page.getByText('登录成功')).toBeVisible();
    const menu = page.getByRole('navigation').first();
    await expect(menu.getByText('线索')).toBeVisible();
    await expect(menu.getByText('人事管理')).toBeHidden();
  });
});
