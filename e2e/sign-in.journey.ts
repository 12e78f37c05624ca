/*
 * Follows a first sign-in from the start page through the platform and back, on both faces. The
 * tests press the app's own sign-in button, fill in the platform's form by enterPlatform and look
 * at where they land. Faults set in the gateway beforehand stand for a platform that is down or a
 * service that hangs. Callbacks that do not belong to a running sign-in are opened by address.
 */
import type { Page } from '@playwright/test';

import { expect, phone, samplePassword, staff, test } from './fixtures';

async function enterPlatform(page: Page, account: string) {
  await page.getByLabel('账号').fill(account);
  await page.getByLabel('密码').fill(samplePassword());
  await page.getByRole('button', { name: '登录' }).click();
}

/**
 * Reads the storage of the tab for the origin it shows at that moment, so the page must be back on
 * the app. Null means that the key was not set.
 */
const storedSession = (page: Page) =>
  page.evaluate(() => sessionStorage.getItem('corvane-crm.palisk-session'));

test.describe('on a computer', () => {
  // Leads is granted and the personnel pages are not, which is why one menu entry is expected and
  // the other must stay hidden.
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

    // A spent callback opened while a session exists leads to the overview and shows no error.
    await page.goto('/oauth/callback?code=used&state=used');
    await expect(page).toHaveTitle('今日经营 - Corvane CRM');
  });

  test('a platform that is down is told before the page is left', async ({ gateway, page }) => {
    // Set before the button is pressed. The retry further down reaches the password field, so the
    // fault must be spent by then.
    gateway.fail({ kind: 'status', path: '/auth/oauth2/authorize', status: 503 });
    await page.goto('/');
    await page.getByRole('button', { name: '前往Corvane统一认证平台' }).click();
    await expect(page.getByText('暂时无法连接统一认证平台')).toBeVisible();
    await page.getByRole('button', { name: '重新登录' }).click();
    await expect(page.getByLabel('密码')).toBeVisible();
  });

  test('a cancelled sign-in and a foreign one are refused', async ({ page }) => {
    await page.goto('/');
    await page.getByRole('button', { name: '前往Corvane统一认证平台' }).click();
    await page.getByRole('link', { name: '取消登录' }).click();
    await expect(page.getByText('统一认证未完成本次登录')).toBeVisible();

    await page.goto('/oauth/callback?code=c&state=foreign');
    await expect(page).toHaveURL(/\/#\/oauth\/callback\?code=c&state=foreign$/);
    await expect(page.getByText('登录校验未通过')).toBeVisible();
    // A refused state must leave nothing behind that a later reload could take for a session.
    expect(await storedSession(page)).toBeNull();
    await page.getByRole('button', { name: '重新登录' }).click();
    await expect(page.getByText('登录Corvane CRM')).toBeVisible();
  });
});

test.describe('on a phone', () => {
  test.use(phone);

  test('a session service that hangs is given up after thirty seconds', async ({
    gateway,
    page,
    time,
  }) => {
    // The delay is twice the limit, so the answer cannot arrive before the page gives up.
    gateway.fail({ delay: 60_000, kind: 'delay', path: '/crm-session/oauth/token' });
    await page.goto('/');
    await page.getByRole('button', { name: '登录' }).click();
    const exchange = page.waitForRequest('**/crm-session/oauth/token');
    await enterPlatform(page, staff.sales.username);
    // Time moves on once the request is out. After 10 000 ms the page still reports progress;
    // another 20 000 make 30 000, where it gives up.
    await exchange;
    await time.pass(10_000);
    await expect(page.getByText('仍在完成登录……')).toBeVisible();
    await time.pass(20_000);
    await expect(page.getByText('暂时无法连接统一认证平台')).toBeVisible();
  });

  test('signing in opens the overview and a reload keeps the session', async ({ page }) => {
    await page.goto('/');
    await page.getByRole('button', { name: '登录' }).click();
    await enterPlatform(page, staff.sales.username);
    await expect(page).toHaveURL(/#\/overview$/);
    await page.reload();
    await expect(page.getByRole('banner').getByRole('heading', { name: '今日经营' })).toBeVisible();
  });

  test('a page without grant and an unknown one keep their address', async ({ page, signIn }) => {
    await signIn('sales');
    await page.goto('/#/hr/recruitment');
    await expect(page.getByText('您没有访问该页面的权限')).toBeVisible();
    await expect(page).toHaveURL(/#\/hr\/recruitment$/);

    await page.goto('/#/nowhere/at/all');
    await expect(page.getByRole('heading', { name: '页面不存在' }).last()).toBeVisible();
    await expect(page).toHaveURL(/#\/nowhere\/at\/all$/);
    await page.getByRole('button', { name: '返回工作台' }).click();
    await expect(page).toHaveURL(/#\/overview$/);
  });
});
