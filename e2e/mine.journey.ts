/*
 * Covers the personal page on a phone, first in the browser and then in the container: signing
 * out, account pages, the about panel, theme and updates. Signing out is judged from both sides,
 * by what the page tells and by whether the gateway still knows the token, which therefore has to
 * be read beforehand. The container tests use fixtures of their own, with which calls to the
 * native side can be counted and its back button pressed.
 */
import type { Page } from '@playwright/test';

import { androidRelease } from '../gateway/services/android-release';
import { startAndAgree, test as container } from './container-fixtures';
import { expect, phone, staff, test } from './fixtures';
import { button, title } from './questions';

/**
 * Titles of both the buttons in the container's about dialog and the dialogs they open.
 */
const legalDocuments = ['用户协议', '隐私政策', '个人信息收集清单', '第三方信息共享清单'];

const openMine = (page: Page) =>
  page.getByRole('navigation', { name: '主导航' }).getByRole('button', { name: '我的' }).click();

/** The token that a page sends from now on. */
async function tokenOf(page: Page): Promise<string> {
  // The session is kept as JSON in the page's session storage. Without one the empty object gives
  // undefined in spite of the declared type, and the test without a network relies on that.
  const record = await page.evaluate(() => sessionStorage.getItem('corvane-crm.palisk-session'));
  return (JSON.parse(record ?? '{}') as { access_token: string }).access_token;
}

/**
 * Goes through the whole sign-out, up to the platform's confirmation and the login route. It
 * expects the name of the sales user in the dialog, so the page must be signed in as that user.
 */
async function signOut(page: Page) {
  await button(page, '退出登录').click();
  const dock = page.getByRole('dialog', { name: '退出登录？' });
  await expect(dock.getByText(staff.sales.username)).toBeVisible();
  await dock.getByRole('button', { name: '退出登录' }).click();
  await expect(page.getByText('统一认证平台上的登录也已退出。')).toBeVisible();
  await expect(page).toHaveURL(/#\/auth\/login$/);
}

test.describe('in the browser', () => {
  test.use(phone);

  test('signing out ends the session at the platform as well', async ({
    gateway,
    page,
    signIn,
  }) => {
    await signIn('sales');
    await page.goto('/#/mobile/mine');
    await expect(page.getByRole('region', { name: '当前账号' })).toContainText('林若溪');
    const token = await tokenOf(page);
    // Shows that the token was valid before, so that its absence afterwards is due to signing out.
    expect(gateway.tokens.userOf(token)).toBe(staff.sales.id);
    await signOut(page);
    expect(gateway.tokens.userOf(token)).toBeUndefined();
  });

  test('without a network users can still leave', async ({ context, page, signIn }) => {
    await signIn('sales');
    // The page fetches what leads out once it has nothing else to do.
    const wayOut = ['container-*.js', 'session-cleanup-*.js', 'sign-in-*.css', 'sign-in-*.js'].map(
      (name) => page.waitForResponse(`**/assets/${name}`),
    );
    // The waits above were set up before this, so that files arriving early during the load are
    // not missed.
    await page.goto('/#/mobile/mine');
    // A response is reported before its body is complete; going offline without waiting for the
    // end could cut a file short.
    for (const script of wayOut) await (await script).finished();
    await context.setOffline(true);
    await button(page, '退出登录').click();
    const dock = page.getByRole('dialog', { name: '退出登录？' });
    await dock.getByRole('button', { name: '退出登录' }).click();
    // The device forgets its session even though the platform could not be reached, and the
    // message keeps the two apart.
    await expect(page.getByText('已退出此设备，统一认证平台上的退出尚未确认')).toBeVisible();
    expect(await tokenOf(page)).toBeUndefined();
  });

  test('the account pages are the platform’s, and one that is down is told', async ({
    gateway,
    page,
    signIn,
  }) => {
    await signIn('tenantAdmin');
    await page.goto('/#/mobile/mine');
    await button(page, /^注销账号/).click();
    // A tenant administrator is told of that role here, and the test goes no further than
    // cancelling.
    await expect(page.getByText('你是本企业的租户管理员')).toBeVisible();
    await button(page, '取消').click();

    await button(page, /^修改密码/).click();
    const dock = page.getByRole('dialog', { name: /修改密码/ });
    // Fails the step that leads to the platform. The dialog has to stay and tell of it, and after
    // closing and opening it again the same button reaches the password page.
    gateway.fail({ kind: 'status', path: '/auth/oauth2/authorize', status: 503 });
    await dock.getByRole('button', { name: '前往修改' }).click();
    await expect(dock.getByRole('alert')).toContainText('暂时无法打开Corvane统一认证平台');
    await page.keyboard.press('Escape');
    await expect(dock).toBeHidden();
    await button(page, /^修改密码/).click();
    await dock.getByRole('button', { name: '前往修改' }).click();
    await expect(page).toHaveURL(/\/auth\/token\/account\/password$/);

    // The return from the platform is marked by `from=account`. The page shows its hint and takes
    // out that mark alone: `?from=account&keep=1` becomes `?keep=1`.
    await page.goto('/#/mobile/mine?from=account&keep=1');
    await expect(page.getByText('如已修改密码，下次登录请使用新密码')).toBeVisible();
    await expect(page).toHaveURL(/\/mobile\/mine\?keep=1$/);
  });

  test('the about panel leads to the notes of the release, each back press one step back', async ({
    page,
    signIn,
  }) => {
    await signIn('sales');
    await page.goto('/#/overview');
    await openMine(page);
    await button(page, '关于CorvaneCRM').click();
    for (const fact of ['2.0.10', 'Brevlint']) {
      await expect(page.getByRole('definition').getByText(fact)).toBeVisible();
    }
    await button(page, '版本信息').click();
    await expect(page.getByText('发布时间：2026-12-03')).toBeVisible();
    await page.goBack();
    await expect(title(page, '关于CorvaneCRM')).toBeVisible();
    // The press is used up only once the address is back.
    await expect(page).toHaveURL(/\/mobile\/mine$/);
    // The first press closed the release notes and this one closes the panel beneath them, which
    // leaves the personal page.
    await page.goBack();
    await expect(title(page, '我的')).toBeVisible();
  });

  test('the chosen theme stays', async ({ page, signIn }) => {
    await signIn('sales');
    await page.goto('/#/mobile/mine');
    await button(page, '暗色').click();
    await page.reload();
    await expect(button(page, '暗色')).toHaveAttribute('aria-pressed', 'true');
    // Polled, as the style may take effect a moment after the reload; the pressed button alone
    // would not prove that the page is dark.
    const scheme = () => page.evaluate(() => getComputedStyle(document.body).colorScheme);
    await expect.poll(scheme).toBe('dark');
  });

  test('who opened the about page first is led home, or to the sign-in', async ({
    page,
    signIn,
  }) => {
    // Opened directly, the about page has no earlier page of the app to go back to, so without a
    // session its button leads to the sign-in. Reached from there by the link, it leads to the
    // same place.
    await page.goto('/#/about');
    await button(page, '返回').click();
    await expect(button(page, '登录')).toBeVisible();
    await page.getByRole('link', { name: '关于' }).click();
    await button(page, '返回').click();
    await expect(button(page, '登录')).toBeVisible();

    const other = await page.context().newPage();
    await signIn('sales', other);
    // Loads the session, which the about page does not need.
    await other.goto('/#/about');
    await button(other, '返回').click();
    await expect(title(other, '我的')).toBeVisible();
  });
});

container.describe('in the container', () => {
  container.use(phone);

  container(
    'signing out ends the session at the platform as well',
    async ({ gateway, native, page, signIn }) => {
      await signIn('sales');
      await startAndAgree(page);
      await openMine(page);
      const token = await tokenOf(page);
      await signOut(page);
      expect(gateway.tokens.userOf(token)).toBeUndefined();
      // Signing out in the container must also have the shell clear its web data, and exactly
      // once.
      expect(await native.calls('CorvaneShell.clearWebData')).toHaveLength(1);
    },
  );

  container(
    'its own about page offers an update that was put off',
    async ({ gateway, native, page, signIn }) => {
      // Published before the app starts, so that 2.1.0 is already on offer against the installed
      // 2.0.10 at the start.
      gateway.part(androidRelease).publish({ versionName: '2.1.0' });
      await signIn('sales');
      await startAndAgree(page);
      const offer = page.getByRole('dialog', { name: '发现新版本' });
      // Putting it off closes the offer; the check at the end of the test has to bring the same
      // version up again.
      await offer.getByRole('button', { name: '稍后' }).click();
      await openMine(page);
      await button(page, '关于CorvaneCRM').click();
      const about = page.getByRole('dialog', { name: '关于与版本' });
      await expect(about).toContainText('2.0.10');
      for (const name of legalDocuments) {
        // Matched from the start of the name, so that a button may carry more text after the
        // title.
        await about.getByRole('button', { name: new RegExp(`^${name}`) }).click();
        await expect(page.getByRole('dialog', { name })).toBeVisible();
        // The native back press closes the document but leaves the about dialog open, which the
        // next round and the update check need.
        await native.back();
        await expect(page.getByRole('dialog', { name })).toBeHidden();
      }
      await about.getByRole('button', { name: '检查更新' }).click();
      await expect(offer.getByText('2.1.0')).toBeVisible();
    },
  );
});
